namespace VQ.Resource;

/// <summary>One cached archive with its assets, and its links to the cached archives that it depends on.</summary>
public class VQ_BundleResource(VQ_BundleLoaderManager manager, VQ_Bundle bundleInfo)
{
    /// <summary>The seconds after its last use during which only a level change may release an archive.</summary>
    public const float MinimalSurvivalTime = 15f;

    private readonly HashSet<VQ_BundleResource> _ReferencedBy = [];
    private readonly HashSet<VQ_BundleResource> _DependsOn = [];
    private readonly Dictionary<string, VQ_Asset> _LoadedAssets = [];

    public VQ_Bundle BundleInfo => bundleInfo;
    public string Name => bundleInfo.m_Name;
    public int Size => bundleInfo.m_Size;

    /// <summary>Null once the file has been closed. The assets that were loaded from it may still be cached.</summary>
    public AssetArchive? Archive { get; set; }
    public bool IsMainSceneBundle { get; set; }
    public bool Released { get; private set; }
    public float HitTime { get; private set; } = Time.SinceStart;

    public IReadOnlyCollection<VQ_BundleResource> ReferencedBy => _ReferencedBy;
    public bool HasReference => _ReferencedBy.Count > 0;
    public int AssetCount => _LoadedAssets.Count;
    public bool SurvivalTimeExpired => Time.SinceStart - HitTime > MinimalSurvivalTime;

    public bool CanRelease => IsIdle && _LoadedAssets.Values.All(asset => asset.CanRelease());

    /// <summary>
    /// Handed-out objects do not keep an archive across a level change, as they do in other collections.
    /// </summary>
    public bool CanReleaseOnLevel => !bundleInfo.m_BundlePersistent && !manager.m_LevelManager.IsReading(Name);

    private bool IsPinned =>
        IsMainSceneBundle || bundleInfo.m_BundlePersistent || manager.m_LevelManager.HasSceneOf(Name);
    private bool IsIdle => !IsPinned && !HasReference && SurvivalTimeExpired;

    public VQ_Asset? this[string assetName] => _LoadedAssets.GetValueOrDefault(assetName);

    public bool ContainsAsset(string name) => _LoadedAssets.ContainsKey(name);

    public void Touch() => HitTime = Time.SinceStart;

    public void AddDependency(VQ_BundleResource other)
    {
        if (other != this && _DependsOn.Add(other))
            other._ReferencedBy.Add(this);
    }

    public void AddAsset(string name, VQ_Asset asset) => _LoadedAssets.TryAdd(name, asset);

    /// <summary>
    /// Releases the asset's object if nobody uses it; forced, it empties the pool of a used one. The record stays.
    /// Returns false if there is none.
    /// </summary>
    public bool RemoveAsset(string name, bool force)
    {
        if (this[name] is not { } asset)
            return false;
        if (force || asset.CanRelease())
            asset.ReleaseAsset(withAsset: asset.CanRelease());
        return true;
    }

    /// <summary>Closes the file but keeps the loaded assets, if the bundle map allows that.</summary>
    public void ReleaseArchive(bool forceRelease)
    {
        if (bundleInfo.m_CanReleased && Archive != null && (forceRelease ? !IsPinned : IsIdle))
            Close(destroyLoaded: false);
    }

    /// <summary>Closes the file and destroys its assets, if the archive may be released.</summary>
    public void Release(bool forceRelease)
    {
        if (Released || !(forceRelease ? CanReleaseOnLevel : CanRelease))
            return;
        foreach (VQ_Asset asset in _LoadedAssets.Values)
            asset.ReleaseAsset(withAsset: Archive == null);
        _LoadedAssets.Clear();
        foreach (VQ_BundleResource needed in _DependsOn)
            needed._ReferencedBy.Remove(this);
        _DependsOn.Clear();
        if (HasReference)
            DebugLog.Error($"Releasing bundle {Name} while still referenced by {_ReferencedBy.Count} other bundles");
        _ReferencedBy.Clear();
        Released = true;
        Close(destroyLoaded: true);
    }

    /// <summary>Destroys the pooled instances.</summary>
    public void ReleaseRedudantInstance()
    {
        foreach (VQ_Asset asset in _LoadedAssets.Values)
            asset.ReleaseRedudantAsset();
    }

    /// <summary>Stops counting the handed-out instances, which a level change destroys with their scene.</summary>
    public void ReleaseInstances()
    {
        foreach (VQ_Asset asset in _LoadedAssets.Values.Where(asset => asset.NeedInstance))
            asset.StopCounting();
    }

    private void Close(bool destroyLoaded)
    {
        if (Archive != null)
            Archive.Unload(destroyLoaded);
        Archive = null;
        manager.RemoveDownResource(Name);
    }
}
