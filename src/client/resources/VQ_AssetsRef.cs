namespace VQ.AB;

/// <summary>A loaded asset with a reference count of its loads.</summary>
public class VQ_AssetsRef : VQ_Reference, IResetable
{
    public string Name = "";
    public StageObject? Asset;

    /// <summary>This entry's reference to its archive. It is null for tables, which outlive their archive.</summary>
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
