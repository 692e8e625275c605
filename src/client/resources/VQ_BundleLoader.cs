using System.Collections;
using System.Diagnostics;
using System.Text;

namespace VQ.AB;

/// <summary>Opens asset archives with all they depend on, counts who uses them, and closes what nobody does. An archive takes one
/// reference on each of its dependencies while it is used itself, and gives it back when it no longer is.</summary>
public class VQ_BundleLoader
{
    public const string BundleDir = "AssetArchives";
    public const string ManifestBundle = "VQ_Manifest";
    public const string C_BundleSuffix = ".bundle";
    public const string C_SenceSuffix = ".stage.bundle";

    private readonly VQ_ObjectPool<VQ_BundleRef> _BundleRefPool = new();
    private readonly Dictionary<string, VQ_BundleRef> _CacheBundleRefDic = [];
    private readonly HashSet<string> _AllowRemoveKeys = [];
    private VQ_Manifest_AB? _Manifest;

    /// <summary>Bytes of all archives that are open, as the manifest tells them.</summary>
    public long Size { get; set; }

    public string PersistentDataPath => field ??= $"{Util.DataPath}{BundleDir}/";
    public string PackagedPath => field ??= $"{Util.AppContentPath()}{BundleDir}/";
    public string ManifestBundleName => ManifestBundle + C_BundleSuffix;

    /// <summary>Told before an archive goes together with the assets loaded from it.</summary>
    internal Action<VQ_BundleRef>? Closing;

    public void Init()
    {
        if (_Manifest == null)
        {
            AssetArchive? archive = AssetArchive.LoadFromFile(CheckRootPath(ManifestBundle.ToLowerInvariant() + C_BundleSuffix));
            _Manifest = archive == null ? null : archive.LoadAsset<VQ_Manifest_AB>(ManifestBundle);
            if (archive != null) archive.Unload(false);
            if (_Manifest == null)
            {
                DebugLog.Error("资源初始化失败");
                return;
            }
            _Manifest.Init();
        }
        DebugLog.Info("初始化 VQManifest 完成  ");
    }

    public string CheckSuffix(string name) => name.EndsWith(C_BundleSuffix) ? name : name + C_BundleSuffix;
    public string CheckSceneSuffix(string name) => name.EndsWith(C_SenceSuffix) ? name : name + C_SenceSuffix;
    private string FileName(string name, bool isScene) => isScene ? CheckSceneSuffix(name) : CheckSuffix(name);

    /// <summary>A file at the data folder's root, or its packaged copy.</summary>
    public string CheckRootPath(string name) => File.Exists(Util.DataPath + name) ? Util.DataPath + name : VQ_Base.GetStreamingAssetsFilePath(name, "");

    public string GetBundlePath(string name, bool isScene)
    {
        string file = FileName(name, isScene), path = PersistentDataPath + file;
        if (!File.Exists(path)) path = PackagedPath + file;
        DebugLog.Error("GetBundlePath====> " + path);
        return path;
    }

    public bool IsBundleExist(string name, bool isScene) =>
        File.Exists(PersistentDataPath + FileName(name, isScene)) || File.Exists(PackagedPath + FileName(name, isScene));

    public VQ_BundleRef? TryGetBundleRef(string name) => name.Length == 0 ? null : _CacheBundleRefDic.GetValueOrDefault(name);
    public string[]? GetDependencies(string name) => _Manifest == null ? null : _Manifest.GetDependencies(name);
    public bool IsContainAssetWithBundle(string bundle, string asset) =>
        _Manifest != null && _CacheBundleRefDic.ContainsKey(bundle) && _Manifest.IsContainAsset(bundle, asset);

    /// <summary>The archive's record with one more reference, or none when it cannot be opened.</summary>
    public VQ_BundleRef? LoadArchive(string name, bool isScene)
    {
        name = name.ToLowerInvariant();
        if (name.Length == 0) return null;
        bool isNew = !_CacheBundleRefDic.TryGetValue(name, out VQ_BundleRef? record);
        record ??= Register(name, isScene);
        if (!OpenNow(record))
        {
            if (isNew) Forget(record);
            return null;
        }
        _AllowRemoveKeys.Remove(name);
        record.Retain();
        HoldDependencies(record);
        return record;
    }

