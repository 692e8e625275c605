/*
 * Wraps one byte array that can be used directly, by block copies or through a stream. The stream,
 * reader and writer are created on first use, and all work on that same array, so a change made
 * one way shows in the others. Reader and writer share the stream's position, so call ResetStream
 * between writing data and reading it back. After Dispose the array is gone and the buffer cannot
 * be used again.
 */
namespace VQ.Base;

/// <summary>A fixed-size byte buffer with a lazily created stream, reader and writer.</summary>
public sealed class VQ_StreamBuffer : IDisposable
{
    private byte[] _Buffer;
    private MemoryStream? _MemStream;
    private BinaryReader? _BinaryReader;
    private BinaryWriter? _BinaryWriter;

    public VQ_StreamBuffer(int bufferSize, bool canWrite, bool canRead)
    {
        if (bufferSize <= 0)
            throw new ArgumentException("expectedSize must > 0!");
        _Buffer = new byte[bufferSize];
        SetOperate(canWrite, canRead);
    }

    /// <summary>
    /// The flags are checked when a stream, reader or writer is asked for. One that was handed out
    /// earlier keeps working after they change.
    /// </summary>
    public void SetOperate(bool canWrite, bool canRead)
    {
        if (!canWrite && Size == 0)
            throw new InvalidOperationException("bufferSize must > 0 when can not write");
        (CanWrite, CanRead) = (canWrite, canRead);
    }

    public int Size => _Buffer.Length;
    public bool CanWrite { get; set; }
    public bool CanRead { get; set; }

    /// <summary>
    /// The stream cannot grow, so writing past Size throws. It is writable whatever the flags say;
    /// the last argument lets callers get the array from the stream.
    /// </summary>
    public MemoryStream MemoryStream =>
        CanRead || CanWrite
            ? _MemStream ??= new MemoryStream(_Buffer, 0, _Buffer.Length, true, true)
            : throw new InvalidOperationException("The stream buffer can not read and can not write!");
    public BinaryReader BinaryReader =>
        CanRead
            ? _BinaryReader ??= new(MemoryStream)
            : throw new InvalidOperationException("The stream buffer can not read!");
    public BinaryWriter BinaryWriter =>
        CanWrite
            ? _BinaryWriter ??= new(MemoryStream)
            : throw new InvalidOperationException("The stream buffer can not write!");

    /// <summary>
    /// Goes straight to the array and leaves the stream position where it was. A range outside
    /// either array throws.
    /// </summary>
    public void CopyFrom(byte[] src, int srcOffset, int dstOffest, int length) =>
        Buffer.BlockCopy(src, srcOffset, _Buffer, dstOffest, length);

    public void CopyTo(byte[] dst, int srcOffset, int dstOffest, int length) =>
        Buffer.BlockCopy(_Buffer, srcOffset, dst, dstOffest, length);

    /// <summary>Requires that the stream has been created.</summary>
    public long Position() => _MemStream!.Position;

    /// <summary>Returns a copy in an array taken from the pool.</summary>
    public byte[] ToArray() => ToArray(0, Size);

    public byte[] ToArray(int start, int length)
    {
        // ToArray(4, 8) puts bytes 4 to 11 at indexes 0 to 7 of the pooled array.
        byte[] copy = VQ_StreamBufferPool.GetBuffer(length);
        CopyTo(copy, start, 0, length);
        return copy;
    }

    /// <summary>
    /// Hands out the live array, not a copy, so what the caller writes changes this buffer.
    /// </summary>
    public byte[] GetBuffer() => _Buffer;

    /// <summary>
    /// Zeroes the bytes but does not rewind the stream.
    /// </summary>
    public void ClearBuffer() => Array.Clear(_Buffer);

    /// <summary>
    /// Creates the stream if there is none yet, and so throws when both flags are off.
    /// </summary>
    public void ResetStream() => MemoryStream.Position = 0;

    /// <summary>
    /// Clearing the fields lets a second call do nothing.
    /// </summary>
    public void Dispose()
    {
        _BinaryReader?.Dispose();
        _BinaryWriter?.Dispose();
        _MemStream?.Dispose();
        _BinaryReader = null;
        _BinaryWriter = null;
        _MemStream = null;
        _Buffer = null!;
    }
}
