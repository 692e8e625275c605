using System.Runtime.InteropServices;
using Stage.Graphics;
using Stage.UI;

namespace VQ.UI;

/// <summary>
/// A text effect that colours the four corners of each glyph, adds letter and line spacing, and draws underlines. It
/// expects one quad per character, so it must come before effects that add quads.
/// </summary>
public class VQ_NewGradient : MeshEffect
{
    /// <summary>Underlines sample the solid centre of this glyph, so they need no texture of their own.</summary>
    private const char UnderlineGlyph = '*';

    private readonly List<UiVertex> stream = [];

    /// <summary>For each character, how many letters come before it. Tags have none.</summary>
    private readonly List<int> lettersBefore = [];
    private Text? text;

    public bool useGradientColor = true;

    // The top left, top right, bottom left and bottom right colours.
    public Color32 gradientColor1 = Color.White;
    public Color32 gradientColor2 = Color.White;
    public Color32 gradientColor3 = Color.White;
    public Color32 gradientColor4 = Color.White;

    /// <summary>Whether <see cref="wordSpace"/> and <see cref="lineSpace"/> are applied.</summary>
    public bool useAlign;
    public float wordSpace;

    /// <summary>The offset per line. Positive values move later lines up.</summary>
    public float lineSpace;
    public bool useUnderline;

    /// <summary>Whether an underline stops before a line feed at its end.</summary>
    public bool ignoreBreakSign = true;

    /// <summary>The thickness of an underline.</summary>
    public float lineHeight { get; set; } = 1.5f;

    /// <summary>Whether an underline is centred on the bottom of its line instead of hanging below it.</summary>
    public bool lineHeightJustify = true;

    /// <summary>Moves underlines down, in generator pixels.</summary>
    public float lineOffset;
    public Color32 lineColor = Color.White;

    /// <summary>Draws the line through the middle of the text instead of under it.</summary>
    public bool lineAlignToMiddle;
    public bool useCustomLineIndexArray;

    /// <summary>The inclusive ranges of characters to underline.</summary>
    public Vector2Int[] customLineIndexArray = [];

    private TextGenerator Layout => text!.CachedTextGenerator;

    protected override void WhenCreated()
    {
        text = GetComponent<Text>();
        if (text != null)
            text.AddDirtyMaterialListener(RequestUnderlineGlyph);
    }

    protected override void WhenDestroyed()
    {
        if (text != null)
            text.RemoveDirtyMaterialListener(RequestUnderlineGlyph);
    }

    private void RequestUnderlineGlyph()
    {
        if (text!.Font != null)
            text.Font.GetCharacter(UnderlineGlyph, out _, text.FontSize, text.FontStyle);
    }

    public override void ModifyMesh(UiMesh mesh)
    {
        if (!IsActive() || !(useUnderline || useAlign || useGradientColor))
            return;
        if (text == null || text.Font == null || text.RectNode!.Rect is not { Width: > 0f, Height: > 0f })
            return;
        mesh.GetStream(stream);
        CountLetters();
        if (useGradientColor)
            ApplyColors();
        if (useAlign)
            ApplySpacing();
        if (useUnderline && useCustomLineIndexArray)
            DrawCustomLine();
        else if (useUnderline)
            DrawAllLinesLine();
        mesh.SetStream(stream);
    }

    private void CountLetters()
    {
        lettersBefore.Clear();
        int letters = 0;
        foreach (TextCharacter character in Layout.Characters)
        {
            lettersBefore.Add(letters);
            letters += character.IsHidden ? 0 : 1;
        }
    }

    /// <summary>The letter spacing between the start of a line and a character.</summary>
    private float SpacingBefore(int character, int lineStart) =>
        useAlign ? wordSpace * (lettersBefore[character] - lettersBefore[lineStart]) : 0f;

    private void ApplyColors()
    {
        ReadOnlySpan<Color32> colors =
        [
            gradientColor1,
            gradientColor2,
            gradientColor4,
            gradientColor4,
            gradientColor3,
            gradientColor1,
        ];
        Span<UiVertex> vertices = CollectionsMarshal.AsSpan(stream);
        for (int i = 0; i < vertices.Length; i++)
            vertices[i].Color = colors[i % 6];
    }

