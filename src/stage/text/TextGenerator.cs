using System.Runtime.InteropServices;
using Stage.Graphics;

namespace Stage;

/// <summary>
/// Lays out a text as quads, with the corners top left, top right, bottom right, bottom left. Results are in pixels
/// with y up; divide by <see cref="TextSettings.ScaleFactor"/> for local units. The last layout is cached.
/// </summary>
public sealed partial class TextGenerator
{
    private static readonly TextBlock Block = new();
    private static readonly TextBlock Measured = new();

    [PerHost]
    private static (string Text, TextSettings Settings)? lastMeasured;

    private readonly List<UiVertex> vertices = [];
    private readonly List<TextCharacter> characters = [];
    private readonly List<TextLine> lines = [];
    private readonly List<int> firstVertices = [];
    private readonly Dictionary<int, int> placeholders = [];
    private string? text;
    private TextSettings settings;
    private int atlasVersion;

    /// <summary>The generated vertices, valid until the next layout.</summary>
    public ReadOnlySpan<UiVertex> Vertices => CollectionsMarshal.AsSpan(vertices);

    /// <summary>One per character of the text, then one for the cursor at its end.</summary>
    public ReadOnlySpan<TextCharacter> Characters => CollectionsMarshal.AsSpan(characters);
    public ReadOnlySpan<TextLine> Lines => CollectionsMarshal.AsSpan(lines);

    /// <summary>The number of characters that fit, including the characters of tags.</summary>
    public int VisibleCharacters { get; private set; }

    /// <summary>The size that best fit chose.</summary>
    public int UsedFontSize { get; private set; }

    /// <summary>
    /// Returns the index of the character's first vertex. A character without vertices, such as one that is truncated,
    /// gives the index at which those of the following characters would begin.
    /// </summary>
    public int FirstVertexOf(int character) => firstVertices[Math.Min(character, firstVertices.Count - 1)];

    /// <summary>
    /// In the compact layout, returns the first vertex of the material quad whose tag begins at this character, or -1.
    /// </summary>
    public int PlaceholderOf(int character) => placeholders.GetValueOrDefault(character, -1);

    internal bool IsSpace(int character) => char.IsWhiteSpace(text![character]);

    public void Generate(string? text, in TextSettings settings)
    {
        text ??= "";
        if (text == this.text && atlasVersion == Font.Atlas.Version && settings == this.settings)
            return;
        (this.text, this.settings) = (text, settings);
        Block.Build(text, settings);
        // Rasterizing a new glyph can rebuild the atlas, which invalidates the quads emitted before it.
        do
        {
            atlasVersion = Font.Atlas.Version;
            Emit();
        } while (atlasVersion != Font.Atlas.Version);
    }

    /// <summary>The width that the text takes without wrapping.</summary>
    public float PreferredWidth(string? text, in TextSettings settings) =>
        MathF.Ceiling(Measure(text, settings with { Extents = default, BestFit = false }).Width);

    /// <summary>The height that the text takes in the width of the extents.</summary>
    public float PreferredHeight(string? text, in TextSettings settings) =>
        MathF.Ceiling(Measure(text, settings with { Extents = new(settings.Extents.X, 0f), BestFit = false }).Height);

    private static TextBlock Measure(string? text, in TextSettings settings)
    {
        if (lastMeasured is not { } last || last.Text != text || last.Settings != settings)
        {
            Measured.Build(text ?? "", settings);
            lastMeasured = (text ?? "", settings);
        }
        return Measured;
    }

    /// <summary>Discards the cached layout.</summary>
    public void Invalidate() => text = null;

