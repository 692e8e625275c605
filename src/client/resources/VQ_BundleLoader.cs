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
        File.Exists(PersistentDataPath + FileName(name, isScene)) || File.Exists(FileAddress.Resolve(PackagedPath + FileName(name, isScene)));

    public VQ_BundleRef? TryGetBundleRef(string name) => name.Length == 0 ? null : _CacheBundleRefDic.GetValueOrDefault(name);
    public string[]? GetDependencies(string name) => _Manifest == null ? null : _Manifest.GetDependencies(name);
    public bool IsContainAssetWithBundle(string bundle, string asset) =>
        _Manifest != null && _CacheBundleRefDic.ContainsKey(bundle) && _Manifest.IsContainAsset(bundle, asset);

    /// <summary>The archive's record with one more reference, or none when it cannot be opened.</summary>
    public VQ_BundleRef? LoadArchive(string name, bool isScene)
    {
        name = name.ToLowerInvariant();
        if (name.Length == 0 || Take(name, isScene, now: true) is not { } record) return null;
        HoldDependencies(record, now: true);
        // What other loads are still opening must be there when this call returns.
        foreach (BundleHold part in Closure(record)) if (part.IsLive) IsOpen(part.Bundle);
        return record;
    }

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
        VQ_BundleRef record = Take(name, isScene, now: false)!;
        BundleHold own = new(record);
        HoldDependencies(record, isSyncLoaddepend);
        foreach (BundleHold part in Closure(record))
        {
            while (part.IsLive && part.Bundle.archiveCreateRequest is { IsDone: false }) yield return null;
            if (part.IsLive) IsOpen(part.Bundle);
        }
        done?.Invoke(own.IsLive ? record : null);
    }

    /// <summary>Adds a reference; a new record begins to open its file, or has opened it when this returns.</summary>
    private VQ_BundleRef? Take(string name, bool isScene, bool now)
    {
        VQ_BundleRef record = _CacheBundleRefDic.GetValueOrDefault(name) ?? Register(name, isScene, now);
        if (now && !IsOpen(record)) return null;
        _AllowRemoveKeys.Remove(name);
        record.Retain();
        return record;
    }

    private VQ_BundleRef Register(string name, bool isScene, bool now)
    {
        VQ_BundleRef record = _BundleRefPool.New();
        record.FileName = name;
        (record.ArchiveType, record.Size) = _Manifest == null ? (BundleTypeE.None, 0) : (_Manifest.GetBundleType(name), _Manifest.GetBundleSize(name));
        Size += record.Size;
        _CacheBundleRefDic.Add(name, record);
        string path = GetBundlePath(name, isScene);
        if (now) record.Archive = AssetArchive.LoadFromFile(path);
        else record.archiveCreateRequest = AssetArchive.LoadFromFileAsync(path);
        return record;
    }

    /// <summary>Finishes an open that is under way. One that failed takes the record with it, so that the next load tries the file again.</summary>
    private bool IsOpen(VQ_BundleRef record)
    {
        if (record.Archive == null) record.Archive = record.archiveCreateRequest?.Result;
        if (record.Archive != null) return true;
        Forget(record);
        return false;
    }

    /// <summary>Takes the references that are missing. Each is noted before the next archive's turn, so a cycle ends.</summary>
    private void HoldDependencies(VQ_BundleRef record, bool now)
    {
        record.Dependencies.RemoveAll(held => !held.IsLive);
        foreach (string name in GetDependencies(record.FileName) ?? [])
            if (!record.Dependencies.Exists(held => held.Bundle.FileName == name) && Take(name, false, now) is { } needed)
            {
                record.Dependencies.Add(new(needed));
                HoldDependencies(needed, now);
            }
    }

    private void DropDependencies(VQ_BundleRef record)
    {
        BundleHold[] held = [.. record.Dependencies];
        record.Dependencies.Clear();
        foreach (BundleHold hold in held) GiveBack(hold);
    }

    /// <summary>The archive and everything that it needs.</summary>
    private static List<BundleHold> Closure(VQ_BundleRef record)
    {
        List<BundleHold> all = [new(record)];
        for (int i = 0; i < all.Count; i++)
            foreach (BundleHold needed in all[i].Bundle.Dependencies)
                if (needed.IsLive && !all.Contains(needed)) all.Add(needed);
        return all;
    }

    /// <summary>Does nothing when the archive was closed by force since.</summary>
    internal void GiveBack(BundleHold hold) { if (hold.IsLive) UnloadArchive(hold.Bundle); }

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
        if (TryGetBundleRef(name) is { archiveCreateRequest: not { IsDone: false } } record && record.IsUnused()) Close(record);
    }

    /// <summary>Closes an archive whoever uses it, with all that was loaded from it. Permanent ones stay.</summary>
    public void FoceRemoveBundle(string name)
    {
        if (TryGetBundleRef(name) is { } record && !record.ArchiveType.HasFlag(BundleTypeE.Permanent)) Close(record);
    }

    /// <summary>Tables outlive their archive, so nothing is destroyed when nobody uses it any more.</summary>
    private void Close(VQ_BundleRef record)
    {
        AssetArchive? archive = record.Archive;
        if (archive == null) archive = record.archiveCreateRequest?.Result;
        if (archive != null) archive.Unload(!record.IsUnused());
        Forget(record);
    }

    private void Forget(VQ_BundleRef record)
    {
        Size -= record.Size;
        _CacheBundleRefDic.Remove(record.FileName);
        DropDependencies(record);
        _BundleRefPool.Recycle(record);
    }

    /// <summary>Closes all but what the manifest keeps, and what that needs. Nobody else uses an archive afterwards.</summary>
    public void RemoveAllBundle()
    {
        VQ_BundleRef[] all = [.. _CacheBundleRefDic.Values], kept = Array.FindAll(all, record =>
            record.ArchiveType.HasFlag(BundleTypeE.Permanent) || (_Manifest != null && _Manifest.IsSkipRemoveBundle(record.FileName)));
        HashSet<VQ_BundleRef> staying = [.. kept.SelectMany(Closure).Select(hold => hold.Bundle)];
        foreach (VQ_BundleRef record in all) if (!staying.Contains(record)) FoceRemoveBundle(record.FileName);
        foreach (VQ_BundleRef needed in staying.Except(kept)) needed.refCount = staying.Sum(user => user.Dependencies.Count(hold => hold.Bundle == needed));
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
