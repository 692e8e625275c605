using System.Text;

namespace VQ.Base;

/// <summary>Decodes bytes to a string. A byte-order mark is not removed.</summary>
public static class VQ_Encoding
{
    public static string UTF8(byte[] bytes) => Encoding.UTF8.GetString(bytes);

    public static string Unicode(byte[] bytes) => Encoding.Unicode.GetString(bytes);
}
