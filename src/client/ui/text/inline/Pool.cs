namespace VQ.UI;

/// <summary>The shared pool of a type. Elements keep the state in which they were released.</summary>
public static class Pool<T>
    where T : class, new()
{
    [PerProcess]
    private static readonly ObjectPool<T> Shared = new();

    public static T Get() => Shared.Get();

    public static void Release(T element) => Shared.Release(element);
}
