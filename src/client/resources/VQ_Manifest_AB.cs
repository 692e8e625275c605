namespace VQ.AB;

/// <summary>
/// Lists all asset archives with their assets, dependencies and size, and which are permanent. Names are in lower case.
/// </summary>
public class VQ_Manifest_AB : DataAsset
{
    public List<VQ_BundleInfo>? bundles = [];
    public List<string> ChangeSceneSkipBundles = [];
    public List<string> ResidentBundles =
    [
        "shader",
        "fangzhengzhongblacksimplified",
        "simhei",
        "elanef_book",
        "elanef_medium",
        "fzlantyfw",
        "fzydzhfw",
        "koho_bold",
        "koho_regular",
        "yoon_ote_yoongothicpro755",
        "yoon_ote_yoongothicpro775",
    ];

    private readonly Dictionary<string, VQ_BundleInfo> _BundlesDic = [];

    /// <summary>
    /// Builds the index. Among records of the same name, the last with dependencies wins, or else the first.
    /// </summary>
    public void Init()
    {
        foreach (VQ_BundleInfo bundle in bundles ?? [])
        {
            bundle.Validate();
            if (!_BundlesDic.ContainsKey(bundle.bundleName) || bundle.dependencies is { Length: > 0 })
                _BundlesDic[bundle.bundleName] = bundle;
        }
        bundles = null;
    }

    public VQ_BundleInfo? GetBundleInfo(string bundleName) => _BundlesDic.GetValueOrDefault(bundleName);

    public BundleTypeE GetBundleType(string bundleName) => GetBundleInfo(bundleName)?.bundleType ?? BundleTypeE.None;

    public long GetBundleSize(string bundleName) => GetBundleInfo(bundleName)?.size ?? 0;

    public string[]? GetDependencies(string bundleName) => GetBundleInfo(bundleName)?.dependencies;

    public bool IsContainAsset(string bundleName, string assetName) =>
        GetBundleInfo(bundleName)?.IsContainAsset(assetName) == true;

    public IEnumerable<string> BundlesWith(string assetName) =>
        _BundlesDic
            .Values.Where(bundle => bundle.assets?.Contains(assetName) == true)
            .Select(bundle => bundle.bundleName);

    public bool IsSkipRemoveBundle(string bundleName) =>
        IsContainsChangeSceneSkipBundlesItem(bundleName) || IsContainsResidentBundles(bundleName);

    public bool IsContainsChangeSceneSkipBundlesItem(string bundleName) => ChangeSceneSkipBundles.Contains(bundleName);

    public bool IsContainsResidentBundles(string bundleName) => ResidentBundles.Contains(bundleName);

    public void AddChangeSceneSkipBundlesItem(string bundleName)
    {
        if (!IsContainsChangeSceneSkipBundlesItem(bundleName))
            ChangeSceneSkipBundles.Add(bundleName);
    }

    /// <summary>
    /// Writes the archives that depend on a dependency cycle to "aa.log". This destroys the manifest's data.
    /// </summary>
    public void Check()
    {
        while (_BundlesDic.Values.Where(NeedsNoneThatIsLeft).ToArray() is { Length: > 0 } free)
            foreach (VQ_BundleInfo bundle in free)
                _BundlesDic.Remove(bundle.bundleName);
        File.WriteAllLines("aa.log", _BundlesDic.Keys);
    }

    private bool NeedsNoneThatIsLeft(VQ_BundleInfo bundle) => bundle.dependencies?.Any(_BundlesDic.ContainsKey) != true;
}
