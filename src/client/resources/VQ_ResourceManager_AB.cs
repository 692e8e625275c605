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

    /// <summary>
    /// The entries by name. A model and its icon may share one; the entry that was loaded last is at the end.
    /// </summary>
    private readonly Dictionary<string, List<VQ_AssetsRef>> _AssetsDic = [];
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
        StageObject? asset = null;
        foreach (string bundle in BundlesFor(NormalizeName(assetName), typeof(T), ownArchiveFirst: true))
        {
            if (_BundleLoader.LoadArchive(bundle, false) is not { } record)
                continue;
            if (!TakeKnown(assetName, typeof(T), out asset))
            {
                asset = record.Archive!.LoadAsset(assetName, typeof(T));
                Enter(assetName, asset, null);
            }
            _BundleLoader.UnloadArchive(record);
            if (asset != null)
                break;
        }
        return (T?)HintIfMissing(asset, assetName, typeof(T));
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
    public string SearchPermanentBundle(string assetName) => PermanentBundlesWith(assetName).FirstOrDefault("");

    private IEnumerable<string> PermanentBundlesWith(string assetName) =>
        _PermanentBundleNames.Where(bundle => _BundleLoader.IsContainAssetWithBundle(bundle, assetName));

    private static string NormalizeName(string? name)
    {
        ReadOnlySpan<char> bare = name.AsSpan()[(name.AsSpan().LastIndexOf('/') + 1)..];
        return string.Create(bare.Length, bare, static (lower, given) => given.ToLowerInvariant(lower));
    }

    private string AtlasOf(string sprite) => _SpriteData == null ? sprite : _SpriteData.AtlasOf(sprite);

    /// <summary>
    /// Returns where to look for an asset: first the open permanent archives that list its name, which may belong to an
    /// asset of another class; then a sprite's atlas, the archive of a clip's source, or the one of its own name.
    /// </summary>
    /// <param name="ownArchiveFirst">A clip is taken from an archive of its whole name when one is open.</param>
    private IEnumerable<string> BundlesFor(string name, Type type, bool ownArchiveFirst)
    {
        foreach (string permanent in PermanentBundlesWith(name))
            yield return permanent;
        int cut =
            type == typeof(AnimationClip) ? name.LastIndexOf(C_AnimationContainName, StringComparison.Ordinal) : -1;
        if (type == typeof(Sprite))
            yield return AtlasOf(name);
        else if (cut < 0 || (ownArchiveFirst && _BundleLoader.IsContainAssetWithBundle(name, name)))
            yield return name;
        else
            yield return name[..cut];
    }

    private StageObject? Load(string assetName, Type type, bool ownArchiveFirst)
    {
        string name = NormalizeName(assetName);
        if (TakeKnown(name, type, out StageObject? known))
            return known;
        foreach (string bundle in BundlesFor(name, type, ownArchiveFirst))
        {
            StageObject? asset = LoadFrom(_BundleLoader.LoadArchive(bundle, false), name, type);
            if (asset != null)
                return asset;
        }
        return HintIfMissing(null, assetName, type);
    }

    /// <summary>Returns the asset. The author also learns of one that lies where loading by name does not look.</summary>
    private StageObject? HintIfMissing(StageObject? asset, string name, Type type)
    {
        if (asset != null)
            return asset;
        string bare = NormalizeName(name);
        IEnumerable<string> searched = BundlesFor(bare, type, ownArchiveFirst: true);
        if (_BundleLoader.BundlesWith(bare).Except(searched).FirstOrDefault() is not { } group)
            return AssetTypes.HintIfMissing(null, name, type);
        DebugLog.Hint(
            $"The {type.Name} \"{name}\" was not found. The archive \"{group}\" has that name, but only its sprites can be loaded by name."
        );
        return null;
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
            callback(HintIfMissing(LoadSprite<Sprite>(name), assetName, type));
        else
            StartRoutine(LoadOverFrames(name, type, asset => callback(HintIfMissing(asset, assetName, type))));
    }

    private IEnumerator LoadOverFrames(string name, Type type, Action<StageObject?> callback)
    {
        StageObject? asset = null;
        foreach (string bundle in BundlesFor(name, type, ownArchiveFirst: false))
        {
            yield return LoadOverFrames(bundle, name, type, found => asset = found);
            if (asset != null)
                break;
        }
        callback(asset);
    }

    private IEnumerator LoadOverFrames(string bundle, string name, Type type, Action<StageObject?> callback)
    {
        VQ_BundleRef? record = null;
        yield return _BundleLoader.LoadArchiveAsync(bundle, opened => record = opened);
        if (record is null)
        {
            if (!TakeKnown(name, type, out StageObject? known))
                yield return null;
            callback(known);
            yield break;
        }
        BundleHold hold = new(record);
        var loading = FindEntry(name, type) is null ? record.Archive!.LoadAssetAsync(name, type) : null;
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
    /// Returns the last entry of that name and type. The entry of an asset that was destroyed is removed, so that the
    /// next load reads the asset again.
    /// </summary>
    private VQ_AssetsRef? FindEntry(string name, Type type)
    {
        while (_AssetsDic.GetValueOrDefault(name)?.FindLast(entry => type.IsInstanceOfType(entry.Asset)) is { } found)
        {
            if (found.Asset != null)
                return found;
            ReleaseEntry(found);
        }
        return null;
    }

    private bool TakeKnown(string name, Type type, out StageObject? asset)
    {
        asset = null;
        if (FindEntry(name, type) is not { } entry)
            return false;
        entry.Retain();
        _AssetsDic[name].Remove(entry);
        _AssetsDic[name].Add(entry);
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
        if (!_AssetsDic.TryGetValue(name, out List<VQ_AssetsRef>? sameName))
            _AssetsDic[name] = sameName = [];
        sameName.Add(entry);
        return isNew;
    }
}
