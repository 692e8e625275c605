/*
 * Lends byte arrays and stream buffers for reuse and takes them back when callers are done. A
 * request looks in the queue for its exact length and allocates only if that queue is empty;
 * recycling clears the item and queues it again. Streams and arrays have separate dictionaries,
 * each guarded by a lock on the dictionary itself. Callers must drop their reference after
 * recycling, because a later request may hand out the same object.
 */
namespace VQ.Base;

/// <summary>A thread-safe pool of zeroed buffers and arrays, keyed by exact length.</summary>
public static class VQ_StreamBufferPool
{
    public const int BUFFER_POOL_SIZE = 500;

    [PerProcess]
    private static readonly Dictionary<int, Queue<VQ_StreamBuffer>> _StreamPool = [];

    [PerProcess]
    private static readonly Dictionary<int, Queue<byte[]>> _BufferPool = [];

    /// <summary>
    /// Arrays now waiting in _BufferPool, over all lengths together; guarded by the lock on
    /// _BufferPool. Arrays on loan are not counted.
    /// </summary>
    [PerProcess]
    private static int _BufferCount;

    public static VQ_StreamBuffer GetStream(int expectedSize, bool canWrite, bool canRead)
    {
        if (expectedSize < 1)
            throw new ArgumentException("expectedSize must > 0!");
        lock (_StreamPool)
            if (QueueOf(_StreamPool, expectedSize).TryDequeue(out VQ_StreamBuffer? free))
            {
                // The stream was pooled with whatever access its last user had, so this request's
                // flags are applied.
                free.SetOperate(canWrite, canRead);
                return free;
            }
        return new(expectedSize, canWrite, canRead);
    }

    public static void Recycle(VQ_StreamBuffer? stream)
    {
        if (stream is null)
            return;
        lock (_StreamPool)
        {
            stream.ClearBuffer();
            stream.ResetStream();
            QueueOf(_StreamPool, stream.Size).Enqueue(stream);
        }
    }

    public static byte[] GetBuffer(int expectedSize)
    {
        if (expectedSize < 1)
            throw new ArgumentException("expectedSize must > 0!");
        lock (_BufferPool)
            if (QueueOf(_BufferPool, expectedSize).TryDequeue(out byte[]? free))
            {
                _BufferCount--;
                return free;
            }
        return new byte[expectedSize];
    }

    public static byte[] GetBuffer(VQ_StreamBuffer streamBuffer) => streamBuffer.ToArray();

    public static byte[] GetBuffer(VQ_StreamBuffer streamBuffer, int start, int length) =>
        streamBuffer.ToArray(start, length);

    public static byte[]? DeepCopy(byte[]? bytes)
    {
        if (bytes is null)
            return null;
        // GetBuffer rejects lengths below 1, so an empty array needs its own path.
        if (bytes.Length == 0)
            return new byte[0]; // "[]" would return the shared empty array
        byte[] copy = GetBuffer(bytes.Length);
        bytes.CopyTo(copy, 0);
        return copy;
    }

    /// <summary>The array is dropped if the pool is full.</summary>
    public static void RecycleBuffer(byte[]? buffer)
    {
        if (buffer is null or [])
            return;
        lock (_BufferPool)
        {
            if (_BufferCount > BUFFER_POOL_SIZE)
                return;
            Array.Clear(buffer);
            _BufferCount++;
            QueueOf(_BufferPool, buffer.Length).Enqueue(buffer);
        }
    }

    /// <summary>
    /// The caller must hold the lock on the pool, since a length seen for the first time adds a
    /// queue to the dictionary.
    /// </summary>
    private static Queue<T> QueueOf<T>(Dictionary<int, Queue<T>> pool, int length)
    {
        if (!pool.TryGetValue(length, out Queue<T>? free))
            pool.Add(length, free = new());
        return free;
    }
}
