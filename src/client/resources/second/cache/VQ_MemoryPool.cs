namespace VQ.Resource;

/// <summary>A first-in, first-out pool of limited size. It neither creates nor destroys objects.</summary>
public class VQ_MemoryPool<T>(int maxSize)
{
    private readonly Queue<T> _objs = new();

    public int Count => _objs.Count;

    internal IEnumerable<T> Items => _objs;

    /// <summary>Removes and returns the oldest object, or returns the default value if the pool is empty.</summary>
    public T? Alloc() => _objs.TryDequeue(out T? oldest) ? oldest : default;

    /// <summary>Returns false if the pool is full.</summary>
    public bool Free(T t)
    {
        if (_objs.Count >= maxSize)
            return false;
        _objs.Enqueue(t);
        return true;
    }

    public void Dispose() => _objs.Clear();
}
