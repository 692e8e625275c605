namespace VQ.Resource;

/// <summary>
/// The archives that have been loaded, with their assets. Collections release unused archives while the cache is larger
/// than its preferred size.
/// </summary>
public class VQ_ArchiveCache(VQ_BundleLoaderManager manager)
{
    private readonly Dictionary<string, VQ_BundleResource> cachedBundles = [];
    private float lastGCTime;
    private bool needGC;

    /// <summary>The sum of the archives' sizes according to the bundle map.</summary>
    public long CachedSize => cachedBundles.Values.Sum(bundle => (long)bundle.Size);
    public int CachedBundleCount => cachedBundles.Count;
    public int PreferedCacheSize { get; set; } = 16 << 20;

    /// <summary>The least number of seconds between two collections that are not forced.</summary>
    public float MinimalGCInterval { get; set; } = 5f;

    public VQ_BundleResource? this[string bundleName] => cachedBundles.GetValueOrDefault(bundleName);

    /// <summary>Returns true if the asset is loaded, or has a record in an archive that is still open.</summary>
    public bool HasLoadedAsset(string asset, string bundleName) =>
        this[bundleName] is { } bundle && bundle[asset] is { } known && (known.AssetValid || bundle.Archive != null);

    /// <summary>Returns the asset's record or null, and counts as a use of the archive.</summary>
    public VQ_Asset? GetAssetInCache(string name, string bundleName)
    {
        this[bundleName]?.Touch();
        return this[bundleName]?[name];
    }

    /// <summary>Takes back an object that was handed out. Returns false if the asset has no record.</summary>
    public bool ReleaseAssetReference(string assetName, StageObject? obj)
    {
        VQ_Asset? asset = this[VQ_BundleInfoManager.Instance.GetBundleName(assetName)]?[assetName];
        asset?.ReleaseAssetReference(obj);
        return asset is not null;
    }

    /// <summary>Returns false if an archive of that name is cached already.</summary>
    public bool CacheArchive(VQ_BundleResource bundle)
    {
        if (!cachedBundles.TryAdd(bundle.Name, bundle))
            return false;
        bundle.Touch();
        needGC = true;
        return true;
    }

    public void ForceGC() => DoGC(suppress: true, force: true);

    public void TryGC()
    {
        needGC = true;
        DoGC(suppress: true, force: false);
    }

    /// <summary>Closes idle archives that allow it, and releases unused ones if the cache is too large.</summary>
    /// <param name="suppress">Releases archives even if the cache is not too large.</param>
    /// <param name="force">Runs even if no collection is due, releases all it can, and empties the pools.</param>
    public void DoGC(bool suppress, bool force)
    {
        bool isDue = needGC && manager.IsFree && Time.SinceStart - lastGCTime > MinimalGCInterval;
        if (!force && !isDue)
            return;
        needGC = false;
        if (!suppress && CachedSize <= PreferedCacheSize)
        {
            CloseIdleArchives();
            return;
        }
        // Releasing an archive may leave its dependencies unused, so passes repeat.
        while (FindUnused(force) is { Count: > 0 } unused)
            if (!ReleaseWhile(unused, forceRelease: false, () => force || IsFull))
                break;
        lastGCTime = Time.SinceStart;
    }

    public void DoGCOnLoadLevel()
    {
        while (ReleaseCacheHasNoReference()) { }
    }

    /// <summary>
    /// One pass of the collection at a level change, which ignores how recently archives were used and whether their
    /// objects are handed out. Returns true if it released an archive.
    /// </summary>
    public bool ReleaseCacheHasNoReference()
    {
        int countBefore = cachedBundles.Count;
        bool isFull = IsFull;
        List<VQ_BundleResource> unused = [];
        foreach (VQ_BundleResource bundle in cachedBundles.Values.ToArray())
        {
            if (bundle.IsMainSceneBundle)
                LeaveMainScene(bundle, isFull);
            else if (isFull && (bundle.HasReference || !bundle.CanReleaseOnLevel))
                bundle.ReleaseRedudantInstance();
            else if (isFull)
                unused.Add(bundle);
            if (bundle.CanReleaseOnLevel)
                bundle.ReleaseInstances();
        }
        ReleaseWhile(unused, forceRelease: true, () => IsFull);
        return cachedBundles.Count < countBefore;
    }

    private bool IsFull => CachedSize >= PreferedCacheSize;

    private void LeaveMainScene(VQ_BundleResource bundle, bool isFull)
    {
        bundle.IsMainSceneBundle = false;
        bundle.Touch();
        if (isFull)
            Release(bundle, forceRelease: true);
    }

    private void CloseIdleArchives()
    {
        foreach (VQ_BundleResource bundle in cachedBundles.Values)
            bundle.ReleaseArchive(forceRelease: false);
    }

    private List<VQ_BundleResource> FindUnused(bool emptyPools)
    {
        CloseIdleArchives();
        List<VQ_BundleResource> unused = [];
        foreach (VQ_BundleResource bundle in cachedBundles.Values)
            if (bundle.CanRelease)
                unused.Add(bundle);
            else if (emptyPools && !bundle.BundleInfo.m_BundlePersistent)
                bundle.ReleaseRedudantInstance();
        return unused;
    }

    /// <summary>Releases archives in order, checking the condition after each. Returns false if it stopped.</summary>
    private bool ReleaseWhile(List<VQ_BundleResource> bundles, bool forceRelease, Func<bool> condition)
    {
        foreach (VQ_BundleResource bundle in bundles)
        {
            Release(bundle, forceRelease);
            if (!condition())
                return false;
        }
        return true;
    }

    private void Release(VQ_BundleResource bundle, bool forceRelease)
    {
        bundle.Release(forceRelease);
        if (bundle.Released)
            cachedBundles.Remove(bundle.Name);
    }
}
