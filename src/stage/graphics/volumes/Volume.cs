namespace Stage.Graphics;

/// <summary>Brings effect settings into the scene. Volumes of higher priority come later and so win.</summary>
public sealed class Volume : Behaviour
{
    private VolumeProfile? own;

    public float Priority { get; set; }
    public float Weight { get; set; } = 1f;

    /// <summary>The asset. Setting it drops this volume's own copy.</summary>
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
    /// A copy that belongs to this volume, made when first asked for, so that changes leave the asset alone.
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
