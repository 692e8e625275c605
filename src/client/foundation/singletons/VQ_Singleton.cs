namespace VQ.Base;

/// <summary>A singleton that is created on first use from any thread and is reset when the host ends.</summary>
public abstract partial class VQ_Singleton<T>
    where T : VQ_Singleton<T>, new()
{
    private static readonly Lock Gate = new();

    [PerHost]
    private static volatile T? S_Instance;

    public static T Instance
    {
        get
        {
            if (S_Instance is { } known)
                return known;
            lock (Gate)
                return S_Instance ??= new T();
        }
    }

    public static T GetInstance() => Instance;

    /// <summary>
    /// Clears the singleton, so that the next access creates a new one. Existing references stay usable.
    /// </summary>
    public virtual void Destory() => S_Instance = null;
}
