using System.Collections;
using System.Diagnostics;
using VQ.IO;
using VQ.Manager;

namespace VQ.AB;

/// <summary>
/// Loads assets by name from the archives. Each load adds a reference to the asset's entry and each unload removes one;
/// the entry holds one reference to its archive. This file has the loading code.
/// </summary>
public partial class VQ_ResourceManager_AB : VQ_SingletonSceneObject<VQ_ResourceManager_AB>
{
    public const int C_ALLOC_SIZE = 256;
    private const string C_AnimationContainName = "_clone@";
    private const string C_SpriteDataBundleName = "SpriteData";

    public static readonly string MainArchive = "AssetArchives";

    /// <summary>These archives are opened at start-up and never closed.</summary>
    private static readonly string[] _PermanentBundleNames =
    [
        "shader",
        "permanent",
        "simhei",
        "titlefont_sdf",
        "commonatlas",
        "common_intatlas",
        "mainatlas",
        "main_intatlas",
    ];

    private readonly VQ_ObjectPool<VQ_AssetsRef> _AssetsRefPool = new();
    private readonly Dictionary<string, VQ_AssetsRef> _AssetsDic = [];
    private readonly Dictionary<int, VQ_AssetsRef> _AssetsDicClone = [];
    private readonly VQ_BundleLoader _BundleLoader = new();
    private SpriteDataAssetObject? _SpriteData;

    /// <summary>If false, the methods that load by type number do nothing.</summary>
    [PerHost]
    public static bool EnableUseBundle { get; set; } = true;
    public int MIN_AB_SIZE { get; set; } = 50;

    /// <summary>The total size of all open archives in megabytes.</summary>
    public double Size => _BundleLoader.Size * (1f / 1024f) * (1f / 1024f);

    /// <summary>Calls back before it returns, also when there is nothing to read.</summary>
    public void Init(Action? callback)
    {
        UseConfiguredKey();
        long start = Stopwatch.GetTimestamp();
        _BundleLoader.Init();
        foreach (string name in _PermanentBundleNames)
            _BundleLoader.LoadArchive(name, false);
        _SpriteData = LoadAssetData<SpriteDataAssetObject>(C_SpriteDataBundleName);
        callback?.Invoke();
        Application.LowMemory -= UnloadUnusedAssets;
        Application.LowMemory += UnloadUnusedAssets;
        DebugLog.Info("初始化消耗时间：" + (float)Stopwatch.GetElapsedTime(start).TotalSeconds);
    }

    internal static void UseConfiguredKey()
    {
        if (VQ_Config.GetInstance().GetValue("Engine@AssetKey") is { Length: > 0 } key)
            AssetArchive.SetKey(key);
    }

    /// <summary>
    /// Returns null if the name is loaded as an asset of another type. A reference is added even then.
    /// </summary>
    public T? LoadAsset<T>(string assetName)
        where T : StageObject => Load(assetName, typeof(T), ownArchiveFirst: true) as T;

    public T? LoadAssetLua<T>(string assetName)
        where T : StageObject => LoadAsset<T>(assetName);

    public static StageObject? LoadAsset(string name, int type) =>
        EnableUseBundle ? GetInstance().Load(name, AssetTypes.Of(type), ownArchiveFirst: true) : null;

    /// <summary>
    /// Loads from an archive that the caller opened. The caller's reference is transferred to the new entry, or
    /// released.
    /// </summary>
    public T? LoadAsset<T>(string assetName, VQ_BundleRef? bundleRef)
        where T : StageObject => LoadFrom(bundleRef, assetName, typeof(T)) as T;

    /// <param name="assetName">In lower case, without folders.</param>
    public T? LoadSprite<T>(string assetName)
        where T : StageObject => LoadAsset<T>(assetName, _BundleLoader.LoadArchive(AtlasOf(assetName), false));

    /// <summary>Calls back exactly once, with null if the asset cannot be loaded.</summary>
    public void LoadAssetAsync<T>(string assetName, Action<StageObject?>? callback)
        where T : StageObject => LoadAsync(assetName, typeof(T), callback);

