/*
 * Converts colours between floats, bytes, hex text, HSV and linear light. Color does the
 * arithmetic and may hold channels outside 0 to 1; Color32 is the byte form. The implicit
 * conversions between the two do the scaling, clamping and rounding, so ToHtml and TryParseHtml go
 * through them. Parsing reduces a name or hex digits to one number with red in the top byte, which
 * FromRgba splits up.
 */
using System.Globalization;

namespace Stage;

/// <summary>A colour of four floats, as authored unless a name says linear.</summary>
public struct Color(float r, float g, float b, float a = 1f) : IEquatable<Color>
{
    public float R = r;
    public float G = g;
    public float B = b;
    public float A = a;

    public static readonly Color White = new(1, 1, 1);
    public static readonly Color Black = new(0, 0, 0);
    public static readonly Color Clear = new(0, 0, 0, 0);
    public static readonly Color Red = new(1, 0, 0);
    public static readonly Color Green = new(0, 1, 0);
    public static readonly Color Blue = new(0, 0, 1);
    public static readonly Color Yellow = new(1, 0.92f, 0.016f);
    public static readonly Color Cyan = new(0, 1, 1);
    public static readonly Color Magenta = new(1, 0, 1);
    public static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    /// <summary>
    /// Alpha is coverage rather than light, so it passes through both conversions unchanged.
    /// </summary>
    public readonly Color Linear => new(Maths.SrgbToLinear(R), Maths.SrgbToLinear(G), Maths.SrgbToLinear(B), A);
    public readonly Color Gamma => new(Maths.LinearToSrgb(R), Maths.LinearToSrgb(G), Maths.LinearToSrgb(B), A);
    public readonly float Grayscale => 0.299f * R + 0.587f * G + 0.114f * B;

    public readonly Color WithAlpha(float alpha) => new(R, G, B, alpha);

    public static Color Lerp(Color a, Color b, float amount) => LerpUnclamped(a, b, Maths.Clamp01(amount));

    /// <summary>
    /// Amounts outside 0 to 1 extrapolate, so channels may leave that range; Lerp clamps the amount
    /// first.
    /// </summary>
    public static Color LerpUnclamped(Color a, Color b, float t) =>
        new(a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t);

    /// <summary>
    /// Packed as 0xRRGGBBAA, the order FromRgba expects, and looked up without regard to case. The
    /// names don't all match the static fields: "green" is 0x008000 here, while Color.Green has a
    /// full green channel.
    /// </summary>
    private static readonly Dictionary<string, uint> Names = new(StringComparer.OrdinalIgnoreCase)
    {
        ["red"] = 0xff0000ff,
        ["cyan"] = 0x00ffffff,
        ["blue"] = 0x0000ffff,
        ["darkblue"] = 0x0000a0ff,
        ["lightblue"] = 0xadd8e6ff,
        ["purple"] = 0x800080ff,
        ["yellow"] = 0xffff00ff,
        ["lime"] = 0x00ff00ff,
        ["fuchsia"] = 0xff00ffff,
        ["white"] = 0xffffffff,
        ["silver"] = 0xc0c0c0ff,
        ["grey"] = 0x808080ff,
        ["gray"] = 0x808080ff,
        ["black"] = 0x000000ff,
        ["orange"] = 0xffa500ff,
        ["brown"] = 0xa52a2aff,
        ["maroon"] = 0x800000ff,
        ["green"] = 0x008000ff,
        ["olive"] = 0x808000ff,
        ["navy"] = 0x000080ff,
        ["teal"] = 0x008080ff,
        ["aqua"] = 0x00ffffff,
        ["magenta"] = 0xff00ffff,
    };

