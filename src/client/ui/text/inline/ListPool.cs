namespace VQ.UI;

/// <summary>The shared pool of empty lists of an element type.</summary>
public static class ListPool<T>
{
    [PerProcess]
    private static readonly ObjectPool<List<T>> Shared = new(onRelease: list => list.Clear());

    public static List<T> Get() => Shared.Get();

    public static void Release(List<T> list) => Shared.Release(list);
}
