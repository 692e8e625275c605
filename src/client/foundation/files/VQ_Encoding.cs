using System.Text;

namespace VQ.Base;

/// <summary>Bytes as text; a byte-order mark stays in it.</summary>
public static class VQ_Encoding
{
    public static string UTF8(byte[] bytes) => Encoding.UTF8.GetString(bytes);

    public static string Unicode(byte[] bytes) => Encoding.Unicode.GetString(bytes);
}
