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
/// An archive that is open or being opened. Records are pooled, so code that keeps one across frames must use a
/// <see cref="BundleHold"/>.
/// </summary>
public class VQ_BundleRef : VQ_Reference, IResetable
{
    public string FileName = "";
    public long Size;
    public AssetArchive? Archive;
    public BundleTypeE ArchiveType;
    public BundleRefFlagE flag { get; set; }
    public PendingLoad<AssetArchive?>? archiveCreateRequest;

    /// <summary>The archive's dependencies. It holds one reference to each while it is in use itself.</summary>
    internal List<BundleHold> Dependencies { get; } = [];

    /// <summary>A generation counter, incremented whenever the record returns to its pool.</summary>
    internal int Generation { get; private set; }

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
        Generation++;
    }

    /// <summary>Returns the archive, completing a pending open first. Returns null if opening failed.</summary>
    internal AssetArchive? Opened()
    {
        if (archiveCreateRequest is { } request)
            (Archive, archiveCreateRequest) = (request.Result, null);
        return Archive;
    }

    internal bool Holds(VQ_BundleRef? other) => other is not null && Dependencies.Contains(new(other));

    /// <summary>Returns this archive, followed by its transitive dependencies.</summary>
    internal List<BundleHold> WithDependencies()
    {
        List<BundleHold> all = [new(this)];
        HashSet<BundleHold> known = [.. all];
        for (int i = 0; i < all.Count; i++)
            foreach (BundleHold needed in all[i].Bundle.Dependencies)
                if (needed.IsLive && known.Add(needed))
                    all.Add(needed);
        return all;
    }
}

/// <summary>A reference to an archive's record. It becomes stale when the record returns to its pool.</summary>
internal readonly record struct BundleHold(VQ_BundleRef Bundle)
{
    private readonly int life = Bundle.Generation;

    public bool IsLive => Bundle.Generation == life;
}
