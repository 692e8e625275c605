namespace VQ.Base;

/// <summary>What a pool tells the things it keeps.</summary>
public interface IResetable
{
    /// <summary>Taken from the pool.</summary>
    void New();
    /// <summary>Given back.</summary>
    void Reset();
}

/// <summary>Keeps records for reuse; the one returned last is taken first. Whoever takes one returns it once. The plain forms belong to
/// one thread; a pool that threads share is used through the thread-safe forms only.</summary>
public sealed class VQ_ObjectPool<T> where T : IResetable, new()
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

    public T NewThreadSafe() { lock (_ObjectStack) return New(); }
    public void RecycleThreadSafe(T t) { lock (_ObjectStack) Recycle(t); }
    public void ClearThreadSafe() { lock (_ObjectStack) Clear(); }
}

/// <summary>The same for things that do not reset themselves: callbacks do it.</summary>
public sealed class VQ_ObjectPoolEx<T> where T : new()
{
    private readonly Stack<T> _ObjectStack = new();
    private Action<T>? OnGet, OnRelese;

    public void InitPool(Action<T>? get, Action<T>? relese) => (OnGet, OnRelese) = (get, relese);

    public T New()
    {
        T item = _ObjectStack.TryPop(out T? free) ? free : new T();
        OnGet?.Invoke(item);
        return item;
    }

    public void Recycle(T t)
    {
        OnRelese?.Invoke(t);
        _ObjectStack.Push(t);
    }

    public void Clear() => _ObjectStack.Clear();

    public T NewThreadSafe() { lock (_ObjectStack) return New(); }
    public void RecycleThreadSafe(T t) { lock (_ObjectStack) Recycle(t); }
    public void ClearThreadSafe() { lock (_ObjectStack) Clear(); }
}
