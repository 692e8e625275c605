namespace VQ.Resource;

/// <summary>
/// Loads the assets that someone waits for from open archives, caches them and hands them out. New instances of
/// templates are spread over frames. This file takes requests and serves their callbacks.
/// </summary>
public partial class VQ_ArchiveCacheManager(VQ_BundleLoaderManager manager)
{
    private readonly List<VQ_Asset> _instantiationQueue = [];
    private readonly CallbackTable<StageObject> _assetsLoadedCallbacksDic = new();
    private readonly CallbackTable<AssetArchive> _archiveLoadedCallbacksDic = new();
    private int instantiatedThisFrame;

    public VQ_ArchiveCache Cache { get; } = new(manager);
    public int MaxInstantiaionNumPerFrame { get; set; } = 1;

    private static VQ_BundleInfoManager Map => VQ_BundleInfoManager.Instance;

    private bool IsBudgetSpent => instantiatedThisFrame >= Math.Max(MaxInstantiaionNumPerFrame, 1);

    /// <summary>Returns true if the archive is cached and still open.</summary>
    public bool ArchiveHasLoaded(string bundleName) => Cache[bundleName]?.Archive != null;

    /// <summary>A null callback is added too, so that the asset is loaded.</summary>
    public void AddCallbackToDic(string assetName, Action<string, StageObject?>? callback) =>
        _assetsLoadedCallbacksDic.Add(assetName, callback);

    public void AddCallbackToDic(string bundleName, Action<string, AssetArchive?>? callback)
    {
        if (callback is not null)
            _archiveLoadedCallbacksDic.Add(bundleName, callback);
    }

    /// <summary>Serves a request for an asset that the cache has a record of. Does nothing for any other.</summary>
    public void GetAssetInCache(
        string assetName,
        string bundleName,
        Action<string, StageObject?>? callback,
        LoadPriority priority,
        bool isAsync
    )
    {
        if (Cache.GetAssetInCache(assetName, bundleName) is not { } asset)
            return;
        if (asset.IsAvailableNow)
        {
            asset.GetAsset(callback);
            return;
        }
        AddCallbackToDic(assetName, callback);
        if (asset.AssetValid)
            EnqueueInstantiateAsset(asset);
        else if (!CheckAssetLoading(asset.BundleName, assetName, priority))
            DoEnqueueWaitting(asset.BundleName, priority, isAsync, null);
    }

    public void Update()
    {
        instantiatedThisFrame = 0;
        StartWaiting();
        FinishLoaded();
        while (!IsBudgetSpent && _instantiationQueue is [var head, ..] && !InvokeAssetLoaded(head))
            _instantiationQueue.Remove(head);
        if (!Entries.Any() && _instantiationQueue.Count == 0)
            Cache.DoGC(suppress: false, force: false);
    }

    /// <summary>Cancels everything that is pending, without calling back, and shrinks the cache.</summary>
    public void ReleaseArchiveOnLevelLoad()
    {
        // Background reads must end before their archives are closed.
        foreach (PelorAssetRequestInfo request in _assetsLoadingArray.SelectMany(entry => entry.Requests))
            _ = request.Request?.Result;
        Cache.DoGCOnLoadLevel();
        foreach (VQ_ArchiveAssetLoadingInfo entry in Entries)
            if (entry.Archive != null && entry.Archive != Cache[entry.BundleName]?.Archive)
                entry.Archive.Unload(true);
        _assetsWaitForLoadingArray.Clear();
        _assetsLoadingArray.Clear();
        _assetsLoadedCallbacksDic.Clear();
        _archiveLoadedCallbacksDic.Clear();
        _instantiationQueue.Clear();
    }

    /// <summary>Passes null to the callbacks of the archive, and to those of its assets that are not loaded.</summary>
    internal void OnArchiveFailed(string bundleName)
    {
        string[] lost = [.. WantedAssets(bundleName).Where(name => Cache[bundleName]?[name]?.AssetValid != true)];
        _archiveLoadedCallbacksDic.ServeAll(bundleName, null);
        foreach (string name in lost)
            _assetsLoadedCallbacksDic.ServeAll(name, null);
    }

    private IEnumerable<string> WantedAssets(string bundleName) =>
        (Map.GetBundle(bundleName)?.Files ?? []).Where(name => IsWanted(name, bundleName));

    /// <summary>Of several archives that list an asset's name, requests mean only the first.</summary>
    private bool IsWanted(string assetName, string bundleName) =>
        _assetsLoadedCallbacksDic.Has(assetName) && Map.GetBundleName(assetName) == bundleName;

    /// <summary>Serves as many of the asset's callbacks as this frame allows, and queues it for the rest.</summary>
    private void HandOut(VQ_Asset asset)
    {
        if (!asset.IsAvailableNow || InvokeAssetLoaded(asset))
            EnqueueInstantiateAsset(asset);
    }

    /// <summary>Queues the asset directly behind the first one of lower priority, or else at the end.</summary>
    private void EnqueueInstantiateAsset(VQ_Asset asset)
    {
        if (_instantiationQueue.Contains(asset))
            return;
        int lower = _instantiationQueue.FindIndex(other => other.Priority < asset.Priority);
        _instantiationQueue.Insert(lower < 0 ? _instantiationQueue.Count : lower + 1, asset);
    }

    /// <summary>Serves the asset's callbacks. Returns true if it stopped because the frame's budget is spent.</summary>
    private bool InvokeAssetLoaded(VQ_Asset asset)
    {
        // A callback that changes the level may release the asset. Later requests then wait for a new record.
        while (asset.AssetValid && _assetsLoadedCallbacksDic.Has(asset.Name))
        {
            // A request without a callback only loads the asset, because nobody could give an object back.
            if (_assetsLoadedCallbacksDic.IsNextNull(asset.Name))
            {
                _assetsLoadedCallbacksDic.ServeNext(asset.Name, null);
                continue;
            }
            StageObject? result = asset.GetAsset(out bool fromPool);
            if (asset.NeedInstance && !fromPool)
                instantiatedThisFrame++;
            _assetsLoadedCallbacksDic.ServeNext(asset.Name, result);
            if (IsBudgetSpent)
                return true;
        }
        return false;
    }
}
