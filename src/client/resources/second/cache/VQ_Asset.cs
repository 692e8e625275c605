namespace VQ.Resource;

/// <summary>
/// One asset of a cached archive. It counts the objects that it has handed out. A template is handed out as instances,
/// which are pooled when they come back.
/// </summary>
public class VQ_Asset(StageObject? asset, string name, string bundleName)
{
    private const int PoolSize = 30;

    private readonly VQ_MemoryPool<SceneObject> objectPool = new(PoolSize);
    private readonly HashSet<SceneObject> instances = [];
    private int sharedUses;

    public string Name => name;
    public string BundleName => bundleName;

    /// <summary>Null until someone has asked for the asset.</summary>
    public StageObject? Asset { get; internal set; } = asset;

    /// <summary>Decides the asset's place in the instantiation queue.</summary>
    public LoadPriority Priority { get; set; }

    /// <summary>
    /// The number of objects that have been handed out and not given back. Instances that were destroyed, for example
    /// with their scene, no longer count.
    /// </summary>
    public int Reference
    {
        get
        {
            instances.RemoveWhere(instance => instance == null);
            return sharedUses + instances.Count;
        }
    }

    public bool AssetValid => Asset != null;
    public bool NeedInstance => AssetValid && Asset is SceneObject;
    public int PoolCount => objectPool.Count;
    public bool HasNoaReference => !AssetValid || Reference == 0;

    /// <summary>True if an object can be handed out without making a new instance.</summary>
    internal bool IsAvailableNow => AssetValid && (!NeedInstance || objectPool.Items.Any(IsUsable));

    public bool CanRelease() => HasNoaReference;

    /// <summary>Passes an object to the callback, and returns true if it came from the pool.</summary>
    public bool GetAsset(Action<string, StageObject?>? callback)
    {
        StageObject? result = GetAsset(out bool fromPool);
        callback?.Invoke(name, result);
        return fromPool;
    }

    public StageObject? GetAsset(out bool fromPool)
    {
        fromPool = false;
        if (Asset == null)
            return null;
        while (objectPool.Count > 0)
        {
            SceneObject pooled = objectPool.Alloc()!;
            if (!IsUsable(pooled))
                continue;
            fromPool = true;
            instances.Add(pooled);
            pooled.SetActive(true);
            return pooled;
        }
        if (Asset is not SceneObject template)
        {
            sharedUses++;
            return Asset;
        }
        SceneObject made = StageObject.Instantiate(template);
        instances.Add(made);
        return made;
    }

    /// <summary>
    /// Takes an object back. An instance that is not counted, or that the pool has no room for, is destroyed.
    /// </summary>
    public void ReleaseAssetReference(StageObject? obj)
    {
        if (obj == null || objectPool.Items.Any(pooled => pooled == obj))
            return;
        if (obj is not SceneObject instance)
        {
            sharedUses = Math.Max(sharedUses - 1, 0);
            return;
        }
        bool isCounted = instances.Remove(instance);
        if (isCounted)
        {
            instance.SetActive(false);
            instance.Node.SetParent(null);
        }
        while (objectPool.Count > 0 && !IsUsable(objectPool.Items.First()))
            objectPool.Alloc(); // or instances that died with their scene would fill the pool
        if (!(isCounted && NeedInstance && objectPool.Free(instance)))
            StageObject.Destroy(instance);
    }

    /// <summary>Forgets all objects that are handed out.</summary>
    internal void StopCounting()
    {
        instances.Clear();
        sharedUses = 0;
    }

    /// <summary>Destroys the pooled instances.</summary>
    public void ReleaseRedudantAsset()
    {
        while (objectPool.Count > 0)
            StageObject.Destroy(objectPool.Alloc());
    }

    /// <param name="withAsset">Also forgets the asset, and destroys it if it is a template.</param>
    public void ReleaseAsset(bool withAsset)
    {
        ReleaseRedudantAsset();
        if (!withAsset)
            return;
        if (NeedInstance)
            StageObject.DestroyNow(Asset);
        Asset = null;
    }

    /// <summary>Pooled instances stay in their scene, and are destroyed with it.</summary>
    private static bool IsUsable(SceneObject pooled) => pooled != null && !pooled.IsDoomed;
}
