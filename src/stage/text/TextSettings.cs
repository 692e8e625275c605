namespace Stage;

/// <summary>
/// The settings for a text layout. Sizes are in local units; one unit is <see cref="ScaleFactor"/> pixels.
/// </summary>
public record struct TextSettings()
{
    public Font? Font { get; set; }
    public int FontSize { get; set; } = 14;
    public FontStyle Style { get; set; }
    public Color Color { get; set; } = Color.White;

    /// <summary>The size of the rectangle. Zero means unbounded.</summary>
    public Vector2 Extents { get; set; }

    /// <summary>The point of the rectangle that positions are measured from.</summary>
    public Vector2 Pivot { get; set; }
    public TextAnchor Anchor { get; set; }
    public float LineSpacing { get; set; } = 1f;

    /// <summary>Extra spacing after each character, in hundredths of the font size.</summary>
    public float CharacterSpacing { get; set; }

    /// <summary>Extra width of each space, and extra room after each line feed, in hundredths of the font size.</summary>
    public float WordSpacing { get; set; }
    public float ParagraphSpacing { get; set; }
    public FontWeight Weight { get; set; } = FontWeight.Regular;

    /// <summary>Puts the first character of each line at its right end. Numbers and Latin words still run to the right.</summary>
    public bool RightToLeft { get; set; }
    public bool RichText { get; set; } = true;

    /// <summary>Uses the largest size from <see cref="MinSize"/> to <see cref="MaxSize"/> that fits.</summary>
    public bool BestFit { get; set; }
    public int MinSize { get; set; } = 10;
    public int MaxSize { get; set; } = 40;
    public HorizontalWrap Horizontal { get; set; }
    public VerticalWrap Vertical { get; set; }

    /// <summary>Aligns by the glyph bounds instead of by advance width and line height.</summary>
    public bool AlignByGeometry { get; set; }
    public float ScaleFactor { get; set; } = 1f;
    public TextLayout Layout { get; set; }
}

/// <summary>Which characters own vertices. Both layouts end with four vertices that are never drawn.</summary>
public enum TextLayout
{
    /// <summary>
    /// Four vertices for every visible character, in order. Tags, spaces and line feeds get zero-size quads.
    /// </summary>
    Full,

    /// <summary>
    /// No vertices for spaces and tag characters, but four for a line feed. Each quad tag with material=1 gets four
    /// vertices at the end of the list, in tag order.
    /// </summary>
    Compact,
}
