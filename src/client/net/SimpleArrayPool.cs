namespace VQ.Base;

/// <summary>Pools byte arrays by exact length. Arrays are not cleared; dispose the wrapper to return one.</summary>
public sealed class SimpleArrayPool(long maxLen)
{
    private readonly Dictionary<long, Stack<ArrayWrapper>> stacks = [];

    public interface IArray : IDisposable
    {
        byte[] Array { get; }
    }

    /// <summary>Arrays longer than the pool's limit are made for one use.</summary>
    public IArray Alloc(long length)
    {
        if (length > maxLen)
            return new BigArray(new byte[length]);
        lock (stacks)
        {
            if (!stacks.TryGetValue(length, out var free))
                stacks[length] = free = new();
            return free.TryPop(out var array) ? array : new ArrayWrapper(this, new byte[length]);
        }
    }

    private void Recycle(ArrayWrapper array)
    {
        lock (stacks)
            stacks[array.Array.Length].Push(array);
    }

    private sealed class ArrayWrapper(SimpleArrayPool pool, byte[] array) : IArray
    {
        public byte[] Array => array;

        public void Dispose() => pool.Recycle(this);
    }

    private sealed class BigArray(byte[] array) : IArray
    {
        public byte[] Array => array;

        public void Dispose() { }
    }
}