    private void ApplySpacing()
    {
        Span<UiVertex> vertices = CollectionsMarshal.AsSpan(stream);
        for (int quad = 0; quad < vertices.Length / 6; quad++)
        {
            int line = GetCharInLineIndex(quad);
            if (line < 0)
                continue;
            Vector3 shift = new(SpacingBefore(quad, Layout.Lines[line].FirstCharacter), lineSpace * line, 0f);
            foreach (ref UiVertex vertex in vertices.Slice(quad * 6, 6))
                vertex.Position += shift;
        }
    }

    /// <summary>Returns the line that holds the character, or -1.</summary>
    private int GetCharInLineIndex(int character)
    {
        int line = character < Layout.Characters.Length ? Layout.Lines.Length - 1 : -1;
        while (line >= 0 && character < Layout.Lines[line].FirstCharacter)
            line--;
        return line;
    }

    private void DrawAllLinesLine() => Underline(0, Layout.VisibleCharacters - 1);

    private void DrawCustomLine()
    {
        foreach (Vector2Int range in customLineIndexArray)
            Underline(Math.Min(range.X, range.Y), Math.Max(range.X, range.Y));
    }

    /// <summary>Underlines the visible part of an inclusive range of characters, line by line.</summary>
    private void Underline(int first, int last)
    {
        Vector2 uv = GetUnderlineCharUV();
        ReadOnlySpan<TextLine> lines = Layout.Lines;
        for (int line = 0; line < lines.Length; line++)
        {
            int lineStart = lines[line].FirstCharacter;
            int lineEnd = line + 1 < lines.Length ? lines[line + 1].FirstCharacter : Layout.VisibleCharacters;
            AddUnderlineVertTriangle(
                Math.Max(first, lineStart),
                Math.Min(last, lineEnd - 1),
                lineStart,
                GetLineBottomY(line),
                uv
            );
        }
    }

    private float GetLineBottomY(int line)
    {
        TextLine metrics = Layout.Lines[line];
        float pixels = metrics.Top - (lineAlignToMiddle ? metrics.Height / 2f : metrics.Height) - lineOffset;
        return pixels / text!.PixelsPerUnit + (useAlign ? lineSpace * line : 0f);
    }

    private Vector2 GetUnderlineCharUV()
    {
        if (text!.Font!.GetCharacter(UnderlineGlyph, out GlyphInfo glyph, text.FontSize, text.FontStyle))
            return (glyph.UvTopLeft + glyph.UvTopRight + glyph.UvBottomRight + glyph.UvBottomLeft) / 4f;
        DebugLog.Warn("GetCharacterInfo failed");
        return Vector2.Zero;
    }

    private void AddUnderlineVertTriangle(int start, int end, int lineStart, float bottomY, Vector2 uv)
    {
        if (ignoreBreakSign && text!.TextValue.ElementAtOrDefault(end) == '\n')
            end--;
        if (end < start)
            return;
        float unit = 1f / text!.PixelsPerUnit;
        float left = CursorX(start);
        float right = CursorX(end) + Layout.Characters[end].Width * unit;
        float top = bottomY + (lineHeightJustify ? lineHeight / 2f : 0f);
        float bottom = top - lineHeight;
        ReadOnlySpan<Vector2> corners =
        [
            new(left, top),
            new(right, top),
            new(right, bottom),
            new(left, top),
            new(right, bottom),
            new(left, bottom),
        ];
        foreach (Vector2 corner in corners)
            stream.Add(
                UiMesh.DefaultVertex with
                {
                    Position = corner,
                    Color = lineColor,
                    Uv0 = new(uv.X, uv.Y, 0f, 0f),
                }
            );

        float CursorX(int character) =>
            Layout.Characters[character].Cursor.X * unit + SpacingBefore(character, lineStart);
    }
}
