namespace VQ.UI;

/// <summary>A stack of reusable objects, for the main thread only.</summary>
public class ObjectPool<T>(Action<T>? onGet = null, Action<T>? onRelease = null)
    where T : class, new()
{
    private readonly Stack<T> free = new();

    /// <summary>The number of elements that this pool has created.</summary>
    public int CountAll { get; private set; }
    public int CountInactive => free.Count;
    public int CountActive => CountAll - CountInactive;

    public T Get()
    {
        if (!free.TryPop(out T? element))
        {
            element = new();
            CountAll++;
        }
        onGet?.Invoke(element);
        return element;
    }

    /// <summary>Returns an element to the pool. Releasing it twice in a row is logged and ignored.</summary>
    public void Release(T element)
    {
        if (free.TryPeek(out T? top) && ReferenceEquals(top, element))
        {
            DebugLog.Error("Internal error. Trying to destroy object that is already released to pool.");
            return;
        }
        onRelease?.Invoke(element);
        free.Push(element);
    }
}
