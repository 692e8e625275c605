using Stage.Content;
using VQ.Manager;

namespace VQ.Resource;

// Loading entries. Each is one pass over an open archive, which loads the assets that someone waits for.
public partial class VQ_ArchiveCacheManager
{
    private sealed class VQ_ArchiveAssetLoadingInfo(
        string bundleName,
        AssetArchive? archive,
        LoadPriority priority,
        bool isAsync
    )
    {
        public string BundleName => bundleName;
        public AssetArchive? Archive => archive;
        public LoadPriority Priority => priority;
        public bool IsAsync => isAsync;
        public List<PelorAssetRequestInfo> Requests { get; } = [];
        public bool AllDone => Requests.TrueForAll(request => request.Request?.IsDone != false);

        public void Load(PelorAssetRequestInfo request)
        {
            if (archive != null)
                request.Request ??= isAsync
                    ? archive.LoadAssetAsync(request.AssetName)
                    : LoadQueue.Done(archive.LoadAsset(request.AssetName));
        }
    }

    private sealed class PelorAssetRequestInfo(string assetName)
    {
        public string AssetName => assetName;

        /// <summary>Null for an asset that nobody waits for, which gets a record without an object.</summary>
        public PendingLoad<StageObject?>? Request { get; set; }
    }

    public const int MaxLoadingArchiveNum = 8;

    private readonly List<VQ_ArchiveAssetLoadingInfo> _assetsLoadingArray = [];
    private readonly List<VQ_ArchiveAssetLoadingInfo> _assetsWaitForLoadingArray = [];

    private IEnumerable<VQ_ArchiveAssetLoadingInfo> Entries => _assetsLoadingArray.Concat(_assetsWaitForLoadingArray);

    public bool HasLoadingInfo(string bundleName) => FindEntry(bundleName) is not null;

    /// <summary>Takes over an archive that has just opened.</summary>
    public void OnLoadArchive(
        string bundleName,
        AssetArchive? archive,
        LoadPriority priority,
        bool isAsync,
        bool isScene
    )
    {
        VQ_ArchiveAssetLoadingInfo entry = new(bundleName, archive, priority, isAsync);
        // A cycle must be cached as a whole, or a level change could close one half of it.
        if (!isScene || Map.CycleOf(bundleName).Count > 0)
        {
            EnqueueWaittingLoadingBundleArray(entry);
            return;
        }
        // Assets may have been requested from a scene's dependency while it was opening.
        if (WantedAssets(bundleName).Any())
            EnqueueWaittingLoadingBundleArray(new(bundleName, archive, priority, isAsync));
        Finish(entry);
    }

    /// <summary>Queues a pass over the cached archive, or over the given one if the cache has none open.</summary>
    public void DoEnqueueWaitting(string bundleName, LoadPriority priority, bool isAsync, AssetArchive? archive)
    {
        AssetArchive? open = ArchiveHasLoaded(bundleName) ? Cache[bundleName]!.Archive : archive;
        if (open != null)
        {
            EnqueueWaittingLoadingBundleArray(new(bundleName, open, priority, isAsync));
            return;
        }
        DebugLog.Error("#DoEnqueueWaitting#Cannot find Bundle for " + bundleName);
        OnArchiveFailed(bundleName);
    }

    /// <summary>
    /// Adds the asset to the running pass over its archive, or queues another pass if it is too late for that. Returns
    /// false if no pass is running.
    /// </summary>
    public bool CheckAssetLoading(string bundleName, string assetName, LoadPriority priority)
    {
        if (_assetsLoadingArray.Find(running => running.BundleName == bundleName) is not { } entry)
            return false;
        if (!entry.AllDone && entry.Requests.Find(request => request.AssetName == assetName) is { } late)
            entry.Load(late);
        else
            DoEnqueueWaitting(bundleName, priority, entry.IsAsync, entry.Archive);
        return true;
    }

    /// <summary>
    /// Returns the archive if it is open, whether it is cached already or still has its first pass to go.
    /// </summary>
    internal AssetArchive? FindOpenArchive(string bundleName) =>
        ArchiveHasLoaded(bundleName) ? Cache[bundleName]!.Archive : FindEntry(bundleName)?.Archive;

    private VQ_ArchiveAssetLoadingInfo? FindEntry(string bundleName) =>
        Entries.FirstOrDefault(entry => entry.BundleName == bundleName);

    /// <summary>Queues the entry before the first one of lower priority, or else at the front.</summary>
    private void EnqueueWaittingLoadingBundleArray(VQ_ArchiveAssetLoadingInfo entry)
    {
        if (_assetsWaitForLoadingArray.Exists(other => other.BundleName == entry.BundleName))
            return;
        int lower = _assetsWaitForLoadingArray.FindIndex(other => other.Priority < entry.Priority);
        _assetsWaitForLoadingArray.Insert(Math.Max(lower, 0), entry);
    }

