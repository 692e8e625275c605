using System.Collections;
using System.Text;
using VQEngine.Logger;

namespace VQ.AB;

/// <summary>
/// Opens asset archives with their dependencies, counts references to them, and closes unused ones. While an archive is
/// in use, it holds one reference to each of its dependencies. This file has the code that opens archives.
/// </summary>
public partial class VQ_BundleLoader
{
    public const string BundleDir = "AssetArchives";
    public const string ManifestBundle = "VQ_Manifest";
    public const string C_BundleSuffix = ".bundle";
    public const string C_SenceSuffix = ".stage.bundle";

    private readonly VQ_ObjectPool<VQ_BundleRef> _BundleRefPool = new();
    private readonly Dictionary<string, VQ_BundleRef> _CacheBundleRefDic = [];
    private VQ_Manifest_AB? _Manifest;

    /// <summary>The total size in bytes of all open archives, according to the manifest.</summary>
    public long Size { get; set; }

    public string PersistentDataPath => field ??= $"{Util.DataPath}{BundleDir}/";
    public string PackagedPath => field ??= $"{Util.AppContentPath()}{BundleDir}/";
    public string ManifestBundleName => ManifestBundle + C_BundleSuffix;

    /// <summary>Without a manifest archives still open, but none has a type, a size or dependencies.</summary>
    public void Init()
    {
        if (_Manifest == null)
            _Manifest = ReadManifest();
        if (_Manifest == null)
        {
            DebugLog.Error("资源初始化失败");
            DebugLog.Hint(
                "EnableUseBundle is on, but the game has no asset archives. Add \"archives\": {} to pack.json."
            );
        }
        else
            DebugLog.Info("初始化 VQManifest 完成  ");
    }

    public string CheckSuffix(string name) => WithSuffix(name, C_BundleSuffix);

    public string CheckSceneSuffix(string name) => WithSuffix(name, C_SenceSuffix);

    /// <summary>Returns the path of an archive in the data folder's root, or else of its packaged copy.</summary>
    public string CheckRootPath(string name)
    {
        string file = CheckSuffix(name);
        return File.Exists(Util.DataPath + file) ? Util.DataPath + file : VQ_Base.GetStreamingAssetsFilePath(file, "");
    }

    public string GetBundlePath(string name, bool isScene)
    {
        string file = FileName(name, isScene);
        string path = PersistentDataPath + file;
        if (!File.Exists(path))
            path = PackagedPath + file;
        DebugLog.Routine(RoutineErrors.BundlePath + path);
        return path;
    }

    public bool IsBundleExist(string name, bool isScene)
    {
        string file = FileName(name, isScene);
        return File.Exists(PersistentDataPath + file) || File.Exists(FileAddress.Resolve(PackagedPath + file));
    }

    public VQ_BundleRef? TryGetBundleRef(string name) => _CacheBundleRefDic.GetValueOrDefault(name);

    public string[]? GetDependencies(string name) => _Manifest == null ? null : _Manifest.GetDependencies(name);

    /// <summary>Looks only at archives that are open or being opened.</summary>
    public bool IsContainAssetWithBundle(string bundle, string asset) =>
        _Manifest != null && _CacheBundleRefDic.ContainsKey(bundle) && _Manifest.IsContainAsset(bundle, asset);

    /// <summary>Returns all archives that list the asset, whether open or not.</summary>
    public IEnumerable<string> BundlesWith(string asset) => _Manifest == null ? [] : _Manifest.BundlesWith(asset);

    /// <summary>
    /// Adds a reference to the archive and returns its record, or returns null if it cannot be opened.
    /// </summary>
    public VQ_BundleRef? LoadArchive(string? name, bool isScene)
    {
        if (string.IsNullOrEmpty(name) || TakeNow(name.ToLowerInvariant(), isScene) is not { } record)
            return null;
        HoldDependencies(record, now: true);
        // Dependencies that asynchronous loads are still opening must be open when this call returns.
        foreach (BundleHold part in record.WithDependencies())
            if (part.IsLive)
                FinishOpening(part.Bundle);
        return record;
    }

    /// <summary>Adds a reference to each of the archive's dependencies. The caller must release them.</summary>
    public void LoadDependencies(string name)
    {
        foreach (string needed in GetDependencies(name) ?? [])
            LoadArchive(needed, false);
    }

    /// <summary>
    /// Opens an archive over several frames. The callback receives the record with a new reference, or null.
    /// </summary>
    public IEnumerator LoadArchiveAsync(string name, Action<VQ_BundleRef?>? callback)
    {
        if (callback is not null)
            yield return LoadArchiveAsync(name.ToLowerInvariant(), false, false, callback);
    }

