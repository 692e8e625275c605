using Stage.Content;

namespace VQ.AB;

public enum BundleRefFlagE
{
    None = 0,
    Load = 1,
    Release = 2,
    Wait = 3,
}

/// <summary>
/// One archive that is open or on its way. Pooled: who keeps it over frames keeps a <see cref="BundleHold"/>.
/// </summary>
public class VQ_BundleRef : VQ_Reference, IResetable
{
    public string FileName = "";
    public long Size;
    public AssetArchive? Archive;
    public BundleTypeE ArchiveType;
    public BundleRefFlagE flag { get; set; }
    public PendingLoad<AssetArchive?>? archiveCreateRequest;

    /// <summary>What this archive needs, each with the one reference that it holds while it is used itself.</summary>
    internal List<BundleHold> Dependencies { get; } = [];

    /// <summary>Grows each time the record goes back to its pool.</summary>
    internal int Life { get; private set; }

    internal bool IsOpening => archiveCreateRequest is { IsDone: false };
    internal bool IsPermanent => ArchiveType.HasFlag(BundleTypeE.Permanent);

    public override void Retain()
    {
        base.Retain();
        flag = BundleRefFlagE.Load;
    }

    public virtual void New() { }

    public virtual void Reset()
    {
        FileName = "";
        Archive = null;
        archiveCreateRequest = null;
        ArchiveType = BundleTypeE.None;
        flag = BundleRefFlagE.None;
        refCount = 0;
        Dependencies.Clear();
        Life++;
    }

    /// <summary>The archive; an open that is under way is finished now. None when that failed.</summary>
    internal AssetArchive? Opened()
    {
        if (archiveCreateRequest is { } request)
            (Archive, archiveCreateRequest) = (request.Result, null);
        return Archive;
    }

    internal bool Holds(VQ_BundleRef? other) => other is not null && Dependencies.Contains(new(other));

    /// <summary>This archive first, then everything that it holds, however far down.</summary>
    internal List<BundleHold> WithDependencies()
    {
        List<BundleHold> all = [new(this)];
        for (int i = 0; i < all.Count; i++)
            foreach (BundleHold needed in all[i].Bundle.Dependencies)
                if (needed.IsLive && !all.Contains(needed))
                    all.Add(needed);
        return all;
    }
}

/// <summary>A reference on an archive's record, as long as the record is still that archive's.</summary>
internal readonly record struct BundleHold(VQ_BundleRef Bundle)
{
    private readonly int life = Bundle.Life;

    public bool IsLive => Bundle.Life == life;
}
