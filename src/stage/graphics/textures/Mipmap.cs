namespace Stage.Graphics;

/// <summary>Shrinks pictures for their mipmaps.</summary>
internal static class Mipmap
{
    /// <summary>The largest value of <see cref="Light"/>, as a shift.</summary>
    private const int LightBits = 16;

    /// <summary>Enough steps that every sRGB value, decoded and encoded again, stays what it was.</summary>
    private const int StepBits = 13;

    [PerProcess]
    private static readonly ushort[] Light =
    [
        .. Enumerable
            .Range(0, 256)
            .Select(value => (ushort)MathF.Round(Maths.SrgbToLinear(value / 255f) * ushort.MaxValue)),
    ];

    [PerProcess]
    private static readonly byte[] Encoded =
    [
        .. Enumerable
            .Range(0, 1 << StepBits)
            .Select(step => (byte)MathF.Round(Maths.LinearToSrgb((step + 0.5f) / (1 << StepBits)) * 255f)),
    ];

    /// <summary>Averages blocks of two by two pixels. An odd last row or column is dropped.</summary>
    /// <param name="isEncoded">Colours are sRGB, and are averaged as light.</param>
    public static Color32[] Halve(ReadOnlySpan<Color32> from, ref int width, ref int height, bool isEncoded)
    {
        int right = width > 1 ? 1 : 0;
        int up = height > 1 ? width : 0;
        int stride = width << (height > 1 ? 1 : 0);
        width = Math.Max(1, width / 2);
        height = Math.Max(1, height / 2);
        Color32[] to = new Color32[width * height];
        for (int y = 0; y < height; y++)
        {
            ReadOnlySpan<Color32> low = from[(y * stride)..];
            ReadOnlySpan<Color32> high = from[(y * stride + up)..];
            for (int x = 0, at = 0; x < width; x++, at += 1 + right)
            {
                Color32 a = low[at];
                Color32 b = low[at + right];
                Color32 c = high[at];
                Color32 d = high[at + right];
                byte alpha = Mean(a.A, b.A, c.A, d.A);
                to[y * width + x] = isEncoded
                    ? new(Lit(a.R, b.R, c.R, d.R), Lit(a.G, b.G, c.G, d.G), Lit(a.B, b.B, c.B, d.B), alpha)
                    : new(Mean(a.R, b.R, c.R, d.R), Mean(a.G, b.G, c.G, d.G), Mean(a.B, b.B, c.B, d.B), alpha);
            }
        }
        return to;
    }

    private static byte Mean(int a, int b, int c, int d) => (byte)((a + b + c + d + 2) >> 2);

    private static byte Lit(byte a, byte b, byte c, byte d) =>
        Encoded[(Light[a] + Light[b] + Light[c] + Light[d]) >> (LightBits + 2 - StepBits)];
}
