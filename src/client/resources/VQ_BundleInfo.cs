using System.Globalization;

namespace VQ.AB;

[Flags]
public enum BundleTypeE
{
    None = 0,
    Contains = 2,
    Permanent = 4,
    AllowRelease = 8,
}

/// <summary>The manifest's entry for one archive.</summary>
[Serializable]
public class VQ_BundleInfo
{
    public string bundleName = "";
    public string[]? assets;
    public long size;
    public string[]? dependencies;
    public BundleTypeE bundleType;
    public string hash = "";
    public bool isScene;

    private bool _IsValid;
    private HashSet<string>? assetSet; // every load asks the permanent archives, and they hold thousands

    public bool IsValid => Validate();

    public bool IsType(BundleTypeE e) => (bundleType & e) == e;

    public bool IsContainAsset(string assetName) => (assetSet ??= [.. assets ?? []]).Contains(assetName);

    /// <summary>Returns true if the hash is a non-zero number, and discards the hash's text.</summary>
    internal bool Validate()
    {
        _IsValid |=
            UInt128.TryParse(hash, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out UInt128 value)
            && value != 0;
        hash = "";
        return _IsValid;
    }
}
