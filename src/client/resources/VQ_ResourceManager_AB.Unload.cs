using System.Text;
using VQ.Manager;

namespace VQ.AB;

// Releases assets and does the periodic clean-up.
public partial class VQ_ResourceManager_AB
{
    private const float C_GC_TIME = 35f;
    private float _GcTime;

    /// <summary>Releases an asset. Its archive is released even if the asset has been destroyed.</summary>
    public void UnloadAsset(StageObject? asset)
    {
        if (!ReferenceEquals(asset, null))
            UnloadAsset(asset.InstanceId);
    }

    /// <summary>Releases the asset of that name, or the one that was loaded last if several have the name.</summary>
    public void UnloadAsset(string? assetName)
    {
        if (FindEntry(NormalizeName(assetName), typeof(StageObject)) is { } entry)
            UnloadAsset(entry.Asset!.InstanceId);
    }

    public void UnloadAsset(int assetInstanceID)
    {
        if (!_AssetsDicClone.TryGetValue(assetInstanceID, out VQ_AssetsRef? entry))
            return;
        entry.Release();
        if (entry.IsUnused())
            ReleaseEntry(entry);
    }

    private void ReleaseEntry(VQ_AssetsRef entry)
    {
        BundleHold? bundle = entry.Bundle;
        RemoveAsset(entry.Asset!.InstanceId);
        if (bundle is { } held)
            _BundleLoader.ReleaseHold(held);
    }

    /// <summary>Removes the entry without destroying the asset.</summary>
    public void RemoveAsset(int assetID)
    {
        if (!_AssetsDicClone.Remove(assetID, out VQ_AssetsRef? entry))
            return;
        RemoveName(entry.Name, entry);
        entry.OtherNames?.ForEach(name => RemoveName(name, entry));
        _AssetsRefPool.Recycle(entry);
    }

    private void RemoveName(string name, VQ_AssetsRef entry)
    {
        List<VQ_AssetsRef> sameName = _AssetsDic[name];
        sameName.Remove(entry);
        if (sameName.Count == 0)
            _AssetsDic.Remove(name);
    }

    public void RemoveAsset(string assetName)
    {
        if (FindEntry(assetName, typeof(StageObject)) is { } entry)
            RemoveAsset(entry.Asset!.InstanceId);
    }

    public void RemoveAllAsset()
    {
        foreach (int id in _AssetsDicClone.Keys.ToArray())
            RemoveAsset(id);
        _BundleLoader.RemoveAllBundle();
    }

    /// <summary>Clears all entries. Pending loads end without calling back.</summary>
    public static void Clear()
    {
        VQ_ResourceManager_AB self = GetInstance();
        self.StopAllRoutines();
        VQ_CacheManager.GetInstance().Clear();
        VQ_SceneObject_AB.GC();
        self.RemoveAllAsset();
        Util.ClearMemory();
    }

    public void RemoveLoadingBundles()
    {
        _BundleLoader.RemoveLoading();
        // Remove the entries of assets that were destroyed with their archive.
        foreach (var (id, entry) in _AssetsDicClone.ToArray())
            if (entry.Bundle is { IsLive: false } || (entry.Bundle is null && entry.Asset == null))
                RemoveAsset(id);
    }

    protected override void EachFixedStep() => _BundleLoader.CheckBundle();

    /// <summary>Deletes the downloaded data; the next start fetches it again.</summary>
    public static void FixRes()
    {
        if (!Directory.Exists(Util.DataPath))
            return;
        VQ_DownloadManager.GetInstance().SetIsFixRes(true);
        VQ_DownloadManager.GetInstance().SetIsNewPackage(true);
        ZRBaseSDKManager.GetInstance().LogCustomEventDot("Game_ResourceManager_FixRes", "");
        DeleteDataFolder();
    }

    /// <summary>
    /// Other threads may still write to the folder, so it is tried a few times. What cannot be deleted is logged, and
    /// the next start checks it.
    /// </summary>
    internal static void DeleteDataFolder()
    {
        if (!Directory.Exists(Util.DataPath))
            return;
        VQ_DownloadManager.GetInstance().Abandon();
        for (int left = 5; left > 0 && Directory.Exists(Util.DataPath); left--)
            try
            {
                Directory.Delete(Util.DataPath, true);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                if (left == 1)
                    DebugLog.Exception(error);
                else
                    Thread.Sleep(20);
            }
        VQEngine.Logger.VQ_LogFile.GetInstance().Reopen();
    }

    public void UnloadUnusedAssets() => PackagedResources.UnloadUnusedAssets();

    public void ManualGC()
    {
        VQ_SceneObject_AB.GC();
        Util.ClearMemory();
    }

    public void AutoGC()
    {
        _GcTime += Time.Delta;
        if (_GcTime <= C_GC_TIME)
            return;
        _GcTime = 0f;
        UnloadUnusedAssets();
    }

    public static bool IsLoadActionFinish() => VQ_ResourceManager.IsLoadActionFinish();

    public void Dump() { }

    public void Log(string log) => DebugLog.Error("[ Res ]: " + log);

    public override string ToString()
    {
        DebugLog.Info(VQ_SceneObject_AB.Dump());
        DebugLog.Info(_BundleLoader.ToString());
        StringBuilder text = new(
            $"[ VQ_ResourceManager ]: AssetsRef Count {_AssetsDic.Values.Sum(sameName => sameName.Count)}\n"
        );
        foreach (var (name, sameName) in _AssetsDic)
        foreach (VQ_AssetsRef entry in sameName)
            text.Append($"{entry.refCount} | {name}\n");
        return text.ToString();
    }
}