    private void Emit()
    {
        vertices.Clear();
        characters.Clear();
        lines.Clear();
        firstVertices.Clear();
        placeholders.Clear();
        UsedFontSize = Block.FontSize;
        ReadOnlySpan<TextBlock.Line> all = Block.Lines;
        ReadOnlySpan<TextBlock.Unit> units = Block.Units;
        Vector2 room = settings.Extents * settings.ScaleFactor;
        int shown = VisibleLines(all, room.Y);
        VisibleCharacters = Math.Min(all[shown - 1].End, units.Length - 1);

        float left = -settings.Pivot.X * room.X;
        float top = (1f - settings.Pivot.Y) * room.Y;
        float height = all[shown - 1].Top + all[shown - 1].Height;
        int column = (int)settings.Anchor % 3;
        int row = (int)settings.Anchor / 3;
        (float inkTop, float inkBottom) = settings.AlignByGeometry ? Ink(all[..shown], units) : (0f, -height);
        top -= row switch
        {
            0 => inkTop,
            1 => (room.Y + inkTop + inkBottom) / 2f,
            _ => room.Y + inkBottom,
        };

        Vector2 end = default;
        for (int l = 0; l < all.Length; l++)
        {
            ref readonly TextBlock.Line line = ref all[l];
            float x = left + (room.X - line.Width) * column / 2f;
            float lineTop = top - line.Top;
            if (settings.AlignByGeometry && l < shown)
                x -= SideBearings(line, units, column);
            float baseline = MathF.Round(lineTop - line.Ascent);
            if (l < shown)
                lines.Add(new(line.First, lineTop, line.Height));
            int forwardEnd = settings.RightToLeft ? line.First : line.End;
            float forwardLeft = x;
            for (int i = line.First; i < line.End; i++)
            {
                ref readonly TextBlock.Unit unit = ref units[i];
                if (i >= forwardEnd && (forwardEnd = ReadingOrder.EndOfForward(units, i, line.End)) > i)
                    forwardLeft = x + line.Width - units[forwardEnd - 1].X - units[forwardEnd - 1].Advance - unit.X;
                bool isForward = i < forwardEnd;
                float pen = isForward ? forwardLeft + unit.X : x + line.Width - unit.X - unit.Advance;
                characters.Add(
                    new(new(isForward ? pen : pen + unit.Advance, lineTop), unit.Advance)
                    {
                        IsHidden = unit.Kind == TextBlock.Kind.Hidden,
                        IsRightToLeft = !isForward,
                    }
                );
                end = new(MathF.Round(pen), baseline);
                firstVertices.Add(vertices.Count);
                if (i < VisibleCharacters && OwnsVertices(unit))
                    AddQuad(isForward ? unit : ReadingOrder.Mirrored(unit), pen, baseline);
            }
        }
        if (settings.Layout == TextLayout.Compact)
            AddMaterialQuads(shown);
        AddEmpty(end);
    }

    /// <summary>The first line is always visible, even if it does not fit.</summary>
    private int VisibleLines(ReadOnlySpan<TextBlock.Line> all, float room)
    {
        int shown = all.Length;
        if (settings.Vertical == VerticalWrap.Truncate && room > 0f)
            while (shown > 1 && all[shown - 1].Top + all[shown - 1].Height > room + 0.5f)
                shown--;
        return shown;
    }

    private bool OwnsVertices(in TextBlock.Unit unit) =>
        settings.Layout == TextLayout.Full
        || unit is { Kind: not TextBlock.Kind.Quad, CodePoint: not (' ' or TextBlock.OfTag) };

    private void AddQuad(in TextBlock.Unit unit, float x, float baseline)
    {
        if (unit.Kind == TextBlock.Kind.Quad)
            AddBox(x, baseline, unit);
        else if (unit.Kind == TextBlock.Kind.Glyph && Find(unit, x, out float pen) is { } glyph)
        {
            float l = pen + glyph.Left;
            float r = l + glyph.Width;
            float t = baseline + glyph.Above;
            float b = t - glyph.Height;
            Color32 color = glyph.IsColored ? new(255, 255, 255, unit.Color.A) : unit.Color;
            Add(l, t, color, glyph.UMin, glyph.VMax);
            Add(r, t, color, glyph.UMax, glyph.VMax);
            Add(r, b, color, glyph.UMax, glyph.VMin);
            Add(l, b, color, glyph.UMin, glyph.VMin);
        }
        else
            AddEmpty(new(MathF.Round(x), baseline));
    }

    /// <summary>
    /// Small glyphs are rasterized at quarter-pixel offsets to keep their spacing even. Quads are always aligned to
    /// whole pixels.
    /// </summary>
    private static Glyph? Find(in TextBlock.Unit unit, float x, out float pen)
    {
        float quarters = unit.Size < 32f ? MathF.Round(x * 4f) : MathF.Round(x) * 4f;
        pen = MathF.Floor(quarters / 4f);
        return Font.Atlas.Find(unit.Face, unit.Glyph, unit.Size, (int)(quarters - pen * 4f));
    }

