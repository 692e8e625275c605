namespace VQ.Base;

/// <summary>
/// A last-in, first-out object pool. Each object must be returned only once. The plain methods are for a single thread;
/// a shared pool must be used only through the thread-safe methods.
/// </summary>
public sealed class VQ_ObjectPool<T>
    where T : IResetable, new()
{
    private readonly Stack<T> _ObjectStack = new();

    public T New()
    {
        T item = _ObjectStack.TryPop(out T? free) ? free : new T();
        item.New();
        return item;
    }

    public void Recycle(T t)
    {
        t.Reset();
        _ObjectStack.Push(t);
    }

    public void Clear() => _ObjectStack.Clear();

    public T NewThreadSafe()
    {
        lock (_ObjectStack)
            return New();
    }

    public void RecycleThreadSafe(T t)
    {
        lock (_ObjectStack)
            Recycle(t);
    }

    public void ClearThreadSafe()
    {
        lock (_ObjectStack)
            Clear();
    }
}
