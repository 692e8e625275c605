using System.Diagnostics;

namespace VQ.AB;

// Giving references back, and closing: in good time what nobody uses, or by force.
public partial class VQ_BundleLoader
{
    private readonly HashSet<string> _AllowRemoveKeys = [];

    public void UnloadSceneBundle(string name) => UnloadArchive(name);

    public void UnloadArchive(VQ_BundleRef record) => UnloadArchive(record.FileName);

    /// <summary>Gives one reference back. Nothing closes here: the next fixed steps do that.</summary>
    public void UnloadArchive(string? name)
    {
        if (string.IsNullOrEmpty(name))
        {
            DebugLog.Error("卸载AB参数异常");
            return;
        }
        if (TryGetBundleRef(name) is not { } record)
            return;
        record.Release();
        if (record.flag != BundleRefFlagE.Load)
            return;
        if (record.IsUnused())
            record.flag = BundleRefFlagE.Release;
        if (record.IsUnused() || IsOnlyUsedInCircle(record))
            DropDependencies(record);
    }

    /// <summary>
    /// Closes unused archives for as long as one frame lasts; the rest waits for the next fixed step.
    /// </summary>
    public void CheckBundle()
    {
        foreach (var (name, record) in _CacheBundleRefDic)
            if (record.IsUnused() && record.flag != BundleRefFlagE.Wait)
                _AllowRemoveKeys.Add(name);
        float budget = 1f / Application.TargetFrameRate;
        long start = Stopwatch.GetTimestamp();
        double spent = 0;
        // A set lets its members go while it is walked.
        foreach (string name in _AllowRemoveKeys)
        {
            if (spent > budget)
                SetRemoveBundleTimeOut(name);
            else
                RemoveBundle(name);
            spent = Stopwatch.GetElapsedTime(start).TotalSeconds;
        }
    }

    public void SetRemoveBundleTimeOut(string name)
    {
        if (TryGetBundleRef(name) is { } record && record.IsUnused())
            record.flag = BundleRefFlagE.Wait;
    }

    /// <summary>
    /// Closes an unused archive; what was loaded from it lives on. One that is still opening waits for a later pass.
    /// </summary>
    public void RemoveBundle(string name)
    {
        if (TryGetBundleRef(name) is { IsOpening: false } record && record.IsUnused())
            Close(record, destroyLoaded: false);
    }

    /// <summary>Closes an archive whoever uses it, with all that was loaded from it. Permanent ones stay.</summary>
    public void FoceRemoveBundle(string name)
    {
        if (TryGetBundleRef(name) is { IsPermanent: false } record)
            Close(record, destroyLoaded: true);
    }

    /// <summary>
    /// Closes all but what the manifest keeps, and what that needs. Nobody else uses an archive afterwards.
    /// </summary>
    public void RemoveAllBundle()
    {
        HashSet<VQ_BundleRef> kept = [.. _CacheBundleRefDic.Values.Where(IsKept)];
        HashSet<VQ_BundleRef> staying =
        [
            .. kept.SelectMany(record => record.WithDependencies()).Select(hold => hold.Bundle),
        ];
        string[] going = [.. _CacheBundleRefDic.Values.Except(staying).Select(record => record.FileName)];
        // Tables outlive their archive, also when its turn to close has not come yet.
        foreach (string name in going.Where(name => _CacheBundleRefDic[name].IsUnused()).ToArray())
            RemoveBundle(name);
        foreach (string name in going)
            FoceRemoveBundle(name);
        foreach (VQ_BundleRef needed in staying.Except(kept))
            needed.refCount = staying.Count(user => user.Holds(needed));
    }

    /// <summary>Closes by force what the manifest lists for changes of scene.</summary>
    public void RemoveLoading()
    {
        if (_Manifest == null)
            return;
        foreach (string name in _CacheBundleRefDic.Keys.Where(_Manifest.IsContainsChangeSceneSkipBundlesItem).ToArray())
            FoceRemoveBundle(name);
    }

    /// <summary>Does nothing when the archive was closed by force since.</summary>
    internal void GiveBack(BundleHold hold)
    {
        if (hold.IsLive)
            UnloadArchive(hold.Bundle);
    }

    private bool IsKept(VQ_BundleRef record) =>
        record.IsPermanent || (_Manifest != null && _Manifest.IsSkipRemoveBundle(record.FileName));

    /// <summary>Archives that need each other would keep each other open for ever.</summary>
    private static bool IsOnlyUsedInCircle(VQ_BundleRef record)
    {
        if (record.Dependencies.Count == 0)
            return false;
        List<BundleHold> below = record.WithDependencies();
        if (!below.Exists(part => part.Bundle.Holds(record)))
            return false;
        VQ_BundleRef[] circle =
        [
            .. below.Select(part => part.Bundle).Where(part => part.WithDependencies().Contains(new(record))),
        ];
        return circle.All(member => member.refCount <= circle.Count(user => user.Holds(member)));
    }

    private void DropDependencies(VQ_BundleRef record)
    {
        BundleHold[] held = [.. record.Dependencies];
        record.Dependencies.Clear();
        foreach (BundleHold hold in held)
            GiveBack(hold);
    }

    private void Close(VQ_BundleRef record, bool destroyLoaded)
    {
        AssetArchive? archive = record.Opened();
        if (archive != null)
            archive.Unload(destroyLoaded);
        Forget(record);
    }

    private void Forget(VQ_BundleRef record)
    {
        Size -= record.Size;
        _CacheBundleRefDic.Remove(record.FileName);
        _AllowRemoveKeys.Remove(record.FileName);
        DropDependencies(record);
        _BundleRefPool.Recycle(record);
    }
}
