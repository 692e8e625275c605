using System.Collections;
using VQ.AB;

namespace VQ.Manager;

// The legacy loading path, which only scripts use, through OnInit and AsyncLoadAsset. It reads the stage's own
// manifest, counts no references, and keeps every archive open.
public partial class VQ_ResourceManager
{
    private sealed class AssetCache(string bundleName)
    {
        public byte lifeTime = DefAssetLifeTime;
        public readonly List<StageObject> assets = [];
        public readonly string bundleName = bundleName;
    }

    private sealed class BundleCache(AssetArchive bundle)
    {
        public byte lifeTime = DefBundleLifeTime;
        public readonly AssetArchive bundle = bundle;
    }

    private static readonly string[] m_PermanentBundleArray = ["shader.bundle", "permanent.bundle"];

    [PerHost]
    private static readonly Dictionary<string, Dictionary<string, AssetCache>> m_LoadedAssets = [];

    [PerHost]
    private static readonly Dictionary<string, BundleCache> m_LoadedBundles = [];

    /// <summary>A value is null while its archive is being opened, or if opening failed.</summary>
    [PerHost]
    private static readonly Dictionary<string, AssetArchive?> m_PermanentBundles = [];

    [PerHost]
    private static readonly Dictionary<string, List<StageObject>> m_PermanentCaches = [];

    [PerHost]
    private static bool m_NeedInitPaths = true;

    [PerHost]
    private static string dataRoot = "";

    [PerHost]
    private static string packagedRoot = "";

    [PerHost]
    private static ArchiveManifest? m_MainManifest;

    [PerHost]
    private static SpriteDataAssetObject? m_SpriteData;

    /// <summary>
    /// A coroutine. If archives are disabled there is nothing to load, and its first step calls back.
    /// </summary>
    public static IEnumerator LoadAllPermanentResourcesAsync(Action? callback)
    {
        if (EnableUseBundle)
            foreach (string name in m_PermanentBundleArray)
                if (IsListed(name) && m_PermanentBundles.TryAdd(name, null))
                    yield return LoadPermanent(name);
        callback?.Invoke();
    }

    /// <summary>Closes the permanent archives, leaving their loaded assets alive.</summary>
    public static void UnloadPermanentBundles()
    {
        foreach (AssetArchive? archive in m_PermanentBundles.Values)
            if (archive != null)
                archive.Unload(false);
        m_PermanentBundles.Clear();
    }

    public static void ReleasePermanentAssets() => m_PermanentCaches.Clear();

    private static void InitLegacy()
    {
        if (m_NeedInitPaths)
        {
            m_NeedInitPaths = false;
            (dataRoot, packagedRoot) = ($"{Util.DataPath}{MainArchive}/", $"{Util.AppContentPath()}{MainArchive}/");
            DebugLog.Info(dataRoot);
        }
        Clear();
        string path = getBundlePath(MainArchive);
        DebugLog.Info(path);
        AssetArchive? main = AssetArchive.LoadFromFile(path);
        if (main != null)
        {
            m_MainManifest = main.LoadAsset<ArchiveManifest>(ArchiveManifest.AssetName);
            main.Unload(false);
        }
        m_SpriteData = new AssetObjectLoader("SpriteData").GetData() as SpriteDataAssetObject;
    }

    private static string getBundlePath(string name) =>
        File.Exists(dataRoot + name) ? dataRoot + name : packagedRoot + name;

    private static bool IsListed(string bundle)
    {
        if (m_MainManifest == null)
            DebugLog.Error("m_MainManifest is not loaded !!!");
        else if (m_MainManifest.GetHash(bundle).Length == 0)
            DebugLog.Error("Archive name " + bundle + " is invalid !!!");
        else
            return true;
        return false;
    }

