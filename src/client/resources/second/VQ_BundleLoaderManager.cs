using System.Collections;
using Stage.Scenes;
using Stage.Web;
using VQ.AB;
using VQ.Manager;

namespace VQ.Resource;

/// <summary>
/// Loads assets and scenes from the archives of the bundle map. It opens the archives and passes them to its cache
/// manager, which loads the assets. A load that fails calls back with null. Loading a scene in single mode cancels all
/// pending loads without calling back.
/// </summary>
public partial class VQ_BundleLoaderManager : VQ_SingletonSceneObject<VQ_BundleLoaderManager>, VQ_BaseLoader
{
    internal readonly VQ_LevelManager m_LevelManager;

    /// <summary>One request for each archive. It stays listed after the archive has opened.</summary>
    private readonly List<VQ_Resource> m_DownResource = [];

    public VQ_BundleLoaderManager()
    {
        CacheManager = new(this);
        m_LevelManager = new(this);
    }

    public VQ_ArchiveCacheManager CacheManager { get; }

    /// <summary>While this is set, archives still open but no assets are loaded from them.</summary>
    public bool IsLoadingMainScene { get; set; }

    public bool MainSceneLoading => m_LevelManager.IsLoading;

    private static VQ_BundleInfoManager Map => VQ_BundleInfoManager.Instance;

    /// <summary>Reads the bundle map. If that fails, an error is logged and the callback is not called.</summary>
    public void InitLoader(Action? callback)
    {
        VQ_ResourceManager_AB.UseConfiguredKey();
        StartRoutine(LoadBundleMap(callback));
    }

    /// <summary>
    /// Opens an archive. With a callback all its assets are loaded too, unless it is opened for a scene.
    /// </summary>
    public void PreloadBundle(
        string? bundleName,
        Action<string, AssetArchive?>? callback,
        LoadPriority priority,
        bool isAsync,
        bool IsSceneLoader
    )
    {
        if (string.IsNullOrEmpty(bundleName))
        {
            DebugLog.Error("#PreloadBundle#bundleName is null or empty !!!");
            return;
        }
        if (Map.GetBundle(bundleName) is null)
        {
            DebugLog.Error("#PreloadBundle#Cannot find bundle:" + bundleName);
            return;
        }
        CacheManager.Cache[bundleName]?.Touch();
        AssetArchive? open = CacheManager.FindOpenArchive(bundleName);
        if (open != null)
        {
            callback?.Invoke(bundleName, open);
            return;
        }
        CacheManager.AddCallbackToDic(bundleName, callback);
        Request(bundleName, priority, isAsync, IsSceneLoader);
    }

    public void LoadScene(
        string? sceneName,
        Action? callback,
        bool isAsync,
        SceneLoadMode loadSceneMode,
        int priority
    ) => m_LevelManager.LoadScene(sceneName, callback, isAsync, loadSceneMode, priority);

    /// <summary>
    /// The callback receives the asset, or its own instance of a template. Give it back with
    /// <see cref="ReleaseAsset"/>.
    /// </summary>
    public void LoadAsset(string? assetName, Action<string, StageObject?>? callback, int priority, bool isAsync)
    {
        if (string.IsNullOrEmpty(assetName))
        {
            callback?.Invoke(assetName ?? "", null);
            DebugLog.Error("#LoadAsset# asset name is null or empty !!!");
            return;
        }
        if (Map.GetBundleName(assetName) is not { Length: > 0 } bundleName)
        {
            callback?.Invoke(assetName, null);
            DebugLog.Error("#LoadAsset# Can not find bundle,assetName =" + assetName);
            return;
        }
        var rank = (LoadPriority)priority;
        if (HasLoaded(assetName, bundleName))
        {
            if (callback is not null)
                GetAssetInCache(assetName, bundleName, callback, rank, isAsync);
            return;
        }
        CacheManager.Cache[bundleName]?.Touch();
        CacheManager.AddCallbackToDic(assetName, callback);
        if (CacheManager.ArchiveHasLoaded(bundleName))
            CacheManager.DoEnqueueWaitting(bundleName, rank, isAsync, null);
        else if (CacheManager.HasLoadingInfo(bundleName))
            CacheManager.CheckAssetLoading(bundleName, assetName, rank);
        else
            Request(bundleName, rank, isAsync, isScene: false);
    }

