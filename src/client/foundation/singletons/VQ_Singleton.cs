namespace VQ.Base;

/// <summary>
/// A plain manager of which there is one, made on first use from whatever thread that comes, and gone with its host.
/// </summary>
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

    /// <summary>The next access makes a new one; whoever holds this one can go on using it.</summary>
    public virtual void Destory() => S_Instance = null;
}
