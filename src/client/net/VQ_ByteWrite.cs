using System.Text;

namespace VQ.TCP;

/// <summary>Builds a payload from little-endian values. Strings are written without a length or terminator.</summary>
public class VQ_ByteWrite
{
    private readonly List<byte> byteList = [];

    /// <summary>A copy of everything written so far.</summary>
    public byte[] Data => [.. byteList];

    public void WriteBool(bool value) => byteList.Add(value ? (byte)1 : (byte)0);

    public void WriteByte(byte value) => byteList.Add(value);

    public void WriteShort(short value) => Append(BitConverter.GetBytes(value));

    public void WriteInt(int value) => Append(BitConverter.GetBytes(value));

    public void WriteLong(long value) => Append(BitConverter.GetBytes(value));

    public void WriteFloat(float value) => Append(BitConverter.GetBytes(value));

    public void WriteDouble(double value) => Append(BitConverter.GetBytes(value));

    public void WriteString(string value) => byteList.AddRange(Encoding.UTF8.GetBytes(value));

    public void WriteBuffer(byte[]? bytes) => byteList.AddRange(bytes ?? []);

    public void WriteVector2(Vector2 v) => WriteFloats(v.X, v.Y);

    public void WriteVector3(Vector3 v) => WriteFloats(v.X, v.Y, v.Z);

    public void WriteVector4(Vector4 v) => WriteFloats(v.X, v.Y, v.Z, v.W);

    public void WriteQuaternion(Quaternion q) => WriteFloats(q.X, q.Y, q.Z, q.W);

    private void WriteFloats(params ReadOnlySpan<float> values)
    {
        foreach (float value in values)
            WriteFloat(value);
    }

    private void Append(byte[] bytes)
    {
        if (!BitConverter.IsLittleEndian)
            Array.Reverse(bytes);
        byteList.AddRange(bytes);
    }
}