    /// <summary>
    /// Parses "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or a colour name. Anything else gives false and transparent
    /// black.
    /// </summary>
    public static bool TryParseHtml(string? text, out Color color)
    {
        // Set before the first check, so the failing returns below leave transparent black.
        color = Clear;
        if (string.IsNullOrEmpty(text))
            return false;
        if (text[0] != '#')
        {
            if (!Names.TryGetValue(text, out uint named))
                return false;
            color = FromRgba(named);
            return true;
        }
        string digits = text[1..];
        // The short forms double each digit, and six digits then gain an opaque alpha: "#f80"
        // becomes "ff8800", then "ff8800ff".
        if (digits.Length is 3 or 4)
            digits = string.Concat(digits.Select(c => new string(c, 2)));
        if (digits.Length == 6)
            digits += "ff";
        // Eight hex digits fill a uint exactly, so overflow can't occur. AllowHexSpecifier on its
        // own admits no spaces or sign, so the length check really counts digits.
        if (
            digits.Length != 8
            || !uint.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out uint rgba)
        )
            return false;
        color = FromRgba(rgba);
        return true;
    }

    private static Color FromRgba(uint v) => new Color32((byte)(v >> 24), (byte)(v >> 16), (byte)(v >> 8), (byte)v);

    /// <summary>"RRGGBBAA", without "#".</summary>
    public readonly string ToHtml()
    {
        // The conversion clamps, so a channel above 1 is written as FF.
        Color32 c = this;
        return $"{c.R:X2}{c.G:X2}{c.B:X2}{c.A:X2}";
    }

    public static Color FromHsv(float h, float s, float v)
    {
        // Hue wraps, so 1.25 equals 0.25, and is scaled to six sectors: the whole part picks the
        // sector, the fraction f the place within it. Hue 0.5 with s and v at 1 gives sector 3, f
        // = 0, p = 0 and q = 1, hence (0, 1, 1), cyan.
        h = Maths.Repeat(h, 1f) * 6f;
        int sector = (int)h;
        float f = h - sector;
        float p = v * (1 - s);
        float q = v * (1 - s * f);
        float t = v * (1 - s * (1 - f));
        return sector switch
        {
            0 => new(v, t, p),
            1 => new(q, v, p),
            2 => new(p, v, t),
            3 => new(p, q, v),
            4 => new(t, p, v),
            _ => new(v, p, q),
        };
    }

    public static void ToHsv(Color c, out float h, out float s, out float v)
    {
        // The largest channel is the value, and its distance to the smallest sets the saturation.
        // Black would divide by zero in s, and any grey in h, so both get 0 there.
        v = MathF.Max(c.R, MathF.Max(c.G, c.B));
        float range = v - MathF.Min(c.R, MathF.Min(c.G, c.B));
        s = v == 0f ? 0f : range / v;
        h =
            range == 0f
                ? 0f
                : (
                    v == c.R ? (c.G - c.B) / range
                    : v == c.G ? 2f + (c.B - c.R) / range
                    : 4f + (c.R - c.G) / range
                ) / 6f;
        // Hue is negative when red is largest and blue exceeds green: (1, 0, 0.5) gives -0.5 / 6 =
        // -0.083, which wraps to 0.917.
        if (h < 0f)
            h += 1f;
    }

    /// <summary>Returns true if the distance between the two is less than 1e-5.</summary>
    public readonly bool Near(Color o) => ((Vector4)this - (Vector4)o).SqrLength < 1e-10f;

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public static Color operator *(Color a, float f) => new(a.R * f, a.G * f, a.B * f, a.A * f);

    public static Color operator +(Color a, Color b) => new(a.R + b.R, a.G + b.G, a.B + b.B, a.A + b.A);

    /// <summary>
    /// Exact comparison: 0.5 sent through Color32 returns as 128 / 255 and no longer matches. Use
    /// Near to tolerate tiny rounding errors.
    /// </summary>
    public static bool operator ==(Color a, Color b) => a.R == b.R && a.G == b.G && a.B == b.B && a.A == b.A;

    public static bool operator !=(Color a, Color b) => !(a == b);

    public static implicit operator Vector4(Color c) => new(c.R, c.G, c.B, c.A);

    public static implicit operator Color(Vector4 v) => new(v.X, v.Y, v.Z, v.W);

    public readonly bool Equals(Color other) => this == other;

    public override readonly bool Equals(object? other) => other is Color c && this == c;

    public override readonly int GetHashCode() => HashCode.Combine(R, G, B, A);

    public override readonly string ToString() => $"RGBA({R:F3}, {G:F3}, {B:F3}, {A:F3})";
}

/// <summary>A colour of four bytes, as pixels and vertices store it.</summary>
public struct Color32(byte r, byte g, byte b, byte a) : IEquatable<Color32>
{
    public byte R = r;
    public byte G = g;
    public byte B = b;
    public byte A = a;

    /// <summary>
    /// The cast truncates, so adding 0.5 rounds to the nearest byte: 0.5 gives 127.5 + 0.5 = 128.
    /// Clamping first keeps 1 at 255.5, which truncates to 255 instead of overflowing.
    /// </summary>
    private static byte Byte(float value) => (byte)(Maths.Clamp01(value) * 255f + 0.5f);

    public static implicit operator Color32(Color c) => new(Byte(c.R), Byte(c.G), Byte(c.B), Byte(c.A));

    public static implicit operator Color(Color32 c) => new(c.R / 255f, c.G / 255f, c.B / 255f, c.A / 255f);

    public readonly bool Equals(Color32 o) => R == o.R && G == o.G && B == o.B && A == o.A;

    public override readonly bool Equals(object? other) => other is Color32 c && Equals(c);

    /// <summary>
    /// Each channel fills its own eight bits, so different colours never share a hash.
    /// </summary>
    public override readonly int GetHashCode() => R | G << 8 | B << 16 | A << 24;

    public static bool operator ==(Color32 a, Color32 b) => a.Equals(b);

    public static bool operator !=(Color32 a, Color32 b) => !a.Equals(b);

    public override readonly string ToString() => $"RGBA({R}, {G}, {B}, {A})";
}
