using System.Buffers.Binary;
using System.Text;
using LuaRuntime;

namespace VQ.TCP;

/// <summary>
/// Reads little-endian values in sequence. Reading past the end is logged and returns a default value.
/// </summary>
public class VQ_ByteRead(byte[]? data = null)
{
    private int pointer;

    public byte[]? Data { get; set; } = data;

    /// <summary>Returns all bytes regardless of the read position. Scripts receive a Lua string.</summary>
    public LuaByteBuffer ReadBuffer() => new(Data ?? []);

    public bool ReadBool() => Take(1) is [not 0];

    public byte ReadByte() => Take(1) is [var value] ? value : (byte)0;

    public short ReadShort() => Take(2) is { Length: > 0 } b ? BinaryPrimitives.ReadInt16LittleEndian(b) : (short)0;

    public int ReadInt() => Take(4) is { Length: > 0 } b ? BinaryPrimitives.ReadInt32LittleEndian(b) : 0;

    public long ReadLong() => Take(8) is { Length: > 0 } b ? BinaryPrimitives.ReadInt64LittleEndian(b) : 0;

    public float ReadFloat() => Take(4) is { Length: > 0 } b ? BinaryPrimitives.ReadSingleLittleEndian(b) : 0f;

    public double ReadDouble() => Take(8) is { Length: > 0 } b ? BinaryPrimitives.ReadDoubleLittleEndian(b) : 0d;

    /// <summary>Always reads eight bytes and keeps any zero bytes.</summary>
    public string ReadString() => Encoding.UTF8.GetString(Take(8));

    public Vector2 ReadVector2() => new(ReadFloat(), ReadFloat());

    public Vector3 ReadVector3() => new(ReadFloat(), ReadFloat(), ReadFloat());

    public Vector4 ReadVector4() => new(ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat());

    public Quaternion ReadQuaternion() => new(ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat());

    private ReadOnlySpan<byte> Take(int width)
    {
        if (Data is null || pointer + width > Data.Length)
        {
            DebugLog.Error("Endian has read to the end");
            return default;
        }
        pointer += width;
        return Data.AsSpan(pointer - width, width);
    }
}
