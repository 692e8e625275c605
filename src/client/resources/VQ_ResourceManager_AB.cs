using System.Collections;
using VQ.IO;
using VQ.Manager;

namespace VQ.AB;

/// <summary>Serves assets by name from the archives. Each load adds a reference to the asset's entry, each unload takes one away; the
/// entry holds one reference on its archive. This half loads, the other gives back.</summary>
public partial class VQ_ResourceManager_AB : VQ_SingletonSceneObject<VQ_ResourceManager_AB>
{
    public const int C_ALLOC_SIZE = 256;
    private const string C_AnimationContainName = "_clone@";
    private const string C_SpriteDataBundleName = "SpriteData";

    // Opened at the start and never closed.
    private static readonly string[] _PermanentBundleNames =
        ["shader", "permanent", "simhei", "titlefont_sdf", "commonatlas", "common_intatlas", "mainatlas", "main_intatlas"];

    private readonly VQ_ObjectPool<VQ_AssetsRef> _AssetsRefPool = new();
    private readonly Dictionary<string, VQ_AssetsRef> _AssetsDic = [];
    private readonly Dictionary<int, VQ_AssetsRef> _AssetsDicClone = [];
    private readonly VQ_BundleLoader _BundleLoader = new();
    private SpriteDataAssetObject? _SpriteData;

    public static readonly string MainArchive = "AssetArchives";
    public static bool EnableUseBundle { get; set; } = true;
    public int MIN_AB_SIZE { get; set; } = 50;
    /// <summary>Megabytes of all open archives.</summary>
    public double Size => _BundleLoader.Size * (1f / 1024f) * (1f / 1024f);

    /// <summary>Calls back before it returns, also when there is nothing to read.</summary>
    public void Init(Action? callback)
    {
        if (VQ_Config.GetInstance().GetValue("Engine@AssetKey") is { Length: > 0 } key) AssetArchive.SetKey(key);
        double start = Time.SinceStartAsDouble;
        _BundleLoader.Init();
        foreach (string name in _PermanentBundleNames) _BundleLoader.LoadArchive(name, false);
        LoadSpriteData();
        callback?.Invoke();
        Application.LowMemory -= UnloadUnusedAssets;
        Application.LowMemory += UnloadUnusedAssets;
        DebugLog.Info("初始化消耗时间：" + (float)(Time.SinceStartAsDouble - start));
    }

    private void LoadSpriteData() => _SpriteData = LoadAssetData<SpriteDataAssetObject>(C_SpriteDataBundleName);

    private static string NormalizeName(string? name) => name is null ? "" : name[(name.LastIndexOf('/') + 1)..].ToLowerInvariant();

    public string SearchPermanentBundle(string assetName) =>
        Array.Find(_PermanentBundleNames, bundle => _BundleLoader.IsContainAssetWithBundle(bundle, assetName)) ?? "";

    /// <summary>The archive that holds an asset: an open permanent one that lists it, a sprite's atlas, the archive a clip was cut
    /// from, or the one of its own name.</summary>
    private string ChooseBundle(string name, Type type, bool ownArchiveFirst = false)
    {
        string permanent = SearchPermanentBundle(name);
        if (permanent.Length > 0) return permanent;
        if (type == typeof(Sprite)) return _SpriteData != null && _SpriteData.SpriteDataDictionary.TryGetValue(name, out string? atlas) ? atlas : name;
        int cut = type == typeof(AnimationClip) ? name.LastIndexOf(C_AnimationContainName, StringComparison.Ordinal) : -1;
        return cut < 0 || (ownArchiveFirst && _BundleLoader.IsContainAssetWithBundle(name, name)) ? name : name[..cut];
    }

    public T? LoadAsset<T>(string assetName) where T : StageObject => Load(assetName, typeof(T)) as T;
    public T? LoadAssetLua<T>(string assetName) where T : StageObject => LoadAsset<T>(assetName);
    public T? LoadSprite<T>(string assetName) where T : StageObject => Load(assetName, ChooseBundle(assetName, typeof(Sprite)), typeof(T)) as T;

    public static StageObject? LoadAsset(string name, int type) => EnableUseBundle ? GetInstance().Load(name, AssetTypes.Of(type)) : null;

    /// <summary>None when the name is held as an asset of another type; the reference is taken all the same.</summary>
    internal StageObject? Load(string assetName, Type type)
    {
        string name = NormalizeName(assetName);
        return TakeKnown(name, type, out StageObject? known) ? known : Load(name, ChooseBundle(name, type, ownArchiveFirst: true), type);
    }

    private StageObject? Load(string name, string bundle, Type type)
    {
        VQ_BundleRef? record = _BundleLoader.LoadArchive(bundle, false);
        return record is null ? null : Load(name, record, type);
    }

    /// <summary>Loads from an archive that the caller opened; the caller's reference passes to the new entry, or goes back.</summary>
    public T? LoadAsset<T>(string assetName, VQ_BundleRef? bundleRef) where T : StageObject =>
        bundleRef is null ? null : Load(assetName, bundleRef, typeof(T)) as T;

