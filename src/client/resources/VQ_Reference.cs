namespace VQ.AB;

public enum BundleRefFlagE { None = 0, Load = 1, Release = 2, Wait = 3 }

/// <summary>Counts who uses something.</summary>
public class VQ_Reference
{
    public int refCount;
    public virtual bool IsUnused() => refCount <= 0;
    public virtual void Retain() => refCount++;
    public virtual void Release() => refCount--;
}

/// <summary>One archive that is open or on its way. Pooled: who waits for it over frames remembers its <see cref="Life"/>.</summary>
public class VQ_BundleRef : VQ_Reference, IResetable
{
    public string FileName = "";
    public long Size;
    public AssetArchive? Archive;
    public BundleTypeE ArchiveType;
    public BundleRefFlagE flag { get; set; }
    public Stage.Content.PendingLoad<AssetArchive?>? archiveCreateRequest;

    /// <summary>Grows each time the record goes back to its pool.</summary>
    internal int Life;

    /// <summary>What this archive needs, each with the one reference that it holds while it is used itself.</summary>
    internal readonly List<BundleHold> Dependencies = [];

    public override void Retain()
    {
        base.Retain();
        flag = BundleRefFlagE.Load;
    }

    public virtual void New() { }

    public virtual void Reset()
    {
        (FileName, Archive, ArchiveType, flag, archiveCreateRequest, refCount) = ("", null, BundleTypeE.None, BundleRefFlagE.None, null, 0);
        Dependencies.Clear();
        Life++;
    }
}

/// <summary>A reference on an archive's record, as long as the record is still that archive's.</summary>
internal readonly record struct BundleHold(VQ_BundleRef Bundle)
{
    private readonly int life = Bundle.Life;
    public bool IsLive => Bundle.Life == life;
}

/// <summary>One loaded asset.</summary>
public class VQ_AssetsRef : VQ_Reference, IResetable
{
    public string Name = "";
    public StageObject? Asset;

    /// <summary>The reference that this entry holds on its archive; none for assets that outlive theirs.</summary>
    internal BundleHold? Bundle;
    internal bool HasSecondName;

    public virtual void New() { }
    public virtual void Reset() => (Name, Asset, refCount, Bundle, HasSecondName) = ("", null, 0, null, false);
}
