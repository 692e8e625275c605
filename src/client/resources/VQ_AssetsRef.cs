namespace VQ.AB;

/// <summary>One loaded asset, counted by its loads.</summary>
public class VQ_AssetsRef : VQ_Reference, IResetable
{
    public string Name = "";
    public StageObject? Asset;

    /// <summary>The reference that this entry holds on its archive; none for tables, which outlive theirs.</summary>
    internal BundleHold? Bundle;

    /// <summary>Further names under which the same object was loaded.</summary>
    internal List<string>? OtherNames;

    public virtual void New() { }

    public virtual void Reset()
    {
        Name = "";
        Asset = null;
        refCount = 0;
        Bundle = null;
        OtherNames = null;
    }
}
