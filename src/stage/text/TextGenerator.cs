using Stage.Graphics;

namespace Stage;

/// <summary>Which characters own vertices.</summary>
public enum TextLayout
{
    /// <summary>Four for every character of the text in order, tags, spaces and line feeds included (zero-size quads), then four that
    /// are never drawn.</summary>
    Full,
    /// <summary>None for spaces and the characters of tags; a line feed owns four; each quad tag with material=1 owns four at the
    /// end, in the order of the tags.</summary>
    Compact,
}

/// <summary>How a text is laid out. Sizes are in the text's own units; <see cref="ScaleFactor"/> pixels make one.</summary>
public record struct TextSettings()
{
    public Font? Font { get; set; }
    public int FontSize { get; set; } = 14;
    public FontStyle Style { get; set; }
    public Color Color { get; set; } = Color.White;
    /// <summary>The rectangle's size; zero: unbounded.</summary>
    public Vector2 Extents { get; set; }
    /// <summary>The point of the rectangle that positions are measured from.</summary>
    public Vector2 Pivot { get; set; }
    public TextAnchor Anchor { get; set; }
    public float LineSpacing { get; set; } = 1f;
    public bool RichText { get; set; } = true;
    /// <summary>Takes the largest size between the two below that fits.</summary>
    public bool BestFit { get; set; }
    public int MinSize { get; set; } = 10;
    public int MaxSize { get; set; } = 40;
    public HorizontalWrap Horizontal { get; set; }
    public VerticalWrap Vertical { get; set; }
    /// <summary>Aligns by what is drawn instead of by advance and line height.</summary>
    public bool AlignByGeometry { get; set; }
    public float ScaleFactor { get; set; } = 1f;
    public TextLayout Layout { get; set; }
}

/// <summary>Where the cursor stands before a character, and how far the character moves it.</summary>
public readonly record struct TextCharacter(Vector2 Cursor, float Width);

/// <summary>A line: its first character, its top and its height.</summary>
public readonly record struct TextLine(int FirstCharacter, float Top, float Height);

/// <summary>Lays a text out into quads: corners top left, top right, bottom right, bottom left. All results are in pixels, y up;
/// divide by <see cref="TextSettings.ScaleFactor"/> for the text's own units. The same text with the same settings is not laid out again.</summary>
public sealed class TextGenerator
{
    /// <summary>Valid until the next call.</summary>
    public ReadOnlySpan<UiVertex> Vertices => throw new NotImplementedException();
    /// <summary>One per character of the text, then one for the cursor at its end.</summary>
    public ReadOnlySpan<TextCharacter> Characters => throw new NotImplementedException();
    public ReadOnlySpan<TextLine> Lines => throw new NotImplementedException();
    /// <summary>How many characters fit, tags included.</summary>
    public int VisibleCharacters => throw new NotImplementedException();
    /// <summary>The size that best fit chose.</summary>
    public int UsedFontSize => throw new NotImplementedException();

    public void Generate(string? text, in TextSettings settings) => throw new NotImplementedException();

    /// <summary>The width that the text takes without wrapping.</summary>
    public float PreferredWidth(string? text, in TextSettings settings) => throw new NotImplementedException();

    /// <summary>The height that the text takes in the width of the extents.</summary>
    public float PreferredHeight(string? text, in TextSettings settings) => throw new NotImplementedException();

    /// <summary>Lays out again next time, even the same text.</summary>
    public void Invalidate() => throw new NotImplementedException();
}