    private void StartWaiting()
    {
        while (_assetsLoadingArray.Count < MaxLoadingArchiveNum && _assetsWaitForLoadingArray is [var entry, ..])
            StartLoadAssets(entry);
    }

    /// <summary>Moves a waiting entry to the running ones.</summary>
    private void StartLoadAssets(VQ_ArchiveAssetLoadingInfo entry)
    {
        _assetsWaitForLoadingArray.Remove(entry);
        _assetsLoadingArray.Add(entry);
        bool loadsAll = _archiveLoadedCallbacksDic.Has(entry.BundleName);
        foreach (string name in Map.GetBundle(entry.BundleName)?.Files ?? [])
        {
            PelorAssetRequestInfo request = new(name);
            entry.Requests.Add(request);
            if (Cache[entry.BundleName]?[name] is { AssetValid: true } cached)
                request.Request = LoadQueue.Done(cached.Asset);
            else if (loadsAll || IsWanted(name, entry.BundleName))
                entry.Load(request);
        }
    }

    /// <summary>The entry that moves into the place of a finished one waits for the next frame.</summary>
    private void FinishLoaded()
    {
        for (int i = 0; i < _assetsLoadingArray.Count; i++)
            if (_assetsLoadingArray[i].AllDone)
                Finish(_assetsLoadingArray[i]);
    }

    /// <summary>Callbacks may request more or change the level, so none runs before the cache is consistent.</summary>
    private void Finish(VQ_ArchiveAssetLoadingInfo entry)
    {
        List<(VQ_ArchiveAssetLoadingInfo, VQ_BundleResource?)> stored = [];
        Store(entry, stored);
        foreach (var (finished, record) in stored)
            if (record is null)
                manager.Fail(finished.BundleName);
            else
                Deliver(finished, record);
    }

    /// <summary>
    /// Caches the entry's archive and assets. Dependencies that still have their first pass to go are stored with it
    /// and listed before it. An entry whose archive is gone is listed without a record.
    /// </summary>
    private void Store(VQ_ArchiveAssetLoadingInfo entry, List<(VQ_ArchiveAssetLoadingInfo, VQ_BundleResource?)> stored)
    {
        _assetsLoadingArray.Remove(entry);
        if (entry.Archive == null || Map.GetBundle(entry.BundleName) is not { } info)
        {
            DebugLog.Error($"#NewRes#Archive {entry.BundleName} is null");
            stored.Add((entry, null));
            return;
        }
        VQ_BundleResource record = Cache[entry.BundleName] ?? new(manager, info);
        bool isNew = Cache.CacheArchive(record);
        record.Archive = entry.Archive;
        foreach (string needed in info.DependsOn)
            if (!ArchiveHasLoaded(needed) && FindEntry(needed) is { } first)
            {
                if (!_assetsLoadingArray.Contains(first))
                    StartLoadAssets(first);
                Store(first, stored);
            }
        if (isNew)
            MarkBundleDependency(record);
        foreach (PelorAssetRequestInfo request in entry.Requests)
            OnGotAsset(record, request.AssetName, request.Request?.Result).Priority = entry.Priority;
        stored.Add((entry, record));
    }

    private static VQ_Asset OnGotAsset(VQ_BundleResource record, string assetName, StageObject? loaded)
    {
        if (record[assetName] is not { } asset)
            record.AddAsset(assetName, asset = new(loaded, assetName, record.Name));
        if (loaded == null)
            return asset;
        if (asset.AssetValid && asset.Asset != loaded)
            throw new NotSupportedException($"The asset {assetName} was loaded twice, as two different objects.");
        asset.Asset = loaded;
        return asset;
    }

    private void MarkBundleDependency(VQ_BundleResource record)
    {
        foreach (string name in record.BundleInfo.DependsOn)
            if (Cache[name] is { } needed)
                record.AddDependency(needed);
            else
                DebugLog.Error(
                    $"#NewRes#MarkBundleDependency#Cannot find dependency bundle {name} for bundle {record.Name}."
                );
    }

    private void Deliver(VQ_ArchiveAssetLoadingInfo entry, VQ_BundleResource record)
    {
        foreach (PelorAssetRequestInfo request in entry.Requests)
        {
            string name = request.AssetName;
            if (request.Request is null || !IsWanted(name, record.Name) || record[name] is not { } asset)
                continue;
            if (asset.AssetValid)
                HandOut(asset);
            else
                _assetsLoadedCallbacksDic.ServeAll(name, AssetTypes.HintIfMissing(null, name, typeof(StageObject)));
        }
        if (!record.Released)
            _archiveLoadedCallbacksDic.ServeAll(record.Name, record.Archive);
    }
}