    private StageObject? Load(string name, VQ_BundleRef record, Type type)
    {
        if (!TakeKnown(name, type, out StageObject? asset))
        {
            asset = record.Archive!.LoadAsset(name, type);
            if (Enter(name, asset, new(record))) return asset;
        }
        _BundleLoader.UnloadArchive(record);
        return asset;
    }

    private bool TakeKnown(string name, Type type, out StageObject? asset)
    {
        asset = null;
        if (!_AssetsDic.TryGetValue(name, out VQ_AssetsRef? entry)) return false;
        entry.Retain();
        if (type.IsInstanceOfType(entry.Asset)) asset = entry.Asset;
        return true;
    }

    /// <summary>False when no new entry was made, so that the reference on the archive is still the caller's.</summary>
    private bool Enter(string name, StageObject? asset, BundleHold? bundle)
    {
        if (asset == null) return false;
        if (_AssetsDicClone.TryGetValue(asset.InstanceId, out VQ_AssetsRef? first))
        {
            // The same object under a second name shares the entry, and goes with it.
            first.Retain();
            first.HasSecondName = true;
            _AssetsDic[name] = first;
            return false;
        }
        VQ_AssetsRef entry = _AssetsRefPool.New();
        (entry.Name, entry.Asset, entry.Bundle) = (name, asset, bundle);
        entry.Retain();
        _AssetsDic[name] = entry;
        _AssetsDicClone[asset.InstanceId] = entry;
        return true;
    }

    public void LoadAssetAsync<T>(string assetName, Action<StageObject?>? callback) where T : StageObject => LoadAsync(assetName, typeof(T), callback);

    public static void LoadAssetAsync(string name, int type, Action<StageObject?>? callback)
    {
        if (EnableUseBundle) GetInstance().LoadAsync(name, AssetTypes.Of(type), callback);
    }

    /// <summary>Calls back once, with nothing when the asset cannot be had.</summary>
    internal void LoadAsync(string assetName, Type type, Action<StageObject?>? callback)
    {
        if (callback is null)
        {
            DebugLog.Error("callback 不能为空");
            return;
        }
        string name = NormalizeName(assetName);
        if (TakeKnown(name, type, out StageObject? known)) callback(known);
        else if (type == typeof(Sprite) && SearchPermanentBundle(name).Length == 0) callback(Load(name, ChooseBundle(name, type), type));
        else StartRoutine(LoadOverFrames(name, ChooseBundle(name, type), type, callback));
    }

    private IEnumerator LoadOverFrames(string name, string bundle, Type type, Action<StageObject?> callback)
    {
        VQ_BundleRef? record = null;
        yield return _BundleLoader.LoadArchiveAsync(bundle, result => record = result);
        if (record is null)
        {
            yield return null;
            callback(null);
            yield break;
        }
        BundleHold hold = new(record);
        if (!TakeKnown(name, type, out StageObject? asset))
        {
            var loading = record.Archive!.LoadAssetAsync(name, type);
            yield return loading;
            // Another load may have entered the asset meanwhile, or the archive may be gone with it.
            if (!TakeKnown(name, type, out asset))
            {
                asset = hold.IsLive && !loading.Failed ? loading.Result : null;
                if (Enter(name, asset, hold))
                {
                    callback(asset);
                    yield break;
                }
            }
        }
        _BundleLoader.GiveBack(hold);
        callback(asset);
    }

    /// <summary>Steps for the caller to run; all happens in the first. None for kinds above 6.</summary>
    public IEnumerator? AsyncLoadAsset(string name, int type, Action<StageObject?>? callback) =>
        type is >= 0 and <= 6 ? LoadInOneStep(name, AssetTypes.Of(type), callback) : null;

    public IEnumerator LoadAssetAsyncIE<T>(string assetName, Action<StageObject?>? callback) where T : StageObject => LoadInOneStep(assetName, typeof(T), callback);

    private IEnumerator LoadInOneStep(string assetName, Type type, Action<StageObject?>? callback)
    {
        if (callback is null) yield break;
        string name = NormalizeName(assetName);
        callback(TakeKnown(name, type, out StageObject? known) ? known : Load(name, ChooseBundle(name, type), type));
    }

    /// <summary>A table from the archive of its own name, prepared for use. It outlives the archive.</summary>
    public T? LoadAssetData<T>(string assetName) where T : AssetObject
    {
        T? data = LoadPlainAssetData<T>(assetName);
        if (data != null) data.OnLoad();
        return data;
    }

    public T? LoadPlainAssetData<T>(string assetName) where T : StageObject
    {
        VQ_BundleRef? record = _BundleLoader.LoadArchive(assetName, false);
        if (record is null) return null;
        if (!TakeKnown(assetName, typeof(T), out StageObject? asset))
        {
            asset = record.Archive!.LoadAsset(assetName, typeof(T));
            Enter(assetName, asset, null);
        }
        _BundleLoader.UnloadArchive(record);
        return asset as T;
    }

    /// <summary>Only whether there is an archive file of that name.</summary>
    public static bool IsAssetExist(string assetName, bool checkDepend = false)
    {
        VQ_ResourceManager_AB self = GetInstance();
        string name = NormalizeName(assetName), permanent = self.SearchPermanentBundle(name);
        return self._BundleLoader.IsBundleExist(permanent.Length > 0 ? permanent : name, false);
    }
}
