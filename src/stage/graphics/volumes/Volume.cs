namespace Stage.Graphics;

/// <summary>Brings effect settings into the scene. Volumes of higher priority come later and so win.</summary>
public sealed class Volume : Behaviour
{
    private bool ownsProfile;

    public float Priority { get; set; }
    public float Weight { get; set; } = 1f;

    public VolumeProfile? SharedProfile { get; set { DropOwn(); field = value; } }

    /// <summary>A copy that belongs to this volume, made when first asked for, so that changes leave the asset alone.</summary>
    [NotAuthored]
    public VolumeProfile? Profile
    {
        get
        {
            if (!ownsProfile && SharedProfile != null) { SharedProfile = SharedProfile.Copy(); ownsProfile = true; }
            return SharedProfile;
        }
        set => SharedProfile = value;
    }

    private void DropOwn()
    {
        if (ownsProfile) DestroyNow(SharedProfile);
        ownsProfile = false;
    }

    internal override void Released() => DropOwn();

    private protected override void Joined() => StageHost.Current.Graphics.Volumes.Add(this);
    private protected override void Left() => StageHost.Current.Graphics.Volumes.Remove(this);
}
