namespace VQ.Resource;

/// <summary>The archives of the bundle map, by their exact names.</summary>
public class VQ_ResBundleList
{
    private readonly Dictionary<string, VQ_Bundle> _BundleDic = [];

    /// <summary>Returns the record of that name. An existing one is left unchanged.</summary>
    public VQ_Bundle RegisterBundle(string bundleName, int size, bool canRelease, bool persistent)
    {
        if (GetBundle(bundleName) is { } known)
            return known;
        return _BundleDic[bundleName] = new(bundleName, size)
        {
            m_CanReleased = canRelease,
            m_BundlePersistent = persistent,
        };
    }

    public void RegisterBundleAsset(string assetName, string bundleName, int size, bool canRelease, bool persistent) =>
        RegisterBundle(bundleName, size, canRelease, persistent).AddFile(assetName);

    public VQ_Bundle? GetBundle(string bundleName) => _BundleDic.GetValueOrDefault(bundleName);

    public void ClearBundle() => _BundleDic.Clear();
}
