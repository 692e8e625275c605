namespace VQ.Resource;

/// <summary>The request to open one archive, with the callbacks that wait for it. Each is called once.</summary>
public class VQ_Resource(VQ_BundleLoaderManager manager, string name)
{
    public delegate void BundleLoaded(
        string bundleName,
        AssetArchive? archive,
        LoadPriority priority,
        bool isAsync,
        bool isScene
    );

    private BundleLoaded? mBundleLoadCallback;
    private Action? mSceneResourceLoadCallabck;

    public string Name => name;
    public VQ_BundleLoader? Loader { get; private set; }

    /// <summary>True once the archive has opened.</summary>
    public bool ResOK { get; private set; }
    public bool IsAsync { get; set; }

    /// <summary>The archive is opened for a scene, so it is cached at once and no assets are loaded from it.</summary>
    public bool IsSceneRes { get; set; }

    public void AddGotSceneCallback(Action callback) =>
        mSceneResourceLoadCallabck = mSceneResourceLoadCallabck - callback + callback;

    public void AddGotBundleCallback(BundleLoaded callback) =>
        mBundleLoadCallback = mBundleLoadCallback - callback + callback;

    public void LoadRes(LoadPriority priority)
    {
        Loader ??= manager.AddLoader(name);
        Loader.Resource = this;
        Loader.IsAsync = IsAsync;
        Loader.Priority = priority;
        Loader.BeginPreload();
    }

    public void OnLoadRes()
    {
        ResOK = true;
        (BundleLoaded? callback, mBundleLoadCallback) = (mBundleLoadCallback, null);
        if (Loader is { } loader)
            callback?.Invoke(name, loader.Archive, loader.Priority, loader.IsAsync, IsSceneRes);
        Callbacks.CallOnce(ref mSceneResourceLoadCallabck);
    }

    public void Destroy()
    {
        Loader?.Destroy();
        Loader = null;
        mBundleLoadCallback = null;
        mSceneResourceLoadCallabck = null;
    }
}