    private static IEnumerator LoadPermanent(string name)
    {
        var opening = AssetArchive.LoadFromFileAsync(getBundlePath(name));
        yield return opening;
        AssetArchive? archive = opening.Result;
        if (archive == null)
            yield break;
        if (m_PermanentBundles.GetValueOrDefault(name) != null) // a load that could not wait has opened it meanwhile
        {
            archive.Unload(false);
            yield break;
        }
        m_PermanentBundles[name] = archive;
        var loading = archive.LoadAllAssetsAsync();
        yield return loading;
        if (!loading.Failed)
            KeepPermanent(loading.Result);
    }

    private static void KeepPermanent(StageObject[] assets)
    {
        foreach (StageObject asset in assets.Where(asset => asset.Name.Length > 0))
        {
            string name = asset.Name.ToLowerInvariant();
            if (!m_PermanentCaches.TryGetValue(name, out var same))
                m_PermanentCaches[name] = same = [];
            if (!same.Contains(asset))
                same.Add(asset);
        }
    }

    /// <summary>Loads an asset from the archive of its own name, or a sprite from its atlas.</summary>
    private static StageObject? LoadAssetFromBundle(string name, Type type)
    {
        name = name.ToLowerInvariant();
        string bundle = type == typeof(Sprite) && m_SpriteData != null ? m_SpriteData.AtlasOf(name) : name;
        bundle = VQ_BundleLoader.WithSuffix(bundle, BundleSuffix);
        StageObject? asset = GetLoadedObject(bundle, name, type);
        if (asset != null || !IsListed(bundle))
            return asset;

        LoadBundleDepends(bundle);
        AssetArchive? archive = Open(bundle);
        if (archive == null || archive.IsSceneArchive)
            return null;
        if (m_PermanentBundleArray.Contains(bundle))
        {
            KeepPermanent(archive.LoadAllAssets());
            return m_PermanentCaches.GetValueOrDefault(name)?.FindLast(one => IsExactly(one, type));
        }
        asset = archive.LoadAsset(name, type);
        if (asset != null)
            Remember(bundle, name, asset);
        return asset;
    }

    private static StageObject? GetLoadedObject(string bundle, string name, Type type)
    {
        StageObject? asset = m_PermanentCaches.GetValueOrDefault(name)?.Find(one => IsExactly(one, type));
        if (asset != null || m_LoadedAssets.GetValueOrDefault(bundle)?.GetValueOrDefault(name) is not { } cache)
            return asset;
        asset = cache.assets.Find(one => IsExactly(one, type));
        if (asset != null)
            cache.lifeTime = DefAssetLifeTime;
        return asset;
    }

    private static bool IsExactly(StageObject asset, Type type) => asset != null && asset.GetType() == type;

    private static void LoadBundleDepends(string bundle)
    {
        foreach (string needed in m_MainManifest!.GetAllDependencies(bundle))
            Open(needed);
    }

    /// <summary>Returns the archive, opening it if necessary.</summary>
    private static AssetArchive? Open(string bundle)
    {
        AssetArchive? archive = m_PermanentBundles.GetValueOrDefault(bundle);
        if (archive != null)
            return archive;
        if (m_LoadedBundles.TryGetValue(bundle, out BundleCache? cache) && cache.bundle != null)
        {
            cache.lifeTime = DefBundleLifeTime;
            return cache.bundle;
        }
        archive = AssetArchive.LoadFromFile(getBundlePath(bundle));
        if (archive == null)
            return null;
        if (m_PermanentBundleArray.Contains(bundle))
        {
            m_PermanentBundles[bundle] = archive;
            KeepPermanent(archive.LoadAllAssets());
        }
        else
            m_LoadedBundles[bundle] = new(archive);
        return archive;
    }

    private static void Remember(string bundle, string name, StageObject asset)
    {
        if (!m_LoadedAssets.TryGetValue(bundle, out var assets))
            m_LoadedAssets[bundle] = assets = [];
        if (!assets.TryGetValue(name, out AssetCache? cache))
            assets[name] = cache = new(bundle);
        if (!cache.assets.Contains(asset))
            cache.assets.Add(asset);
    }
}