    /// <param name="isSyncLoaddepend">If true, the dependencies are opened synchronously.</param>
    public IEnumerator LoadArchiveAsync(
        string name,
        bool isScene,
        bool isSyncLoaddepend,
        Action<VQ_BundleRef?>? done = null
    )
    {
        if (name.Length == 0)
        {
            DebugLog.Error("加载了一个空的 bundle,请检查");
            done?.Invoke(null);
            yield break;
        }
        BundleHold own = new(TakeLater(name, isScene));
        HoldDependencies(own.Bundle, isSyncLoaddepend);
        foreach (BundleHold part in own.Bundle.WithDependencies())
        {
            while (part.IsLive && part.Bundle.IsOpening)
                yield return null;
            if (part.IsLive)
                FinishOpening(part.Bundle);
        }
        done?.Invoke(own.IsLive ? own.Bundle : null);
    }

    public IEnumerator LoadSceneBundle(string name, Action? callback) => LoadSceneBundleAsync(name, callback);

    public IEnumerator LoadSceneBundleAsync(string name, Action? callback) =>
        LoadArchiveAsync(name, true, true, _ => callback?.Invoke());

    public void Log(string text) => DebugLog.Error("[ Bundle ]: " + text);

    public override string ToString()
    {
        StringBuilder text = new(
            $"[ VQ_BundleLoader ]: BundleRef Count: {_CacheBundleRefDic.Count} Size: {Size >> 20}\n"
        );
        foreach (VQ_BundleRef record in _CacheBundleRefDic.Values)
            text.Append($"{record.refCount} | {record.FileName}\n");
        return text.ToString();
    }

    internal static string WithSuffix(string name, string suffix) =>
        name.EndsWith(suffix, StringComparison.Ordinal) ? name : name + suffix;

    private string FileName(string name, bool isScene) => isScene ? CheckSceneSuffix(name) : CheckSuffix(name);

    private VQ_Manifest_AB? ReadManifest()
    {
        AssetArchive? archive = AssetArchive.LoadFromFile(CheckRootPath(ManifestBundle.ToLowerInvariant()));
        if (archive == null)
            return null;
        VQ_Manifest_AB? manifest = archive.LoadAsset<VQ_Manifest_AB>(ManifestBundle);
        archive.Unload(false);
        if (manifest != null)
            manifest.Init();
        return manifest;
    }

    /// <summary>Opens the archive synchronously and adds a reference. Returns null if it cannot be opened.</summary>
    private VQ_BundleRef? TakeNow(string name, bool isScene)
    {
        if (TryGetBundleRef(name) is { } known && FinishOpening(known))
            return Retain(known);
        AssetArchive? archive = AssetArchive.LoadFromFile(GetBundlePath(name, isScene));
        if (archive == null)
            return null;
        VQ_BundleRef record = Register(name);
        record.Archive = archive;
        return Retain(record);
    }

    /// <summary>Adds a reference to the archive, and starts opening it if necessary.</summary>
    private VQ_BundleRef TakeLater(string name, bool isScene)
    {
        if (TryGetBundleRef(name) is { } known)
            return Retain(known);
        VQ_BundleRef record = Register(name);
        record.archiveCreateRequest = AssetArchive.LoadFromFileAsync(GetBundlePath(name, isScene));
        return Retain(record);
    }

    private VQ_BundleRef Retain(VQ_BundleRef record)
    {
        _AllowRemoveKeys.Remove(record.FileName);
        record.Retain();
        return record;
    }

    private VQ_BundleRef Register(string name)
    {
        VQ_BundleRef record = _BundleRefPool.New();
        record.FileName = name;
        (record.ArchiveType, record.Size) =
            _Manifest == null ? (BundleTypeE.None, 0) : (_Manifest.GetBundleType(name), _Manifest.GetBundleSize(name));
        Size += record.Size;
        _CacheBundleRefDic.Add(name, record);
        return record;
    }

    /// <summary>
    /// Returns false if opening failed. The record is then removed, so that the next load tries the file again.
    /// </summary>
    private bool FinishOpening(VQ_BundleRef record)
    {
        if (record.Opened() != null)
            return true;
        Forget(record);
        return false;
    }

    /// <summary>
    /// Takes the missing references to dependencies. Each is recorded before recursing, so that a cycle terminates.
    /// </summary>
    private void HoldDependencies(VQ_BundleRef record, bool now)
    {
        record.Dependencies.RemoveAll(held => !held.IsLive);
        foreach (string name in GetDependencies(record.FileName) ?? [])
        {
            if (
                record.Holds(TryGetBundleRef(name))
                || (now ? TakeNow(name, false) : TakeLater(name, false)) is not { } needed
            )
                continue;
            record.Dependencies.Add(new(needed));
            HoldDependencies(needed, now);
        }
    }
}
