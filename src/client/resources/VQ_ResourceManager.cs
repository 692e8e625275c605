using System.Collections;
using LuaRuntime;
using VQ.AB;

namespace VQ.Manager;

/// <summary>
/// The facade through which the client and scripts load and release assets by name. With archives enabled it delegates
/// to <see cref="VQ_ResourceManager_AB"/>. Otherwise it loads packaged resources by path, caches them (misses too), and
/// never unloads them.
/// </summary>
public partial class VQ_ResourceManager : VQ_SingletonSceneObject<VQ_ResourceManager>
{
    /// <summary>Loaded assets and misses by path and class. A model and its icon may share a path.</summary>
    [PerHost]
    private static readonly Dictionary<(string Name, Type Type), StageObject?> _Map = [];

    // Scripts read and set these properties. Only the lifetimes, the folder and the archive suffix have an effect.
    [PerHost]
    public static bool IsUnloadBundle { get; set; } = true;
    public static readonly byte DefCleanAssetMemTime = 5;
    public static readonly byte DefAssetLifeTime = 3;
    public static readonly byte DefBundleLifeTime = 3;
    public static readonly string MainArchive = "AssetArchives";
    public static readonly string BundleSuffix = ".bundle";
    public static readonly string SenceSuffix = ".stage";

    [PerHost]
    public static bool m_AsyncLoadingBreak { get; set; }

    /// <summary>Chooses between archives and packaged resources. It is checked on every call.</summary>
    [PerHost]
    public static bool EnableUseBundle { get; set; }
    public int MIN_AB_SIZE { get; set; } = 50;
    public int Size => 0;

    private static VQ_ResourceManager_AB Archives => VQ_ResourceManager_AB.GetInstance();

    /// <param name="assetName">Not used.</param>
    public static T? LoadAsset<T>(string name, string assetName = "")
        where T : StageObject
    {
        if (EnableUseBundle)
            return Archives.LoadAsset<T>(name);
        if (!string.IsNullOrEmpty(name))
            return (T?)LoadPackaged(name, typeof(T));
        DebugLog.Error("LoadAsset-Name is empty !!! ,type = " + typeof(T).FullName);
        return null;
    }

    /// <summary>Returns true for a cached miss as well, but not for an asset that was destroyed.</summary>
    private static bool IsCached(string name, Type type, out StageObject? asset) =>
        _Map.TryGetValue((name, type), out asset) && !DebugUtil.IsMemoryLeak(asset);

    /// <param name="orAnother">Without an asset of that class, another one at that path will do.</param>
    private static StageObject? LoadPackaged(string name, Type type, bool orAnother = false)
    {
        if (!IsCached(name, type, out StageObject? asset))
            _Map[(name, type)] = asset = PackagedResources.Load(name, type);
        if (asset == null && orAnother)
            asset = PackagedResources.Load(name);
        return AssetTypes.HintIfMissing(asset, name, type);
    }

    public static StageObject? LoadAsset(string name, int type)
    {
        if (EnableUseBundle)
            return VQ_ResourceManager_AB.LoadAsset(name, type);
        if (string.IsNullOrEmpty(name))
        {
            DebugLog.Error("LoadAssetFromLua-Name is empty !!! ,type = " + (AssetTypeE)type);
            return null;
        }
        return LoadPackaged(name, AssetTypes.Of(type), orAnother: type == (int)AssetTypeE.AnimationClip);
    }

    public static void LoadAssetAsync(string name, int type, Action<StageObject?>? callback)
    {
        if (EnableUseBundle)
        {
            VQ_ResourceManager_AB.LoadAssetAsync(name, type, callback);
            return;
        }
        StageObject? asset = null;
        if (string.IsNullOrEmpty(name))
            DebugLog.Error("LoadAssetAsyncFromLua-Name is empty !!! ,type = " + (AssetTypeE)type);
        else
            asset = LoadPackaged(
                name,
                AssetTypes.Of(type),
                orAnother: (AssetTypeE)type is AssetTypeE.SceneObject or AssetTypeE.AnimationClip
            );
        callback?.Invoke(asset);
    }

    /// <summary>
    /// Returns a coroutine that passes the asset to the function once, at its end. Returns null for kinds above 6.
    /// </summary>
    public static IEnumerator? AsyncLoadAsset(string? name, int type, LuaFunction? function) =>
        AssetTypes.HasRoutine(type) ? AsyncLoad(name ?? "", AssetTypes.Of(type), function) : null;

    private static IEnumerator AsyncLoad(string name, Type type, LuaFunction? function)
    {
        StageObject? asset = EnableUseBundle ? LoadAssetFromBundle(name, type) : null;
        if (IsCached(name, type, out StageObject? known))
            asset = known;
        if (asset == null)
        {
            var loading = PackagedResources.LoadAsync(name, type);
            yield return loading;
            if (function?.IsAlive != true)
                yield break;
            _Map[(name, type)] = asset = loading.Failed ? null : loading.Result;
        }
        if (function?.IsAlive != true)
            yield break;
        function.Call(asset);
        function.Dispose();
    }

    public static T? LoadAssetData<T>(string assetName)
        where T : AssetObject
    {
        if (EnableUseBundle)
            return Archives.LoadAssetData<T>(assetName);
        T? data = new AssetObjectLoader(assetName).GetData() as T;
        if (data != null)
            data.OnLoad();
        return data;
    }

    public static T? LoadPlainAssetData<T>(string name, string assetName = "")
        where T : StageObject => EnableUseBundle ? Archives.LoadPlainAssetData<T>(name) : LoadAsset<T>(name);

    public void UnloadAsset(StageObject? asset)
    {
        if (EnableUseBundle)
            Archives.UnloadAsset(asset);
    }

    public void UnloadAsset(string? assetName)
    {
        if (EnableUseBundle)
            Archives.UnloadAsset(assetName);
    }

    public static bool IsAssetExist(string name, bool checkDepend = false) =>
        !EnableUseBundle || VQ_ResourceManager_AB.IsAssetExist(name, checkDepend);

    public void LoadScene(string sceneName, Action? callback)
    {
        if (callback is null)
            return;
        if (EnableUseBundle)
            Archives.LoadScene(sceneName, callback);
        else
            callback();
    }

    /// <summary>Initialises the managers that read their tables through this class.</summary>
    public static void OnInit()
    {
        if (EnableUseBundle)
            InitLegacy();
        new VQ_EdtiorLoader().Init();
    }

    public static void FixRes()
    {
        VQ_DownloadManager.GetInstance().SetIsNewPackage(true);
        VQ_ResourceManager_AB.FixRes();
    }

    public static void Clear()
    {
        _Map.Clear();
        VQ_ResourceManager_AB.Clear();
    }

    public static bool IsLoadActionFinish() => VQ_BinaryConfig.GetInstance().IsLoadActionConfigFinish;

    // Scripts may call these; only the archive manager's members of the same names do anything.
    public void RemoveLoadingBundles() { }

    public void ManualGC() { }
}
