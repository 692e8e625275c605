namespace VQ.Base;

/// <summary>
/// Keeps records for reuse; the one returned last is taken first. Whoever takes one returns it once. The plain forms
/// belong to one thread; a pool that threads share is used through the thread-safe forms only.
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
