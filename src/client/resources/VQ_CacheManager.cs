using VQ.AB;

namespace VQ.Manager;

/// <summary>
/// Object pools of template instances, by name. A recycled instance is deactivated and reused, and is destroyed when it
/// has been idle for longer than its pool allows.
/// </summary>
public partial class VQ_CacheManager : VQ_SingletonSceneObject<VQ_CacheManager>
{
    public const int C_GC_TIME = 30;

    [PerHost]
    private static SceneObject? S_UnusedRoot;

    [PerHost]
    private static SceneObject? S_UsedRoot;
    private readonly Dictionary<string, IData> _Pool = [];
    private readonly Dictionary<int, int> _TimeoutMap = [];

    /// <summary>The number of instances in all pools, as of the last fixed step.</summary>
    public int Size { get; private set; }
    public int UseSize { get; set; }

    public void CreateCache(string key, float clearTime = C_GC_TIME) => CreateCache<SceneObject>(key, clearTime);

    public void CreateCache<T>(string key, float clearTime = C_GC_TIME)
        where T : StageObject
    {
        if (!string.IsNullOrEmpty(key) && !IsHasPool(key))
            CreateCache(key, VQ_SceneObject_AB.LoadTemplate<T>(key), clearTime);
    }

    public void CreateCache<T>(string key, T? source, float clearTime = C_GC_TIME)
        where T : StageObject
    {
        if (source != null && !IsHasPool(key))
            _Pool[key] = new Data<T>(source, clearTime);
    }

    public void CreateCacheAsync(string key, Action? call, float clearTime = C_GC_TIME)
    {
        if (call is null)
            DebugLog.Error("回调禁止为NULL");
        else if (string.IsNullOrEmpty(key) || IsHasPool(key))
            call();
        else
            VQ_ResourceManager.LoadAssetAsync(
                key,
                (int)AssetTypeE.SceneObject,
                asset =>
                {
                    if (IsHasPool(key)) // created meanwhile, with a reference of its own
                        VQ_ResourceManager.GetInstance().UnloadAsset(asset);
                    else
                        VQ_SceneObject_AB.ShareReference(asset);
                    CreateCache(key, asset as SceneObject, clearTime);
                    call();
                }
            );
    }

    public bool IsHasPool(string key) => _Pool.ContainsKey(key);

    /// <summary>Returns an idle instance or a new clone, or null if there is no such pool.</summary>
    public SceneObject? New(string key, bool autoCreate = false) => New(key, null, autoCreate);

    public SceneObject? New(string key, SceneNode? parent) => New(key, parent, false);

    public SceneObject? New(string key, SceneNode? parent, bool autoCreate = false) =>
        Pool<SceneObject>(key, autoCreate)?.New(new(Parent: parent));

    public SceneObject? New(string key, Vector3 position, Quaternion rotation) => New(key, position, rotation, null);

    public SceneObject? New(string key, Vector3 position, Quaternion rotation, SceneNode? parent) =>
        Pool<SceneObject>(key)?.New(new(position, rotation, parent));

    public T? New<T>(string key)
        where T : StageObject => Pool<T>(key)?.New(new());

    public T? New<T>(string key, Vector3 position, Quaternion rotation)
        where T : StageObject => Pool<T>(key)?.New(new(position, rotation));

    private Data<T>? Pool<T>(string key, bool autoCreate = false)
        where T : StageObject
    {
        if (string.IsNullOrEmpty(key))
            return null;
        if (autoCreate)
            CreateCache<T>(key);
        return _Pool.TryGetValue(key, out IData? pool) && CheckPool(key, pool) ? pool as Data<T> : null;
    }

    public void NewAsync(string key, Action<SceneObject?>? call, bool autoCreate = false)
    {
        if (autoCreate)
            NewAsyncAutoCreateCache(key, call);
        else
            call?.Invoke(New(key));
    }

    public void NewAsyncAutoCreateCache(string key, Action<SceneObject?>? call) =>
        CreateCacheAsync(key, () => call?.Invoke(New(key)));

