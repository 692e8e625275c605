using System.Diagnostics;

namespace VQ.AB;

// Releases references, and closes archives: unused ones within a time budget, others by force.
public partial class VQ_BundleLoader
{
    private readonly HashSet<string> _AllowRemoveKeys = [];

    public void UnloadSceneBundle(string name) => UnloadArchive(name);

    public void UnloadArchive(VQ_BundleRef record) => UnloadArchive(record.FileName);

    /// <summary>Releases one reference. Unused archives are closed later, in the next fixed steps.</summary>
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
        {
            record.flag = BundleRefFlagE.Release;
            DropDependencies([record]);
        }
        else
            DropDependencies(UnusedCycleOf(record));
    }

    /// <summary>Closes unused archives for at most one frame's time. The rest wait for the next fixed step.</summary>
    public void CheckBundle()
    {
        foreach (var (name, record) in _CacheBundleRefDic)
            if (record.IsUnused() && record.flag != BundleRefFlagE.Wait)
                _AllowRemoveKeys.Add(name);
        float budget = 1f / Application.TargetFrameRate;
        long start = Stopwatch.GetTimestamp();
        double spent = 0;
        // Removing from a HashSet during enumeration is allowed.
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
    /// Closes an unused archive, leaving its loaded assets alive. An archive that is still opening waits for a later
    /// pass.
    /// </summary>
    public void RemoveBundle(string name)
    {
        if (TryGetBundleRef(name) is { IsOpening: false } record && record.IsUnused())
            Close(record, destroyLoaded: false);
    }

    /// <summary>
    /// Closes an archive even if it is in use, and destroys its loaded assets. Permanent archives stay open.
    /// </summary>
    public void FoceRemoveBundle(string name)
    {
        if (TryGetBundleRef(name) is { IsPermanent: false } record)
            Close(record, destroyLoaded: true);
    }

    /// <summary>
    /// Closes all archives except those that the manifest keeps and their dependencies, and drops all other references.
    /// </summary>
    public void RemoveAllBundle()
    {
        HashSet<VQ_BundleRef> kept = [.. _CacheBundleRefDic.Values.Where(IsKept)];
        HashSet<VQ_BundleRef> staying =
        [
            .. kept.SelectMany(record => record.WithDependencies()).Select(hold => hold.Bundle),
        ];
        string[] going = [.. _CacheBundleRefDic.Values.Except(staying).Select(record => record.FileName)];
        // Tables must outlive their archive, even if it was still waiting to be closed.
        foreach (string name in going.Where(name => _CacheBundleRefDic[name].IsUnused()).ToArray())
            RemoveBundle(name);
        foreach (string name in going)
            FoceRemoveBundle(name);
        foreach (VQ_BundleRef needed in staying.Except(kept))
            needed.refCount = staying.Count(user => user.Holds(needed));
    }

    /// <summary>Force-closes the archives that the manifest lists for scene changes.</summary>
    public void RemoveLoading()
    {
        if (_Manifest == null)
            return;
        foreach (string name in _CacheBundleRefDic.Keys.Where(_Manifest.IsContainsChangeSceneSkipBundlesItem).ToArray())
            FoceRemoveBundle(name);
    }

    /// <summary>Releases a reference, unless the archive has been force-closed since it was taken.</summary>
    internal void ReleaseHold(BundleHold hold)
    {
        if (hold.IsLive)
            UnloadArchive(hold.Bundle);
    }

    private bool IsKept(VQ_BundleRef record) =>
        record.IsPermanent || (_Manifest != null && _Manifest.IsSkipRemoveBundle(record.FileName));

    /// <summary>
    /// Returns the archives of the record's dependency cycle if only they use each other, which would keep them open
    /// for ever. Otherwise returns none.
    /// </summary>
    private static HashSet<VQ_BundleRef> UnusedCycleOf(VQ_BundleRef record)
    {
        HashSet<VQ_BundleRef> cycle = DependencyCycle.Of(record, LiveDependencies);
        ILookup<VQ_BundleRef, VQ_BundleRef> uses = cycle.SelectMany(LiveDependencies).ToLookup(needed => needed);
        return cycle.All(member => member.refCount <= uses[member].Count()) ? cycle : [];
    }

    private static IEnumerable<VQ_BundleRef> LiveDependencies(VQ_BundleRef record) =>
        record.Dependencies.Where(held => held.IsLive).Select(held => held.Bundle);

    private void DropDependencies(IReadOnlyCollection<VQ_BundleRef> records)
    {
        BundleHold[] held = [.. records.SelectMany(record => record.Dependencies)];
        foreach (VQ_BundleRef record in records)
            record.Dependencies.Clear();
        foreach (BundleHold hold in held)
            ReleaseHold(hold);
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
        DropDependencies([record]);
        _BundleRefPool.Recycle(record);
    }
}
