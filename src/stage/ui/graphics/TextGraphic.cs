using Stage.Graphics;

namespace Stage.UI;

/// <summary>The base of all graphics that show text.</summary>
public abstract class TextGraphic : MaskableGraphic, ILayoutElement
{
    private readonly TextGenerator generator = new();
    private readonly TextGenerator measuring = new();
    private string text = "";
    private Font? font;
    private int fontSize = 14;
    private int minSize = 10;
    private int maxSize = 40;
    private FontStyle fontStyle;
    private TextAnchor alignment;
    private bool richText = true;
    private bool bestFit;
    private bool alignByGeometry;
    private HorizontalWrap horizontalOverflow;
    private VerticalWrap verticalOverflow;
    private float lineSpacing = 1f;
    private float nodeScale = 1f;

    protected TextGraphic() => Renderer.SnapsToPixels = Renderer.DependsOnScale = true;

    /// <summary>
    /// While true, an atlas rebuild does not mark the mesh dirty. It is set during the text's own rebuild.
    /// </summary>
    protected bool IgnoresFontTexture { get; set; }

    public virtual string TextValue
    {
        get => text;
        set
        {
            value ??= "";
            if (text == value)
                return;
            text = value;
            Changed();
        }
    }

    public Font? Font
    {
        get => font;
        set
        {
            if (ReferenceEquals(font, value))
                return;
            font = value;
            SetAllDirty();
        }
    }

    public int FontSize
    {
        get => fontSize;
        set => Set(ref fontSize, value);
    }
    public FontStyle FontStyle
    {
        get => fontStyle;
        set => Set(ref fontStyle, value);
    }
    public TextAnchor Alignment
    {
        get => alignment;
        set => Set(ref alignment, value);
    }

    /// <summary>Aligns by the glyph bounds instead of by advance width and line height.</summary>
    public bool AlignByGeometry
    {
        get => alignByGeometry;
        set => Set(ref alignByGeometry, value);
    }
    public bool SupportRichText
    {
        get => richText;
        set => Set(ref richText, value);
    }

    /// <summary>Uses the largest font size between the minimum and maximum that fits the rectangle.</summary>
    public bool ResizeTextForBestFit
    {
        get => bestFit;
        set => Set(ref bestFit, value);
    }
    public int ResizeTextMinSize
    {
        get => minSize;
        set => Set(ref minSize, value);
    }
    public int ResizeTextMaxSize
    {
        get => maxSize;
        set => Set(ref maxSize, value);
    }
    public HorizontalWrap HorizontalOverflow
    {
        get => horizontalOverflow;
        set => Set(ref horizontalOverflow, value);
    }
    public VerticalWrap VerticalOverflow
    {
        get => verticalOverflow;
        set => Set(ref verticalOverflow, value);
    }
    public float LineSpacing
    {
        get => lineSpacing;
        set => Set(ref lineSpacing, value);
    }

    /// <summary>The generator that holds the displayed layout.</summary>
    public TextGenerator CachedTextGenerator => generator;

    /// <summary>The generator that is used to measure preferred sizes.</summary>
    public TextGenerator CachedTextGeneratorForLayout => measuring;

    /// <summary>Screen pixels per local unit. Glyphs are rasterized at this scale to stay sharp.</summary>
    public virtual float PixelsPerUnit =>
        (Canvas is var canvas && canvas != null ? canvas.ScaleFactor : 1f) * nodeScale;

    public override Texture? MainTexture => Font.Texture;

    private void Changed()
    {
        SetVerticesDirty();
        SetLayoutDirty();
    }

