/*
 * Serves loads from packaged resources, so no bundle map or archive is involved. The Lua and the
 * typed entry points check the name, settle on a type and meet in one cached lookup, which returns
 * its result directly instead of through a callback. The cache they share lasts until the loader
 * is initialised again.
 */
using Stage.Scenes;
using VQ.AB;
using VQ.Manager;

namespace VQ.Resource;

/// <summary>
/// Loads packaged resources by name and caches the result, even when nothing was found. It supports only its own
/// synchronous loads; the loads of <see cref="VQ_BaseLoader"/> throw.
/// </summary>
public class VQ_NoBundleLoaderManager : VQ_SingletonSceneObject<VQ_NoBundleLoaderManager>, VQ_BaseLoader
{
    /// <summary>
    /// The type is part of the key, so one name requested as Shader and as StageObject gives two
    /// entries, each with its own result.
    /// </summary>
    private readonly Dictionary<(string Name, Type Type), StageObject?> _Map = [];

    /// <summary>
    /// Runs to its end before it returns: the sound and timeline managers are initialised and the
    /// cache is emptied before the callback, so loads made in the callback start from an empty
    /// cache.
    /// </summary>
    public void InitLoader(Action? callback)
    {
        VQ_SoundManager.GetInstance().OnInit();
        VQ_TimeLineManager.GetInstance().OnInit();
        _Map.Clear();
        callback?.Invoke();
    }

    public void LoadSceneBundle(string? sceneName, Action? callback) => callback?.Invoke();

    /// <summary>
    /// Matches the name under any type by scanning the keys. A lookup that found nothing also
    /// counts, because its key is stored with a null value.
    /// </summary>
    public bool HasLoaded(string assetName) => _Map.Keys.Any(key => key.Name == assetName);

    /// <summary>An unknown type code loads an asset of any type, without caching it.</summary>
    public StageObject? LoadAssetLua(string? assetName, int assetType)
    {
        var kind = (EAssetType)assetType;
        if (string.IsNullOrEmpty(assetName))
        {
            DebugLog.Error("LoadAssetFromLua-Name is empty !!! ,type = " + kind);
            return null;
        }
        if (kind == EAssetType.Shader)
            return LoadAssetNotMobilePlatform<Shader>(assetName, null);
        // The cast above accepts any number, so undefined codes are sorted out here. Their results
        // get no key, so HasLoaded does not see them.
        return Enum.IsDefined(kind)
            ? LoadCached(assetName, AssetTypes.Of(assetType))
            : PackagedResources.Load(assetName);
    }

    public T? LoadAssetTyped<T>(string? assetName)
        where T : StageObject
    {
        if (!string.IsNullOrEmpty(assetName))
            return LoadAssetNotMobilePlatform<T>(assetName, null);
        DebugLog.Error("LoadAsset-Name is empty !!! ,type = " + typeof(T).Name);
        return null;
    }

    /// <summary>The search path is ignored.</summary>
    public T? LoadAssetNotMobilePlatform<T>(string assetName, string? searchPath)
        where T : StageObject => LoadCached(assetName, typeof(T)) as T;

    /// <summary>Does nothing, and never calls back.</summary>
    public void LoadAssetAsyncLua(string? assetName, int assetType, Action<StageObject?>? callback) { }

    /// <summary>Does nothing, and never calls back.</summary>
    public void LoadAssetAsyncTyped<T>(string? assetName, Action<T?>? callback)
        where T : StageObject { }

    public void FixRes() => VQ_ResourceManager_AB.DeleteDataFolder();

    public bool IsLoadActionFinish() => VQ_ResourceManager.IsLoadActionFinish();

    public void PreloadBundle(
        string? bundleName,
        Action<string, AssetArchive?>? callback,
        LoadPriority priority,
        bool isAsync,
        bool IsSceneLoader = false
    ) => throw new NotImplementedException();

    public void LoadScene(
        string? sceneName,
        Action? callback,
        bool isAsync,
        SceneLoadMode loadSceneMode,
        int priority
    ) => throw new NotImplementedException();

    public void LoadAsset(string? assetName, Action<string, StageObject?>? callback, int priority, bool isAsync) =>
        throw new NotImplementedException();

    public void LoadAsset(
        string? assetName,
        Action<string, StageObject?>? callback,
        LoadPriority priority,
        bool isAsync
    ) => throw new NotImplementedException();

    public void ReleaseAsset(string assetName, StageObject? obj) => throw new NotImplementedException();

    private StageObject? LoadCached(string assetName, Type type)
    {
        // An entry that IsMemoryLeak reports is loaded again and overwritten under the same key.
        // Otherwise a stored null is returned without another search.
        if (!_Map.TryGetValue((assetName, type), out StageObject? asset) || DebugUtil.IsMemoryLeak(asset))
            _Map[(assetName, type)] = asset = PackagedResources.Load(assetName, type);
        return asset;
    }
}
