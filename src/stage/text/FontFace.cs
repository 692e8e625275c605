using SkiaSharp;

namespace Stage;

/// <summary>
/// One typeface in one style, with fallback faces for missing characters. Metrics are fractions of the font size.
/// </summary>
internal sealed partial class FontFace
{
    private const float Unit = 1024f;
    private static readonly string[] Languages = ["zh-Hans", "en"];

    private readonly SKFont font;
    private readonly SKFont measure;
    private readonly FontWeight weight;
    private readonly bool italic;
    private readonly Dictionary<int, (FontFace Face, float Advance)> found = [];
    private readonly List<FontFace> fallbacks = [];

    public FontFace(SKTypeface typeface, FontWeight weight, bool italic)
    {
        (this.weight, this.italic) = (weight, italic);
        font = Make(typeface, SKFontHinting.Slight);
        measure = Make(typeface, SKFontHinting.None);
        measure.Size = Unit;
        measure.GetFontMetrics(out SKFontMetrics metrics);
        Ascent = -metrics.Ascent / Unit;
        Descent = (metrics.Descent + metrics.Leading) / Unit;
    }

    public float Ascent { get; }
    public float Descent { get; }

    public static SKFontStyle Style(FontWeight weight, bool italic) =>
        new((int)weight, (int)SKFontStyleWidth.Normal, italic ? SKFontStyleSlant.Italic : SKFontStyleSlant.Upright);

    /// <summary>Synthesizes bold and italic if the typeface does not have them.</summary>
    private SKFont Make(SKTypeface typeface, SKFontHinting hinting) =>
        new(typeface)
        {
            Hinting = hinting,
            Subpixel = true,
            LinearMetrics = true,
            Edging = SKFontEdging.Antialias,
            Embolden = weight >= FontWeight.SemiBold && typeface.FontWeight < 600,
            SkewX = italic && typeface.FontSlant == SKFontStyleSlant.Upright ? -0.2f : 0f,
        };

    public SKFont At(float size)
    {
        font.Size = size;
        return font;
    }

    public bool Has(int codePoint) => measure.ContainsGlyph(codePoint);

    /// <summary>Returns the face that has the character, and the character's advance width.</summary>
    public (FontFace Face, float Advance) Find(int codePoint)
    {
        if (found.TryGetValue(codePoint, out var known))
            return known;
        FontFace face = Has(codePoint) || codePoint < ' ' ? this : FindFallback(codePoint);
        return found[codePoint] = (
            face,
            codePoint == '\t'
                ? 4f * Find(' ').Advance
                : face.measure.MeasureText(char.ConvertFromUtf32(codePoint)) / Unit
        );
    }

    private FontFace FindFallback(int codePoint)
    {
        foreach (FontFace known in fallbacks)
            if (known.Has(codePoint))
                return known;
        using var _ = Profiling.SlowFrames.Measure("font for the character", char.ConvertFromUtf32(codePoint));
        SKTypeface? typeface = SKFontManager.Default.MatchCharacter(
            font.Typeface!.FamilyName,
            Style(weight, italic),
            Languages,
            codePoint
        );
        if (typeface is null)
            return this;
        FontFace face = new(typeface, weight, italic);
        fallbacks.Add(face);
        return face;
    }
}