    private protected void Set<T>(ref T field, T value)
        where T : struct
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Changed();
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        Font.TextureRebuilt += WhenFontTextureRebuilt;
    }

    protected override void WhenDisabled()
    {
        Font.TextureRebuilt -= WhenFontTextureRebuilt;
        base.WhenDisabled();
    }

    protected internal override void WhenCanvasChanged()
    {
        base.WhenCanvasChanged();
        Changed();
    }

    internal override void WhenScaleSettled(float scale)
    {
        scale = MathF.Min(MathF.Round(scale, 3), 4f);
        // A text scaled to nearly zero is about to be animated larger, so keep its current glyphs.
        if (scale == nodeScale || scale < 0.15f)
            return;
        nodeScale = scale;
        Changed();
    }

    private void WhenFontTextureRebuilt()
    {
        if (!IsActive())
            return;
        SetMaterialDirty();
        if (IgnoresFontTexture)
            return;
        generator.Invalidate();
        // Overrides may rebuild at once, which would disturb the layout that is asking for a new glyph just now.
        base.SetVerticesDirty();
    }

    /// <summary>The settings that this text is laid out with, in a rectangle of this size.</summary>
    public virtual TextSettings GetGenerationSettings(Vector2 extents) =>
        new()
        {
            Font = font,
            FontSize = fontSize,
            Style = fontStyle,
            Color = Color,
            Extents = extents,
            Pivot = RectNode!.Pivot,
            Anchor = alignment,
            LineSpacing = lineSpacing,
            RichText = richText,
            BestFit = bestFit,
            MinSize = minSize,
            MaxSize = maxSize,
            Horizontal = horizontalOverflow,
            Vertical = verticalOverflow,
            AlignByGeometry = alignByGeometry,
            ScaleFactor = PixelsPerUnit,
        };

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (font == null)
            return;
        Generate(text, GetGenerationSettings(Area.Size));
        AddGlyphs(mesh, generator.Vertices, 4);
    }

    /// <summary>Replaces the tags that only this text knows with those of every text.</summary>
    internal virtual string Expand(string text) => text;

    /// <summary>The part of the rectangle that the text is laid out in.</summary>
    internal virtual Rect Area => RectNode!.Rect;

    /// <summary>The origin of the layout in local space, snapped to a whole pixel.</summary>
    internal Vector2 LayoutOrigin
    {
        get
        {
            Vector2 pixels = (Area.Min + Area.Size * RectNode!.Pivot) * PixelsPerUnit;
            return new Vector2(MathF.Round(pixels.X), MathF.Round(pixels.Y)) / PixelsPerUnit;
        }
    }

    /// <summary>Lays out the text without reacting to the atlas rebuilds that this may cause.</summary>
    protected void Generate(string shown, in TextSettings settings)
    {
        IgnoresFontTexture = true;
        try
        {
            generator.Generate(shown, settings);
        }
        finally
        {
            IgnoresFontTexture = false;
        }
    }

    /// <summary>
    /// Converts generated quads to local units and adds them to the mesh, omitting the trailing vertices.
    /// </summary>
    protected void AddGlyphs(UiMesh mesh, ReadOnlySpan<UiVertex> vertices, int withoutLast)
    {
        float unit = 1f / PixelsPerUnit;
        Vector3 shift = LayoutOrigin;
        Span<UiVertex> corners = stackalloc UiVertex[4];
        for (int i = 0; i + 4 <= vertices.Length - withoutLast; i += 4)
        {
            vertices.Slice(i, 4).CopyTo(corners);
            foreach (ref UiVertex corner in corners)
                corner.Position = corner.Position * unit + shift;
            mesh.AddQuad(corners);
        }
    }

    public virtual void MeasureHorizontal() { }

    public virtual void MeasureVertical() { }

    public virtual float MinWidth => 0f;
    public virtual float MinHeight => 0f;
    public virtual float FlexibleWidth => -1f;
    public virtual float FlexibleHeight => -1f;
    public virtual int LayoutPriority => 0;
    public virtual float PreferredWidth =>
        font == null ? 0f : measuring.PreferredWidth(text, GetGenerationSettings(Vector2.Zero)) / PixelsPerUnit;
    public virtual float PreferredHeight =>
        font == null
            ? 0f
            : measuring.PreferredHeight(text, GetGenerationSettings(new(RectNode!.Rect.Width, 0f))) / PixelsPerUnit;
}