    public static void LoadAssetAsync(string name, int type, Action<StageObject?>? callback)
    {
        if (EnableUseBundle)
            GetInstance().LoadAsync(name, AssetTypes.Of(type), callback);
    }

    /// <summary>Returns a coroutine that does all its work in the first step. Returns null for kinds above 6.</summary>
    public IEnumerator? AsyncLoadAsset(string name, int type, Action<StageObject?>? callback) =>
        AssetTypes.HasRoutine(type) ? LoadInOneStep(name, AssetTypes.Of(type), callback) : null;

    public IEnumerator LoadAssetAsyncIE<T>(string assetName, Action<StageObject?>? callback)
        where T : StageObject => LoadInOneStep(assetName, typeof(T), callback);

    /// <summary>
    /// Loads a table from the archive of its own name and prepares it. The table outlives the archive.
    /// </summary>
    public T? LoadAssetData<T>(string assetName)
        where T : AssetObject
    {
        T? data = LoadPlainAssetData<T>(assetName);
        if (data != null)
            data.OnLoad();
        return data;
    }

    /// <summary>Registers the asset under the name exactly as given.</summary>
    public T? LoadPlainAssetData<T>(string assetName)
        where T : StageObject
    {
        if (_BundleLoader.LoadArchive(assetName, false) is not { } record)
            return null;
        if (!TakeKnown(assetName, typeof(T), out StageObject? asset))
        {
            asset = record.Archive!.LoadAsset(assetName, typeof(T));
            Enter(assetName, asset, null);
        }
        _BundleLoader.UnloadArchive(record);
        return asset as T;
    }

    /// <summary>
    /// Checks only whether a permanent archive lists the name, or an archive file of that name exists.
    /// </summary>
    public static bool IsAssetExist(string assetName, bool checkDepend = false)
    {
        VQ_ResourceManager_AB self = GetInstance();
        string name = NormalizeName(assetName);
        string permanent = self.SearchPermanentBundle(name);
        return self._BundleLoader.IsBundleExist(permanent.Length > 0 ? permanent : name, false);
    }

    /// <summary>Returns the open permanent archive that lists the asset, or "" if there is none.</summary>
    public string SearchPermanentBundle(string assetName)
    {
        foreach (string bundle in _PermanentBundleNames)
            if (_BundleLoader.IsContainAssetWithBundle(bundle, assetName))
                return bundle;
        return "";
    }

    private static string NormalizeName(string? name)
    {
        ReadOnlySpan<char> bare = name.AsSpan()[(name.AsSpan().LastIndexOf('/') + 1)..];
        return string.Create(bare.Length, bare, static (lower, given) => given.ToLowerInvariant(lower));
    }

    private string AtlasOf(string sprite) => _SpriteData == null ? sprite : _SpriteData.AtlasOf(sprite);

    /// <summary>
    /// Chooses the archive for an asset: an open permanent one that lists it, a sprite's atlas, the archive of a clip's
    /// source, or the one of its own name.
    /// </summary>
    /// <param name="ownArchiveFirst">A clip is taken from an archive of its whole name when one is open.</param>
    private string ChooseBundle(string name, Type type, bool ownArchiveFirst)
    {
        if (SearchPermanentBundle(name) is { Length: > 0 } permanent)
            return permanent;
        if (type == typeof(Sprite))
            return AtlasOf(name);
        int cut =
            type == typeof(AnimationClip) ? name.LastIndexOf(C_AnimationContainName, StringComparison.Ordinal) : -1;
        return cut < 0 || (ownArchiveFirst && _BundleLoader.IsContainAssetWithBundle(name, name)) ? name : name[..cut];
    }

    private StageObject? Load(string assetName, Type type, bool ownArchiveFirst)
    {
        string name = NormalizeName(assetName);
        if (TakeKnown(name, type, out StageObject? known))
            return known;
        VQ_BundleRef? record = _BundleLoader.LoadArchive(ChooseBundle(name, type, ownArchiveFirst), false);
        return AssetTypes.HintIfMissing(LoadFrom(record, name, type), name, type);
    }