    public T? GetAsset<T>(string key)
        where T : StageObject => _Pool.TryGetValue(key, out IData? pool) ? pool.GetAsset() as T : null;

    /// <summary>
    /// Counts how often the instance has been handed out, which tells a holder whether it is still its own. Returns 0
    /// while the instance is not in use.
    /// </summary>
    internal int CurrentUse(string key, SceneObject instance) =>
        (_Pool.GetValueOrDefault(key) as Data<SceneObject>)?.CurrentUse(instance.InstanceId) ?? 0;

    /// <summary>Loads the template again when it was destroyed meanwhile.</summary>
    public bool CheckPool(string key, IData? pool) =>
        !string.IsNullOrEmpty(key)
        && pool is not null
        && (pool.GetAsset() != null || pool.SetAsset(VQ_SceneObject_AB.LoadTemplate<SceneObject>(key)));

    public void Recycle(string key, SceneObject? instance) => Recycle<SceneObject>(key, instance);

    public void Recycle(string key, SceneObject? instance, float delay) => Recycle<SceneObject>(key, instance, delay);

    /// <summary>Returns an instance to its pool. An instance that belongs to no pool is destroyed.</summary>
    public void Recycle<T>(string key, T? instance)
        where T : StageObject
    {
        if (InUse(key, instance) is not { } pool)
            return;
        pool.Recycle(instance!.InstanceId);
        CancelReturn(instance.InstanceId);
    }

    /// <summary>Recycles the instance after a delay in real seconds. Calling it again restarts the delay.</summary>
    public void Recycle<T>(string key, T? instance, float delay)
        where T : StageObject
    {
        if (delay <= 0f)
        {
            Recycle(key, instance);
            return;
        }
        if (InUse(key, instance) is null)
            return;
        int id = instance!.InstanceId;
        CancelReturn(id);
        _TimeoutMap[id] = VQ_Scheduler.Timeout(
            () =>
            {
                _TimeoutMap.Remove(id);
                Recycle(key, instance);
            },
            (int)(delay * 1000f)
        );
    }

    /// <summary>Cancels a delayed recycling, because the instance may have a new user by then.</summary>
    private void CancelReturn(int id)
    {
        if (_TimeoutMap.Remove(id, out int waiting))
            VQ_Scheduler.RemoveTask(waiting);
    }

    /// <summary>
    /// Returns the pool that the instance came from. If there is no such pool, the instance is destroyed.
    /// </summary>
    private Data<T>? InUse<T>(string key, T? instance)
        where T : StageObject
    {
        var pool = string.IsNullOrEmpty(key) ? null : _Pool.GetValueOrDefault(key) as Data<T>;
        if (instance == null)
            pool?.GC();
        else if (pool?.IsUsed(instance.InstanceId) == true)
            return pool;
        else
            VQ_SceneObject_AB.DestroyLua(instance);
        return null;
    }

    public void Clear()
    {
        foreach (IData pool in _Pool.Values)
            pool.Clear();
        foreach (int task in _TimeoutMap.Values)
            VQ_Scheduler.RemoveTask(task);
        _TimeoutMap.Clear();
        _Pool.Clear();
    }

    /// <summary>Empties one pool without removing it.</summary>
    public void Clear<T>(string key)
        where T : StageObject => _Pool.GetValueOrDefault(key)?.Clear();

    public SceneNode GetUsedRoot() => Root(ref S_UsedRoot, "Cache UsedRoot");

    public SceneNode GetUnusedRoot() => Root(ref S_UnusedRoot, "Cache UnusedRoot");

    private static SceneNode Root(ref SceneObject? root, string name)
    {
        if (root == null)
            root = new SceneObject(name);
        return root.Node;
    }

    protected override void EachFixedStep()
    {
        Size = UseSize = 0;
        foreach (IData pool in _Pool.Values)
        {
            pool.Update(Time.Delta);
            Size += pool.Size;
            UseSize += pool.UseSize;
        }
    }

    protected override void WhenDestroyed()
    {
        VQ_SceneObject_AB.DestroyLua(S_UsedRoot);
        VQ_SceneObject_AB.DestroyLua(S_UnusedRoot);
    }
}
