namespace Stage;

/// <summary>
/// How a text is laid out. Sizes are in the text's own units; <see cref="ScaleFactor"/> pixels make one.
/// </summary>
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

    /// <summary>More room after each character, in hundredths of the font size.</summary>
    public float CharacterSpacing { get; set; }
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

/// <summary>Which characters own vertices. Both layouts end with four vertices that are never drawn.</summary>
public enum TextLayout
{
    /// <summary>
    /// Four for every character that fits, in order, tags, spaces and line feeds included (zero-size quads).
    /// </summary>
    Full,

    /// <summary>
    /// None for spaces and the characters of tags; a line feed owns four; each quad tag with material=1 owns four at
    /// the end, in the order of the tags.
    /// </summary>
    Compact,
}