    private void AddBox(float x, float baseline, in TextBlock.Unit unit)
    {
        // The corner of the atlas is transparent, so the placeholder quad itself is invisible.
        Add(x, baseline + unit.Ascent, unit.Color, 0f, 0f);
        Add(x + unit.Advance, baseline + unit.Ascent, unit.Color, 0f, 0f);
        Add(x + unit.Advance, baseline - unit.Descent, unit.Color, 0f, 0f);
        Add(x, baseline - unit.Descent, unit.Color, 0f, 0f);
    }

    private void AddEmpty(Vector2 at)
    {
        for (int i = 0; i < 4; i++)
            Add(at.X, at.Y, settings.Color, 0f, 0f);
    }

    private void Add(float x, float y, Color32 color, float u, float v) =>
        vertices.Add(
            new()
            {
                Position = new(x, y, 0f),
                Color = color,
                Uv0 = new(u, v, 0f, 0f),
                Normal = new(0f, 0f, -1f),
                Tangent = new(1f, 0f, 0f, -1f),
            }
        );

    private void AddMaterialQuads(int shownLines)
    {
        ReadOnlySpan<TextBlock.Unit> units = Block.Units;
        for (int i = 0; i < units.Length; i++)
        {
            if (units[i] is not { Kind: TextBlock.Kind.Quad, IsMaterialQuad: true })
                continue;
            placeholders[i] = vertices.Count;
            Vector2 cursor = characters[i].Cursor;
            if (i >= VisibleCharacters)
            {
                AddEmpty(cursor);
                continue;
            }
            int line = shownLines - 1;
            while (Block.Lines[line].First > i)
                line--;
            AddBox(cursor.X, MathF.Round(cursor.Y - Block.Lines[line].Ascent), units[i]);
        }
    }

    /// <summary>Returns the vertical bounds of the visible glyphs, measured from the top of the block.</summary>
    private static (float Top, float Bottom) Ink(ReadOnlySpan<TextBlock.Line> shown, ReadOnlySpan<TextBlock.Unit> units)
    {
        float top = float.NegativeInfinity;
        float bottom = float.PositiveInfinity;
        foreach (ref readonly TextBlock.Line line in shown)
            for (int i = line.First; i < line.End; i++)
            {
                if (!InkOf(units[i], out _, out _, out float above, out float below))
                    continue;
                top = MathF.Max(top, above - line.Top - line.Ascent);
                bottom = MathF.Min(bottom, below - line.Top - line.Ascent);
            }
        return top >= bottom ? (top, bottom) : (0f, 0f);
    }

    private static bool InkOf(in TextBlock.Unit unit, out float left, out float right, out float above, out float below)
    {
        left = 0f;
        right = unit.Advance;
        above = unit.Ascent;
        below = -unit.Descent;
        if (unit.Kind == TextBlock.Kind.Quad)
            return true;
        if (unit.Kind != TextBlock.Kind.Glyph || Font.Atlas.Find(unit.Face, unit.Glyph, unit.Size, 0) is not { } glyph)
            return false;
        left = glyph.Left + glyph.Padding;
        right = glyph.Left + glyph.Width - glyph.Padding;
        above = glyph.Above - glyph.Padding;
        below = glyph.Above - glyph.Height + glyph.Padding;
        return true;
    }

    /// <summary>Returns the horizontal offset between the line's glyph bounds and its advance-based position.</summary>
    private static float SideBearings(in TextBlock.Line line, ReadOnlySpan<TextBlock.Unit> units, int column)
    {
        float before = 0f;
        float after = 0f;
        bool any = false;
        for (int i = line.First; i < line.End; i++)
        {
            if (!InkOf(units[i], out float left, out float right, out _, out _))
                continue;
            if (!any)
                before = units[i].X + left;
            any = true;
            after = units[i].X + right - line.Width;
        }
        return column switch
        {
            0 => before,
            1 => (before + after) / 2f,
            _ => after,
        };
    }
}

/// <summary>The cursor position before a character, and the character's advance width.</summary>
public readonly record struct TextCharacter(Vector2 Cursor, float Width)
{
    /// <summary>True for characters that show nothing of their own, such as those of tags.</summary>
    public bool IsHidden { get; init; }

    /// <summary>True if the cursor is at the right edge of the character, and the next one is to the left.</summary>
    public bool IsRightToLeft { get; init; }
}

/// <summary>A line: its first character, its top and its height.</summary>
public readonly record struct TextLine(int FirstCharacter, float Top, float Height);
