using VQ.AB;
using VQ.Manager;

/// <summary>
/// One use of an effect object. Several commands and a timer may each end it, and the instance cache then hands the
/// object to someone else; from that moment this handle has no object, and its operations do nothing.
/// </summary>
internal sealed class EffectInstance
{
    private const float CacheClearTime = 30f;

    private readonly SceneObject instance;

    /// <summary>Null for an object that does not come from the cache.</summary>
    private readonly string? cacheKey;
    private readonly int use;

    private EffectInstance(SceneObject instance, string? cacheKey)
    {
        this.instance = instance;
        this.cacheKey = cacheKey;
        use = CurrentUse;
    }

    /// <summary>Null once the object was destroyed or returned to the cache.</summary>
    public SceneObject? Object => instance != null && CurrentUse == use ? instance : null;

    private int CurrentUse =>
        cacheKey is not null && VQ_CacheManager.HasInstance
            ? VQ_CacheManager.Instance.CurrentUse(cacheKey, instance)
            : 0;

    /// <summary>The template of the cache with this name, which is made if it is missing.</summary>
    public static SceneObject? CachedSource(string name)
    {
        VQ_CacheManager.Instance.CreateCache(name, CacheClearTime);
        return VQ_CacheManager.Instance.GetAsset<SceneObject>(name);
    }

    /// <summary>Returns null if there is no such template.</summary>
    public static EffectInstance? FromCache(string name, Vector3 position, Quaternion rotation, SceneNode? parent)
    {
        VQ_CacheManager.Instance.CreateCache(name, CacheClearTime);
        SceneObject? instance = VQ_CacheManager.Instance.New(name, position, rotation, parent);
        return instance != null ? new(instance, name) : null;
    }

    public static EffectInstance? Clone(SceneObject source, Vector3 position, Quaternion rotation, SceneNode? parent)
    {
        SceneObject? instance = VQ_SceneObject_AB.InstantiateLua(source, position, rotation, parent);
        return instance != null ? new(instance, null) : null;
    }

    /// <summary>
    /// Returns the object to the cache, or destroys a clone. A later call replaces the delay of a return. A delay
    /// without end changes nothing.
    /// </summary>
    public void Remove(float delay = 0f)
    {
        if (delay is not < ProcessBase.Never)
            return;
        if (cacheKey is null)
            VQ_SceneObject_AB.DestroyLua(instance, delay);
        else if (CurrentUse == use)
            VQ_CacheManager.Instance.Recycle(cacheKey, instance, delay); // For a destroyed object this drops the entry.
    }
}
