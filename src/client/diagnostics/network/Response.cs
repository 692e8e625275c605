using System.Text;

namespace VQ.Net.HTTP;

/// <summary>The answer to a <see cref="Request"/>, already decompressed.</summary>
public sealed record Response(int Status, byte[] Bytes)
{
    public string Text => Encoding.UTF8.GetString(Bytes);
}
