using System.Globalization;
using System.Text;

namespace Stage;

/// <summary>
/// A text broken into lines and measured in pixels. It uses font metrics only and rasterizes nothing.
/// </summary>
internal sealed class TextBlock
{
    private const float Tolerance = 0.05f;
    private const string NeverFirst =
        "!),.:;?]}¢°·ˇˉ―‖’”…‰′″›℃∶、。〃〉》」』】〕〗〞︶︺︾﹀﹄﹚﹜﹞！＂％＇），．：；？］｀｜｝～ーぁぃぅぇぉっゃゅょァィゥェォッャュョ";
    private const string NeverLast = "([{£¥‘“‹〈《「『【〔〖〝﹙﹛﹝＄（．［｛￡￥฿";

    /// <summary>Thai and Lao vowels and signs with a width of their own, which belong to the letter before them.</summary>
    private const string Following = "ะาำฯๅๆະາຳຯຽໆ";

    /// <summary>Marks where a line may break, as between Thai words.</summary>
    private const char ZeroWidthSpace = '\u200b';

    /// <summary>The placeholder code point for characters that are part of a tag.</summary>
    public const int OfTag = 0;

    public enum Kind : byte
    {
        Glyph,
        Space,
        NewLine,
        Hidden,
        Quad,
    }

    /// <summary>One UTF-16 character of the text.</summary>
    public struct Unit
    {
        public Kind Kind;
        public bool IsMaterialQuad;
        public int CodePoint;

        /// <summary>What the glyph atlas draws: the code point, or the key of a letter with its marks.</summary>
        public int Glyph;
        public FontFace Face;
        public float Size;
        public float Advance;
        public float Ascent;
        public float Descent;
        public Color32 Color;

        /// <summary>The pen position within the line.</summary>
        public float X;
    }

    public struct Line
    {
        public int First;
        public int End;
        public float Width;
        public float Ascent;
        public float Descent;

        /// <summary>The distance from the top of the block to the top of the line.</summary>
        public float Top;
        public readonly float Height => Ascent + Descent;
    }

    private readonly RichText markup = new();
    private int count;
    private int lineCount;
    private Unit[] units = new Unit[64];
    private Line[] lines = new Line[4];

    public ReadOnlySpan<Unit> Units => units.AsSpan(0, count);
    public ReadOnlySpan<Line> Lines => lines.AsSpan(0, lineCount);
    public float Width { get; private set; }
    public float Height => lineCount == 0 ? 0f : lines[lineCount - 1].Top + lines[lineCount - 1].Height;
    private bool brokeWord;
    private bool marksWords;
    private float letterSpacing;
    private float wordSpacing;
    private float paragraphSpacing;
    private FontWeight weight;

    /// <summary>The font size that was used, in the text's own units.</summary>
    public int FontSize { get; private set; }

    public void Build(string text, in TextSettings settings)
    {
        if (!settings.BestFit)
        {
            Build(text, settings, settings.FontSize);
            return;
        }
        int low = Math.Max(1, settings.MinSize);
        int high = Math.Max(low, settings.MaxSize);
        int best = low;
        while (low <= high)
        {
            int middle = (low + high) / 2;
            Build(text, settings, middle);
            if (Fits(settings))
            {
                best = middle;
                low = middle + 1;
            }
            else
                high = middle - 1;
        }
        if (FontSize != best)
            Build(text, settings, best);
    }

    private bool Fits(in TextSettings settings)
    {
        Vector2 room = settings.Extents * settings.ScaleFactor;
        return !brokeWord
            && (room.X <= 0f || Width <= room.X + Tolerance)
            && (room.Y <= 0f || Height <= room.Y + Tolerance);
    }

    private void Build(string text, in TextSettings settings, int fontSize)
    {
        FontSize = fontSize;
        letterSpacing = settings.CharacterSpacing / 100f;
        wordSpacing = settings.WordSpacing / 100f;
        paragraphSpacing = settings.ParagraphSpacing / 100f;
        weight = settings.Weight;
        Read(text, settings, fontSize);
        float room =
            settings.Horizontal == HorizontalWrap.Wrap && settings.Extents.X > 0f
                ? settings.Extents.X * settings.ScaleFactor + Tolerance
                : float.PositiveInfinity;
        Break(room, settings.LineSpacing);
    }

