namespace Stage.Graphics;

/// <summary>
/// Applies post-processing settings to the scene. Volumes of higher priority are blended later and win.
/// </summary>
public sealed class Volume : Behaviour, IImageEffect
{
    private VolumeProfile? own;

    public float Priority { get; set; }
    public float Weight { get; set; } = 1f;

    /// <summary>The shared profile asset. Setting it destroys this volume's own copy.</summary>
    public VolumeProfile? SharedProfile
    {
        get;
        set
        {
            DropOwn();
            field = value;
        }
    }

    /// <summary>
    /// This volume's own copy of the profile, created on first access, so that changes do not affect the asset.
    /// </summary>
    [NotAuthored]
    public VolumeProfile? Profile
    {
        get
        {
            if (own == null && SharedProfile != null)
                own = SharedProfile.Copy();
            return own;
        }
        set
        {
            if (value == null || value != own)
                SharedProfile = value;
        }
    }

    internal VolumeProfile? ProfileInUse => own != null ? own : SharedProfile;

    private void DropOwn()
    {
        DestroyNow(own);
        own = null;
    }

    internal override void Released() => DropOwn();

    private protected override void Joined() => StageHost.Current.Graphics.Volumes.Add(this);

    private protected override void Left() => StageHost.Current.Graphics.Volumes.Remove(this);
}
