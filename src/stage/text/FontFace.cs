using SkiaSharp;

namespace Stage;

/// <summary>
/// One typeface in one style, with fallback faces for missing characters. Metrics are fractions of the font size.
/// </summary>
internal sealed partial class FontFace
{
    private const float Unit = 1024f;
    private const int FirstEmoji = 0x1f000;

    [PerProcess]
    private static int lastId;

    private static readonly string[] Languages = ["zh-Hans", "en"];

    /// <summary>Asks for the coloured ones, where a font of letters has some as well.</summary>
    private static readonly string[] Emoji = ["und-Zsye"];

    private readonly SKFont font;
    private readonly SKFont measure;
    private readonly FontWeight weight;
    private readonly bool italic;
    private readonly Dictionary<int, (FontFace Face, float Advance, bool IsMissing)> found = [];
    private readonly List<FontFace> fallbacks = [];
    private bool isForEmoji;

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

    /// <summary>Otherwise the shaper and the library's cache would keep the font's file in memory.</summary>
    ~FontFace()
    {
        shaper?.Dispose();
        SKGraphics.PurgeFontCache();
    }

    public int Id { get; } = Interlocked.Increment(ref lastId);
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

    /// <summary>
    /// Returns the face that has the character, and the character's advance width. A character that no font has is missing;
    /// this face then shows a box for it.
    /// </summary>
    public (FontFace Face, float Advance, bool IsMissing) Find(int codePoint)
    {
        if (found.TryGetValue(codePoint, out var known))
            return known;
        FontFace? face = Has(codePoint) || codePoint < ' ' ? this : null;
        if (codePoint >= FirstEmoji)
            face ??= FindFallback(codePoint, isEmoji: true);
        face ??= FindFallback(codePoint, isEmoji: false);
        float advance =
            codePoint == '\t'
                ? 4f * Find(' ').Advance
                : (face ?? this).measure.MeasureText(char.ConvertFromUtf32(codePoint)) / Unit;
        return found[codePoint] = (face ?? this, advance, face is null);
    }

    private bool Has(int codePoint) => measure.ContainsGlyph(codePoint);

    private FontFace? FindFallback(int codePoint, bool isEmoji)
    {
        foreach (FontFace known in fallbacks)
            if (known.isForEmoji == isEmoji && known.Has(codePoint))
                return known;
        using var _ = Profiling.SlowFrames.Measure("font for the character", char.ConvertFromUtf32(codePoint));
        SKTypeface? typeface = SKFontManager.Default.MatchCharacter(
            font.Typeface!.FamilyName,
            Style(weight, italic),
            isEmoji ? Emoji : Languages,
            codePoint
        );
        if (typeface is null)
            return null;
        FontFace face = new(typeface, weight, italic) { isForEmoji = isEmoji };
        fallbacks.Add(face);
        return face;
    }
}