    private void Read(string text, in TextSettings settings, int fontSize)
    {
        Font font = settings.Font != null ? settings.Font : Font.Default;
        count = text.Length + 1; // the last one stands for the end
        if (units.Length < count)
            units = new Unit[Math.Max(count, units.Length * 2)];
        marksWords = text.Contains(ZeroWidthSpace);
        markup.Begin(new(fontSize, settings.Style, settings.Color));
        for (int i = 0; i < text.Length; )
        {
            if (text[i] == '<' && settings.RichText)
            {
                TextStyle before = markup.Style;
                RichText.Tag tag = markup.Read(text.AsSpan(i), out int length);
                if (tag != RichText.Tag.None)
                {
                    for (int k = 0; k < length; k++)
                        units[i + k] = Make(Kind.Hidden, OfTag, font, before, settings.ScaleFactor);
                    if (tag == RichText.Tag.Quad)
                        MakeQuad(ref units[i], settings.ScaleFactor);
                    i += length;
                    continue;
                }
            }
            int first = i;
            int end = i + WholeCharacter.LengthAt(text, i);
            i = ReadCodePoint(text, i, font, settings.ScaleFactor);
            bool isWhole =
                i < end && units[first].Kind == Kind.Glyph && TakeWhole(ref units[first], text.AsSpan(first..end));
            while (i < end)
                if (isWhole)
                    units[i] = Make(Kind.Hidden, text[i++], font, markup.Style, settings.ScaleFactor);
                else
                    i = ReadCodePoint(text, i, font, settings.ScaleFactor);
        }
        units[text.Length] = Make(Kind.Hidden, OfTag, font, markup.Style, settings.ScaleFactor);
    }

    /// <summary>Makes the units of the code point that begins here, and returns where the next one begins.</summary>
    private int ReadCodePoint(string text, int at, Font font, float scale)
    {
        Rune.DecodeFromUtf16(text.AsSpan(at), out Rune rune, out int length); // half a surrogate pair gives U+FFFD
        int codePoint = rune.Value;
        units[at] = Make(KindOf(codePoint), codePoint, font, markup.Style, scale);
        if (length > 1)
            units[at + 1] = Make(Kind.Hidden, text[at + 1], font, markup.Style, scale);
        return at + length;
    }

    private static Kind KindOf(int codePoint) =>
        codePoint switch
        {
            '\n' => Kind.NewLine,
            ' ' or '\t' or 0x3000 => Kind.Space,
            >= 0xfe00 and <= 0xfe0f => Kind.Hidden, // these choose how the character before them looks
            _ => CharUnicodeInfo.GetUnicodeCategory(codePoint) is UnicodeCategory.Control or UnicodeCategory.Format
                ? Kind.Hidden
                : Kind.Glyph,
        };

    /// <summary>A letter that no font has shows as a box. An emoji or a mark is left out.</summary>
    private static bool IsLeftOut(int codePoint) =>
        CharUnicodeInfo.GetUnicodeCategory(codePoint)
            is UnicodeCategory.OtherSymbol
                or UnicodeCategory.ModifierSymbol
                or UnicodeCategory.NonSpacingMark
                or UnicodeCategory.EnclosingMark
                or UnicodeCategory.OtherNotAssigned;

    private Unit Make(Kind kind, int codePoint, Font font, in TextStyle style, float scale)
    {
        FontFace face = font.Face(style.Font, weight);
        float size = style.Size * scale;
        Unit unit = new()
        {
            Kind = kind,
            CodePoint = codePoint,
            Glyph = codePoint,
            Size = size,
            Ascent = face.Ascent * size,
            Descent = face.Descent * size,
            Color = style.Color,
            Face = face,
        };
        if (kind is not (Kind.Glyph or Kind.Space))
            return unit;
        (unit.Face, float advance, bool isMissing) = face.Find(codePoint);
        if (isMissing && IsLeftOut(codePoint))
            unit.Kind = Kind.Hidden;
        else
            unit.Advance = (advance + letterSpacing + (kind == Kind.Space ? wordSpacing : 0f)) * size;
        return unit;
    }

    /// <summary>Lets the first unit of a character draw all of it. Returns false if no font has all its parts.</summary>
    private bool TakeWhole(ref Unit unit, ReadOnlySpan<char> character)
    {
        if (unit.Face.FindWhole(character) is not var (face, key, advance))
            return false;
        (unit.Face, unit.Glyph) = (face, key);
        unit.Advance = (advance + letterSpacing) * unit.Size;
        return true;
    }

    /// <summary>Centres a quad vertically on the surrounding text.</summary>
    private void MakeQuad(ref Unit unit, float scale)
    {
        float half = markup.Quad.Height * scale / 2f;
        float middle = (unit.Ascent - unit.Descent) / 2f;
        unit.Kind = Kind.Quad;
        unit.IsMaterialQuad = markup.Quad.IsMaterial;
        unit.Advance = markup.Quad.Width * scale;
        (unit.Ascent, unit.Descent) = (middle + half, half - middle);
    }

