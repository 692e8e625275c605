/*
 * Keeps returned objects on a stack and hands out the latest one first, or creates one if the
 * stack is empty. InitPool sets the callbacks that New and Recycle run; without them objects pass
 * through unchanged.
 */
namespace VQ.Base;

/// <summary>Like <see cref="VQ_ObjectPool{T}"/>, but callbacks initialise and reset the objects.</summary>
public sealed class VQ_ObjectPoolEx<T>
    where T : new()
{
    private readonly Stack<T> _ObjectStack = new();
    private Action<T>? OnGet;
    private Action<T>? OnRelese;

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

    /// <summary>
    /// OnGet runs inside the lock, so a slow callback holds up other threads that use the pool.
    /// </summary>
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

    /// <summary>
    /// Drops the free objects without running a callback on them.
    /// </summary>
    public void ClearThreadSafe()
    {
        lock (_ObjectStack)
            Clear();
    }
}