    private VQ_BundleRef Register(string name, bool isScene)
    {
        VQ_BundleRef record = _BundleRefPool.New();
        (record.FileName, record.IsScene) = (name, isScene);
        (record.ArchiveType, record.Size) = _Manifest == null ? (BundleTypeE.None, 0) : (_Manifest.GetBundleType(name), _Manifest.GetBundleSize(name));
        Size += record.Size;
        _CacheBundleRefDic.Add(name, record);
        return record;
    }

    /// <summary>Finishes an open that is under way, or opens the file inside this call.</summary>
    private bool OpenNow(VQ_BundleRef record)
    {
        if (record.Archive == null)
            record.Archive = record.archiveCreateRequest is { } pending ? pending.Result : AssetArchive.LoadFromFile(GetBundlePath(record.FileName, record.IsScene));
        return record.Archive != null;
    }

    /// <summary>Takes the references that are still missing. The record itself is open already, so a cycle ends.</summary>
    private void HoldDependencies(VQ_BundleRef record)
    {
        string[] names = GetDependencies(record.FileName) ?? [];
        // What another load is still opening must be there when this call returns.
        foreach (string name in names.AsSpan(0, record.NextDependency))
            if (TryGetBundleRef(name) is { } opening && opening.Archive == null && OpenNow(opening)) HoldDependencies(opening);
        while (record.NextDependency < names.Length)
            if (LoadArchive(names[record.NextDependency++], false) is { } held) record.Dependencies.Add(new(held));
    }

    private void DropDependencies(VQ_BundleRef record)
    {
        BundleHold[] held = [.. record.Dependencies];
        record.Dependencies.Clear();
        record.NextDependency = 0;
        foreach (BundleHold hold in held) GiveBack(hold);
    }

    /// <summary>Does nothing when the archive was closed by force since.</summary>
    internal void GiveBack(BundleHold hold) { if (hold.IsLive) UnloadArchive(hold.Bundle); }

    public void LoadDependencies(string name) { foreach (string dependency in GetDependencies(name) ?? []) LoadArchive(dependency, false); }

    /// <summary>Opens over several frames. The callback gets the record with its new reference, or nothing.</summary>
    public IEnumerator LoadArchiveAsync(string name, Action<VQ_BundleRef?>? callback) =>
        callback is null ? Enumerable.Empty<object>().GetEnumerator() : LoadArchiveAsync(name.ToLowerInvariant(), false, false, callback);

    /// <param name="isSyncLoaddepend">Opens what the archive depends on without waiting.</param>
    public IEnumerator LoadArchiveAsync(string name, bool isScene, bool isSyncLoaddepend, Action<VQ_BundleRef?>? done = null)
    {
        if (name.Length == 0)
        {
            DebugLog.Error("加载了一个空的 bundle,请检查");
            done?.Invoke(null);
            yield break;
        }
        _AllowRemoveKeys.Remove(name);
        VQ_BundleRef record = _CacheBundleRefDic.GetValueOrDefault(name) ?? Register(name, isScene);
        BundleHold own = new(record);
        record.Retain();

        while (own.IsLive && record.TakesDependencies) yield return null;
        record.TakesDependencies = own.IsLive;
        string[] names = GetDependencies(name) ?? [];
        while (own.IsLive && record.NextDependency < names.Length)
        {
            string dependency = names[record.NextDependency++];
            VQ_BundleRef? held = null;
            if (isSyncLoaddepend) held = LoadArchive(dependency, false);
            else yield return LoadArchiveAsync(dependency, false, false, result => held = result);
            if (held is null) continue;
            if (own.IsLive) record.Dependencies.Add(new(held));
            else UnloadArchive(held);
        }
        if (own.IsLive) record.TakesDependencies = false;

        while (own.IsLive && record.Archive == null)
        {
            record.archiveCreateRequest ??= AssetArchive.LoadFromFileAsync(GetBundlePath(name, isScene));
            if (!record.archiveCreateRequest.IsDone) yield return null;
            else if (!OpenNow(record)) Forget(record);
        }
        done?.Invoke(own.IsLive ? record : null);
    }

    public IEnumerator LoadSceneBundle(string name, Action? callback) => LoadSceneBundleAsync(name, callback);