    private void Break(float room, float spacing)
    {
        lineCount = 0;
        brokeWord = false;
        Width = 0f;
        float x = 0f;
        float top = 0f;
        int first = 0;
        int breakAt = 0;
        int previous = -1; // the last character with a width on this line
        int mark = -1; // the last zero-width space
        for (int i = 0; i < count; i++)
        {
            ref Unit unit = ref units[i];
            unit.X = x;
            if (unit.Kind == Kind.NewLine)
            {
                End(i + 1);
                continue;
            }
            if (unit.Kind == Kind.Hidden)
            {
                if (unit.CodePoint == ZeroWidthSpace)
                    mark = i;
                continue;
            }
            if (previous >= 0 && (mark > previous && unit.Kind != Kind.Space || MayBreak(units[previous], unit)))
                breakAt = i;
            if (unit.Kind != Kind.Space && previous >= 0 && x + unit.Advance > room)
            {
                if (breakAt <= first)
                {
                    breakAt = i;
                    while (breakAt > first && AreJoined(units[breakAt - 1], units[breakAt]))
                        breakAt--;
                    brokeWord = true;
                }
                // A letter with its marks stays whole even if it is wider than the line.
                if (breakAt > first)
                {
                    int next = breakAt;
                    End(next);
                    i = next - 1;
                    continue;
                }
            }
            previous = i;
            x += unit.Advance;
        }
        End(count);

        void End(int end)
        {
            if (lineCount == lines.Length)
                Array.Resize(ref lines, lineCount * 2);
            Line line = new() { First = first, End = end };
            for (int i = first; i < end; i++)
            {
                ref Unit unit = ref units[i];
                if (unit.Kind is Kind.Glyph or Kind.Quad)
                    line.Width = unit.X + unit.Advance;
                // Tags do not affect the height of a line, unless the line has nothing else.
                if (unit.Kind == Kind.Hidden && (line.Ascent > 0f || HasInk(i + 1, end)))
                    continue;
                line.Ascent = MathF.Max(line.Ascent, unit.Ascent);
                line.Descent = MathF.Max(line.Descent, unit.Descent);
            }
            line.Top = top;
            top += line.Height * spacing;
            if (end > 0 && units[end - 1].Kind == Kind.NewLine)
                top += paragraphSpacing * units[end - 1].Size;
            Width = MathF.Max(Width, line.Width);
            lines[lineCount++] = line;
            x = 0f;
            first = end;
            breakAt = end;
            previous = -1;
        }
    }

    private bool HasInk(int from, int end)
    {
        for (int i = from; i < end; i++)
            if (units[i].Kind != Kind.Hidden)
                return true;
        return false;
    }

    /// <summary>
    /// Latin text breaks at spaces and after hyphens. Chinese, Japanese, Thai and Lao, which are written without spaces,
    /// break between any two letters, except before closing and after opening punctuation. Where zero-width spaces mark
    /// the Thai and Lao words, these stay whole.
    /// </summary>
    private bool MayBreak(in Unit before, in Unit after)
    {
        if (after.Kind == Kind.Space)
            return false;
        if (before.Kind == Kind.Space)
            return true;
        if (before.Kind == Kind.Quad || after.Kind == Kind.Quad)
            return true;
        if (before.CodePoint == '-')
            return after.CodePoint < 128 && char.IsLetter((char)after.CodePoint);
        return (IsWrittenWithoutSpaces(before.CodePoint) || IsWrittenWithoutSpaces(after.CodePoint))
            && !AreJoined(before, after)
            && !Contains(NeverFirst, after.CodePoint)
            && !Contains(NeverLast, before.CodePoint)
            && before.CodePoint != 0xa0
            && after.CodePoint != 0xa0;
    }

    /// <summary>Whether the second character belongs to the first, such as an accent, a vowel sign or a tag.</summary>
    private static bool AreJoined(in Unit before, in Unit after) =>
        after.Kind == Kind.Hidden
        || before.CodePoint is >= 'เ' and <= 'ไ' or >= 'ເ' and <= 'ໄ' // vowels written before their letter
        || before.CodePoint is >= '๐' and <= '๙' && after.CodePoint is >= '๐' and <= '๙'
        || Contains(Following, after.CodePoint)
        || after.CodePoint >= 0x300
            && CharUnicodeInfo.GetUnicodeCategory(after.CodePoint)
                is UnicodeCategory.NonSpacingMark
                    or UnicodeCategory.SpacingCombiningMark
                    or UnicodeCategory.EnclosingMark;

    private static bool Contains(string set, int codePoint) =>
        codePoint <= char.MaxValue && set.Contains((char)codePoint);

    private bool IsWrittenWithoutSpaces(int c) =>
        c is >= 0xe00 and < 0xf00 && !marksWords
        || c >= 0x2e80
            && (
                c < 0xac00
                || c is >= 0xf900 and < 0xfb00 or >= 0xfe30 and < 0xfe50 or >= 0xff00 and < 0xff61 or >= 0x1f000
            );
}
