using System.Runtime.InteropServices;
using System.Text;
using LuaRuntime;

namespace AppFrame;

/// <summary>
/// A byte queue that is written at the end and read from the start. Numbers are little-endian; UTF-8 strings and byte
/// arrays are prefixed with their length as a 32-bit integer. Reading past the end throws and consumes nothing.
/// </summary>
public sealed class ByteBuffer
{
    private List<byte>? bytes = [];
    private int read;

    public ByteBuffer() { }

    public ByteBuffer(byte[] data) => Bytes.AddRange(data);

    private List<byte> Bytes => bytes ?? throw new ObjectDisposedException(nameof(ByteBuffer));

    public void WriteByte(byte value) => Write(value);

    public void WriteShort(short value) => Write(value);

    public void WriteInt(int value) => Write(value);

    public void WriteLong(long value) => Write(value);

    public void WriteFloat(float value) => Write(value);

    public void WriteDouble(double value) => Write(value);

    public void WriteString(string text) => WriteRun(Encoding.UTF8.GetBytes(text));

    public void WriteBytes(byte[] run) => WriteRun(run);

    public void WriteBuffer(LuaByteBuffer run) => WriteRun(run.Bytes);

    public byte ReadByte() => Read<byte>();

    public short ReadShort() => Read<short>();

    public int ReadInt() => Read<int>();

    public long ReadLong() => Read<long>();

    public float ReadFloat() => Read<float>();

    public double ReadDouble() => Read<double>();

    public string ReadString() => Encoding.UTF8.GetString(ReadRun());

    /// <summary>Reads a length-prefixed byte array. Scripts receive it as an array.</summary>
    public byte[] ReadBytes() => ReadRun().ToArray();

    /// <summary>Reads a length-prefixed byte array. Scripts receive it as a Lua string.</summary>
    public LuaByteBuffer ReadBuffer() => new(ReadBytes());

    /// <summary>Returns the whole buffer, including the bytes that were already read.</summary>
    public byte[] ToBytes() => [.. Bytes];

    /// <summary>Frees the bytes; every further use is an error.</summary>
    public void Close() => bytes = null;

    private void Write<T>(T value)
        where T : unmanaged => Bytes.AddRange(MemoryMarshal.AsBytes(new ReadOnlySpan<T>(in value)));

    private void WriteRun(ReadOnlySpan<byte> run)
    {
        Write(run.Length);
        Bytes.AddRange(run);
    }

    private unsafe T Read<T>()
        where T : unmanaged => MemoryMarshal.Read<T>(Take(sizeof(T)));

    private ReadOnlySpan<byte> ReadRun() =>
        Take(sizeof(int) + (long)MemoryMarshal.Read<uint>(Peek(sizeof(int))))[sizeof(int)..];

    private ReadOnlySpan<byte> Take(long count)
    {
        ReadOnlySpan<byte> taken = Peek(count);
        read += taken.Length;
        return taken;
    }

    private ReadOnlySpan<byte> Peek(long count) =>
        count <= Bytes.Count - read
            ? CollectionsMarshal.AsSpan(Bytes).Slice(read, (int)count)
            : throw new EndOfStreamException(
                $"{count} bytes are needed, and the buffer has {Bytes.Count - read} left."
            );
}
