using HarfBuzzSharp;
using SkiaSharp;

namespace Stage;

// Characters of several code points, such as a Thai letter with its vowel and tone. The font tells where each mark goes.
internal sealed partial class FontFace
{
    /// <summary>The glyphs of one character, each with its place. All lengths are fractions of the font size.</summary>
    private sealed record Shape(ushort[] Glyphs, SKPoint[] Places);

    /// <summary>Where the keys of shapes begin. All below are code points.</summary>
    private const int FirstShape = 0x110000;

    /// <summary>Asks for the coloured picture of a character that fonts of letters have as well, such as a heart.</summary>
    private const char AsEmoji = '\ufe0f';

    /// <summary>How far marks may reach beyond the line. Players pile up any number of them.</summary>
    private const float Reach = 0.1f;

    private readonly List<Shape> shapes = [];
    private readonly Dictionary<string, (FontFace Face, int Key, float Advance)?> shaped = [];
    private HarfBuzzSharp.Font? shaper;

    /// <summary>Measures what a code point or a shape covers, relative to the pen.</summary>
    public SKRect Measure(int character, float size, SKPaint paint)
    {
        SKFont sized = At(size);
        if (character < FirstShape)
        {
            sized.MeasureText(char.ConvertFromUtf32(character), out SKRect own, paint);
            return own;
        }
        Shape shape = shapes[character - FirstShape];
        SKRect[] covered = new SKRect[shape.Glyphs.Length];
        sized.GetGlyphWidths(shape.Glyphs, new float[covered.Length], covered, paint);
        SKRect ink = SKRect.Empty;
        for (int i = 0; i < covered.Length; i++)
        {
            covered[i].Offset(shape.Places[i].X * size, shape.Places[i].Y * size);
            ink = i == 0 ? covered[i] : SKRect.Union(ink, covered[i]);
        }
        return ink;
    }

    /// <summary>Lays out a code point or a shape for drawing.</summary>
    public SKTextBlob? Lay(int character, float size)
    {
        SKFont sized = At(size);
        if (character < FirstShape)
            return SKTextBlob.Create(char.ConvertFromUtf32(character), sized);
        Shape shape = shapes[character - FirstShape];
        using SKTextBlobBuilder builder = new();
        builder.AddPositionedRun(
            shape.Glyphs,
            sized,
            Array.ConvertAll(shape.Places, place => new SKPoint(place.X * size, place.Y * size))
        );
        return builder.Build();
    }

    /// <summary>
    /// Returns the face that has the whole character, its key for the glyph atlas, and its advance width. Returns null if
    /// no face has all of it.
    /// </summary>
    public (FontFace Face, int Key, float Advance)? FindWhole(ReadOnlySpan<char> character)
    {
        var known = shaped.GetAlternateLookup<ReadOnlySpan<char>>();
        if (known.TryGetValue(character, out var found))
            return found;
        string text = character.ToString();
        IEnumerable<FontFace> faces = text.EnumerateRunes().Select(part => Find(part.Value).Face);
        if (text.Contains(AsEmoji) && FindFallback(text.EnumerateRunes().First().Value, isEmoji: true) is { } emoji)
            faces = faces.Prepend(emoji);
        foreach (FontFace face in faces.Distinct())
            if (face.MakeShape(text) is { } made)
                return shaped[text] = made;
        return shaped[text] = null;
    }

    private (FontFace, int, float)? MakeShape(string text)
    {
        shaper ??= MakeShaper(font.Typeface!);
        using HarfBuzzSharp.Buffer buffer = new();
        buffer.AddUtf16(text);
        buffer.GuessSegmentProperties();
        shaper.Shape(buffer);
        GlyphPosition[] moves = buffer.GlyphPositions;
        ushort[] all = Array.ConvertAll(buffer.GlyphInfos, glyph => (ushort)glyph.Codepoint);
        if (all.Contains((ushort)0))
            return null;
        // Emoji that the font does not join into one picture are drawn, and wrapped, one by one.
        if (!char.IsLetter(text, 0) && moves.Count(move => move.XAdvance != 0) > 1)
            return null;
        SKRect[] ink = new SKRect[all.Length];
        measure.GetGlyphWidths(all, new float[all.Length], ink);
        List<ushort> glyphs = [];
        List<SKPoint> places = [];
        float pen = 0f;
        for (int i = 0; i < all.Length; i++)
        {
            SKPoint place = new(pen + moves[i].XOffset / Unit, -moves[i].YOffset / Unit);
            pen += moves[i].XAdvance / Unit;
            bool isMark = moves[i].XAdvance == 0;
            if (
                isMark
                && (place.Y + ink[i].Top / Unit < -Ascent - Reach || place.Y + ink[i].Bottom / Unit > Descent + Reach)
            )
                continue;
            glyphs.Add(all[i]);
            places.Add(place);
        }
        shapes.Add(new([.. glyphs], [.. places]));
        return (this, FirstShape + shapes.Count - 1, pen);
    }

    private static HarfBuzzSharp.Font MakeShaper(SKTypeface typeface)
    {
        using var _ = Profiling.SlowFrames.Measure("marks of the font", typeface.FamilyName);
        // The shaper reads the file in place as long as it lives, and then closes it. A copy would take long: a font with
        // all emoji has ten megabytes.
        SKStreamAsset file = typeface.OpenStream(out int index);
        nint start = file.GetMemoryBase(); // 0 if the system could not map the file
        using Blob blob = new(start, start == 0 ? 0 : file.Length, MemoryMode.ReadOnly, file.Dispose);
        using Face face = new(blob, index);
        HarfBuzzSharp.Font made = new(face);
        GC.SuppressFinalize(made); // its own finalizer would only mark it as disposed, and keep the file open
        made.SetFunctionsOpenType();
        made.SetScale((int)Unit, (int)Unit);
        return made;
    }
}