    public IEnumerator LoadSceneBundleAsync(string name, Action? callback)
    {
        yield return LoadArchiveAsync(name, true, true);
        callback?.Invoke();
    }

    public IEnumerator UnLoadSceneBundleAsync(string name, Action? callback) { yield break; }
    public void UnloadSceneBundle(string name) => UnloadArchive(name);

    public void UnloadArchive(VQ_BundleRef record) => UnloadArchive(record.FileName);

    /// <summary>Gives one reference back. Nothing closes here: the next fixed steps do that.</summary>
    public void UnloadArchive(string name)
    {
        if (string.IsNullOrEmpty(name))
        {
            DebugLog.Error("卸载AB参数异常");
            return;
        }
        if (!_CacheBundleRefDic.TryGetValue(name, out VQ_BundleRef? record)) return;
        record.Release();
        if (!record.IsUnused() || record.flag != BundleRefFlagE.Load) return;
        record.flag = BundleRefFlagE.Release;
        DropDependencies(record);
    }

    /// <summary>Closes unused archives for as long as one frame lasts; the rest waits for the next fixed step.</summary>
    public void CheckBundle()
    {
        foreach (var (name, record) in _CacheBundleRefDic)
            if (record.IsUnused() && record.flag != BundleRefFlagE.Wait) _AllowRemoveKeys.Add(name);
        if (_AllowRemoveKeys.Count == 0) return;
        float budget = 1f / Application.TargetFrameRate;
        long start = Stopwatch.GetTimestamp();
        double spent = 0;
        foreach (string name in _AllowRemoveKeys)
        {
            if (spent > budget) SetRemoveBundleTimeOut(name);
            else RemoveBundle(name);
            spent = Stopwatch.GetElapsedTime(start).TotalSeconds;
        }
        _AllowRemoveKeys.RemoveWhere(name => !_CacheBundleRefDic.ContainsKey(name));
    }

    public void SetRemoveBundleTimeOut(string name) { if (TryGetBundleRef(name) is { } record && record.IsUnused()) record.flag = BundleRefFlagE.Wait; }

    /// <summary>Closes an unused archive; what was loaded from it lives on.</summary>
    public void RemoveBundle(string name)
    {
        if (TryGetBundleRef(name) is not { } record || !record.IsUnused()) return;
        if (record.Archive != null) record.Archive.Unload(false);
        Forget(record);
    }

    /// <summary>Closes an archive whoever uses it, with all that was loaded from it. Permanent ones stay.</summary>
    public void FoceRemoveBundle(string name)
    {
        if (TryGetBundleRef(name) is not { } record || record.ArchiveType.HasFlag(BundleTypeE.Permanent)) return;
        Closing?.Invoke(record);
        if (record.Archive == null && record.archiveCreateRequest is { } pending) record.Archive = pending.Result;
        if (record.Archive != null) record.Archive.Unload(true);
        Forget(record);
    }

    private void Forget(VQ_BundleRef record)
    {
        Size -= record.Size;
        _CacheBundleRefDic.Remove(record.FileName);
        DropDependencies(record);
        _BundleRefPool.Recycle(record);
    }

    public void RemoveAllBundle()
    {
        foreach (string name in _CacheBundleRefDic.Keys.ToArray())
            if (_Manifest == null || !_Manifest.IsSkipRemoveBundle(name)) FoceRemoveBundle(name);
        // Whoever was opening what stays may be gone, so it is finished here.
        foreach (VQ_BundleRef kept in _CacheBundleRefDic.Values.ToArray())
        {
            kept.TakesDependencies = false;
            if (OpenNow(kept)) HoldDependencies(kept); else Forget(kept);
        }
        _AllowRemoveKeys.Clear();
    }

    public void RemoveLoading()
    {
        if (_Manifest == null) return;
        foreach (string name in _CacheBundleRefDic.Keys.Where(_Manifest.IsContainsChangeSceneSkipBundlesItem).ToArray()) FoceRemoveBundle(name);
    }

    public override string ToString()
    {
        StringBuilder text = new($"[ VQ_BundleLoader ]: BundleRef Count: {_CacheBundleRefDic.Count} Size: {Size >> 20}\n");
        foreach (VQ_BundleRef record in _CacheBundleRefDic.Values) text.Append($"{record.refCount} | {record.FileName}\n");
        return text.ToString();
    }
}