    /// <summary>An instance is pooled for the next request, or destroyed if its asset is no longer cached.</summary>
    public void ReleaseAsset(string assetName, StageObject? obj)
    {
        if (!CacheManager.Cache.ReleaseAssetReference(assetName, obj) && obj is SceneObject)
            Destroy(obj);
    }

    public void FixRes() => VQ_ResourceManager_AB.DeleteDataFolder();

    public bool IsLoadActionFinish() => VQ_ResourceManager.IsLoadActionFinish();

    public bool HasLoaded(string assetName, string bundleName) =>
        CacheManager.Cache.HasLoadedAsset(assetName, bundleName);

    public void GetAssetInCache(
        string assetName,
        string bundleName,
        Action<string, StageObject?>? callback,
        LoadPriority priority,
        bool isAsync
    ) => CacheManager.GetAssetInCache(assetName, bundleName, callback, priority, isAsync);

    public VQ_Resource CreateResource(string bundleName)
    {
        VQ_Resource request = new(this, bundleName);
        request.AddGotBundleCallback(CacheManager.OnLoadArchive);
        m_DownResource.Add(request);
        return request;
    }

    public VQ_Resource? GetDownloadResource(string bundleName) =>
        m_DownResource.Find(request => request.Name == bundleName);

    public void RemoveDownResource(string bName)
    {
        if (GetDownloadResource(bName) is not { } request)
            return;
        m_DownResource.Remove(request);
        request.Destroy();
    }

    public void ReleaseOnLeaveLevel()
    {
        m_LevelManager.CancelOpening();
        foreach (VQ_Resource request in m_DownResource)
            request.Destroy();
        m_DownResource.Clear();
        CacheManager.ReleaseArchiveOnLevelLoad();
    }

    /// <summary>Gives up on an archive and tells everyone who waits for it. The next request tries again.</summary>
    internal void Fail(string bundleName)
    {
        RemoveDownResource(bundleName);
        CacheManager.OnArchiveFailed(bundleName);
    }

    protected override void WhenCreated()
    {
        SceneManager.SceneLoaded += m_LevelManager.SceneLoaded;
        SceneManager.SceneUnloaded += m_LevelManager.SceneUnLoaded;
    }

    protected override void WhenDestroyed()
    {
        SceneManager.SceneLoaded -= m_LevelManager.SceneLoaded;
        SceneManager.SceneUnloaded -= m_LevelManager.SceneUnLoaded;
    }

    protected override void EachFrame()
    {
        UpdateDowning();
        if (!IsLoadingMainScene)
            CacheManager.Update();
    }

    private static IEnumerator LoadBundleMap(Action? callback)
    {
        using WebRequest request = WebRequest.Get(Map.GetFinalBundlePath(VQ_BundleInfoManager.BUNDLEMAP_FILE));
        yield return request.Send();
        string failure = request.Error;
        try
        {
            if (failure.Length == 0)
                Map.ParseBundleMap(request.Text);
        }
        catch (InvalidDataException error)
        {
            failure = error.Message;
        }
        if (failure.Length > 0)
            DebugLog.Error("Load Failure:" + failure);
        else
            callback?.Invoke();
    }

    /// <summary>Starts opening an archive that is not open, or raises the priority of its pending request.</summary>
    private void Request(string bundleName, LoadPriority priority, bool isAsync, bool isScene)
    {
        if (GetDownloadResource(bundleName) is { ResOK: false, Loader: { } loader })
        {
            if (loader.Priority < priority)
                SetLoaderPriority(loader, priority);
            return;
        }
        RemoveDownResource(bundleName); // A finished request is left over if someone else closed the archive.
        VQ_Resource request = CreateResource(bundleName);
        (request.IsAsync, request.IsSceneRes) = (isAsync, isScene);
        request.LoadRes(priority);
    }
}