    private StageObject? LoadFrom(VQ_BundleRef? record, string name, Type type)
    {
        if (record is not null)
            return Adopt(
                name,
                type,
                new(record),
                () => record.Archive == null ? null : record.Archive.LoadAsset(name, type)
            );
        TakeKnown(name, type, out StageObject? known);
        return known;
    }

    private void LoadAsync(string assetName, Type type, Action<StageObject?>? callback)
    {
        if (callback is null)
        {
            DebugLog.Error("callback 不能为空");
            return;
        }
        string name = NormalizeName(assetName);
        if (TakeKnown(name, type, out StageObject? known))
            callback(known);
        else if (type == typeof(Sprite) && SearchPermanentBundle(name).Length == 0)
            callback(AssetTypes.HintIfMissing(LoadSprite<Sprite>(name), name, type));
        else
            StartRoutine(LoadOverFrames(name, type, asset => callback(AssetTypes.HintIfMissing(asset, name, type))));
    }

    private IEnumerator LoadOverFrames(string name, Type type, Action<StageObject?> callback)
    {
        VQ_BundleRef? record = null;
        yield return _BundleLoader.LoadArchiveAsync(
            ChooseBundle(name, type, ownArchiveFirst: false),
            opened => record = opened
        );
        if (record is null)
        {
            if (!TakeKnown(name, type, out StageObject? known))
                yield return null;
            callback(known);
            yield break;
        }
        BundleHold hold = new(record);
        var loading = FindEntry(name) is null ? record.Archive!.LoadAssetAsync(name, type) : null;
        if (loading is not null)
            yield return loading;
        // Meanwhile the archive may have been closed by force.
        callback(Adopt(name, type, hold, () => hold.IsLive && loading is { Failed: false } ? loading.Result : null));
    }

    private IEnumerator LoadInOneStep(string assetName, Type type, Action<StageObject?>? callback)
    {
        callback?.Invoke(Load(assetName, type, ownArchiveFirst: false));
        yield break;
    }

    /// <summary>
    /// Returns the asset that another load has registered, or else reads it. The archive reference is transferred to a
    /// new entry, or released if no entry is created.
    /// </summary>
    private StageObject? Adopt(string name, Type type, BundleHold hold, Func<StageObject?> read)
    {
        if (!TakeKnown(name, type, out StageObject? asset))
        {
            asset = read();
            if (Enter(name, asset, hold))
                return asset;
        }
        _BundleLoader.ReleaseHold(hold);
        return asset;
    }

    /// <summary>
    /// Returns the entry of that name. The entry of an asset that was destroyed is removed, so that the next load reads
    /// the asset again.
    /// </summary>
    private VQ_AssetsRef? FindEntry(string name)
    {
        if (!_AssetsDic.TryGetValue(name, out VQ_AssetsRef? entry) || entry.Asset != null)
            return entry;
        ReleaseEntry(entry);
        return null;
    }

    private bool TakeKnown(string name, Type type, out StageObject? asset)
    {
        asset = null;
        if (FindEntry(name) is not { } entry)
            return false;
        entry.Retain();
        if (type.IsInstanceOfType(entry.Asset))
            asset = entry.Asset;
        return true;
    }

    /// <summary>
    /// Returns true if it created an entry. An object loaded under a second name shares its first entry and is removed
    /// with it.
    /// </summary>
    private bool Enter(string name, StageObject? asset, BundleHold? bundle)
    {
        if (asset == null)
            return false;
        bool isNew = !_AssetsDicClone.TryGetValue(asset.InstanceId, out VQ_AssetsRef? entry);
        if (entry is null)
        {
            _AssetsDicClone[asset.InstanceId] = entry = _AssetsRefPool.New();
            entry.Name = name;
            entry.Asset = asset;
            entry.Bundle = bundle;
        }
        else
            (entry.OtherNames ??= []).Add(name);
        entry.Retain();
        _AssetsDic[name] = entry;
        return isNew;
    }
}
