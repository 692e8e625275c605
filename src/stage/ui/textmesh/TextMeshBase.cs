using Stage;
using Stage.Graphics;
using Stage.UI;

namespace TextMesh;

/// <summary>How to handle text that does not fit its rectangle.</summary>
public enum TextOverflow
{
    Overflow,
    Ellipsis,
    Truncate,

    /// <summary>Shows one page of the text.</summary>
    Page,

    /// <summary>The rest flows into the linked text.</summary>
    Linked,
}

/// <summary>Text with margins, gradients, character spacing and an optional ellipsis.</summary>
public abstract partial class TextMeshBase : TextGraphic
{
    private const string Dots = "...";

    private Vector4 margin;
    private float characterSpacing;
    private float wordSpacing;
    private float paragraphSpacing;
    private FontWeight fontWeight = FontWeight.Regular;
    private bool isRightToLeft;
    private Color faceColor = Color.White;
    private bool enableGradient;
    private VertexGradient gradient = new(Color.White);
    private ColorGradient? preset;
    private TextOverflow overflow;
    private int maxCharacters = int.MaxValue;

    /// <summary>The text with the tags of its style sheet replaced, and the part of it that fits.</summary>
    private string whole = "";
    private string shown = "";

    /// <summary>The margins inside the rectangle: left, top, right, bottom.</summary>
    public Vector4 Margin
    {
        get => margin;
        set => Set(ref margin, value);
    }

    /// <summary>Extra spacing after each character, in hundredths of the font size.</summary>
    public float CharacterSpacing
    {
        get => characterSpacing;
        set => Set(ref characterSpacing, value);
    }

    /// <summary>Extra width of each space, in hundredths of the font size.</summary>
    public float WordSpacing
    {
        get => wordSpacing;
        set => Set(ref wordSpacing, value);
    }

    /// <summary>Extra room after each line feed, in hundredths of the font size.</summary>
    public float ParagraphSpacing
    {
        get => paragraphSpacing;
        set => Set(ref paragraphSpacing, value);
    }
    public FontWeight FontWeight
    {
        get => fontWeight;
        set => Set(ref fontWeight, value);
    }

    /// <summary>
    /// Puts the first character of each line at its right end. Numbers and Latin words still run to the right. Letters are
    /// not joined.
    /// </summary>
    public bool IsRightToLeft
    {
        get => isRightToLeft;
        set => Set(ref isRightToLeft, value);
    }

    /// <summary>Multiplies the colour of the letters, but not that of an outline or a shadow.</summary>
    public Color FaceColor
    {
        get => faceColor;
        set => Set(ref faceColor, value);
    }
    public TextOverflow OverflowMode
    {
        get => overflow;
        set
        {
            if (value != TextOverflow.Linked)
                TakeBack();
            Set(ref overflow, value);
        }
    }

    [NotAuthored]
    public float Alpha
    {
        get => Color.A;
        set => Color = Color.WithAlpha(value);
    }

    [NotAuthored]
    public bool EnableWordWrapping
    {
        get => HorizontalOverflow == HorizontalWrap.Wrap;
        set => HorizontalOverflow = value ? HorizontalWrap.Wrap : HorizontalWrap.Overflow;
    }

    /// <summary>Multiplies the vertex colours by the gradient.</summary>
    public bool EnableVertexGradient
    {
        get => enableGradient;
        set => Set(ref enableGradient, value);
    }
    public VertexGradient ColorGradient
    {
        get => gradient;
        set
        {
            gradient = value;
            SetVerticesDirty();
        }
    }

    /// <summary>A gradient asset that takes precedence over <see cref="ColorGradient"/>.</summary>
    public ColorGradient? ColorGradientPreset
    {
        get => preset;
        set
        {
            preset = value;
            SetVerticesDirty();
        }
    }

    public void SetText(string text) => TextValue = text;

    /// <summary>Puts numbers in the places of {0}, {1} and {2}.</summary>
    public void SetText(string format, float a, float b = 0f, float c = 0f) =>
        TextValue = string.Format(System.Globalization.CultureInfo.InvariantCulture, format, a, b, c);

    /// <summary>Builds the mesh at once instead of before the next drawing, also of a text that is hidden.</summary>
    public virtual void ForceMeshUpdate() => UpdateGeometry();

    /// <summary>The layout of the text as it is now.</summary>
    public TextInfo TextInfo
    {
        get
        {
            LayOut();
            return new(this, shown, CachedTextGenerator);
        }
    }
    public bool IsTextTruncated
    {
        get
        {
            LayOut();
            return shown != whole || CachedTextGenerator.VisibleCharacters < shown.Length;
        }
    }
    public bool IsTextOverflowing =>
        PreferredHeight > RectNode!.Rect.Height
        || HorizontalOverflow == HorizontalWrap.Overflow && PreferredWidth > RectNode.Rect.Width;

    /// <summary>The text without its tags.</summary>
    public string GetParsedText() => SupportRichText ? RichText.Strip(Expand(TextValue)) : TextValue;

    /// <summary>Width and height that a text would take, in at most this width.</summary>
    public Vector2 GetPreferredValues(string text, float width = 0f)
    {
        text = Expand(text);
        TextGenerator measure = CachedTextGeneratorForLayout;
        float wide = measure.PreferredWidth(text, GetGenerationSettings(Vector2.Zero));
        float high = measure.PreferredHeight(text, GetGenerationSettings(new(width, 0f)));
        return new Vector2(wide, high) / PixelsPerUnit + Around;
    }

    /// <summary>The bounds of the glyphs.</summary>
    public Rect TextBounds
    {
        get
        {
            LayOut();
            Rect? bounds = null;
            ReadOnlySpan<UiVertex> quads = CachedTextGenerator.Vertices;
            for (int i = 0; i < quads.Length; i += 4)
            {
                Rect glyph = Rects.Between(
                    quads[i + 3].Position / PixelsPerUnit,
                    quads[i + 1].Position / PixelsPerUnit
                );
                if (glyph.Width > 0f)
                    bounds = bounds is { } so ? Rects.Union(so, glyph) : glyph;
            }
            return bounds is { } all ? new(all.Position + LayoutOrigin, all.Size) : default;
        }
    }

    public Vector2 GetRenderedValues() => TextBounds.Size;

    internal override Rect Area =>
        new(base.Area.Min + new Vector2(margin.X, margin.W), Vector2.Max(Vector2.One, base.Area.Size - Around));
    private Vector2 Around => new(margin.X + margin.Z, margin.Y + margin.W);
    public override float PreferredWidth => Font == null ? 0f : GetPreferredValues(TextValue).X;
    public override float PreferredHeight =>
        Font == null ? 0f : GetPreferredValues(TextValue, MathF.Max(1f, RectNode!.Rect.Width - Around.X)).Y;

    public override TextSettings GetGenerationSettings(Vector2 extents) =>
        base.GetGenerationSettings(extents) with
        {
            CharacterSpacing = characterSpacing,
            WordSpacing = wordSpacing,
            ParagraphSpacing = paragraphSpacing,
            Weight = fontWeight,
            RightToLeft = isRightToLeft,
        };

    private void LayOut()
    {
        if (Font == null)
            return;
        TextSettings settings = GetGenerationSettings(Area.Size) with
        {
            Vertical = overflow == TextOverflow.Overflow ? VerticalWrap.Overflow : VerticalWrap.Truncate,
        };
        whole = Expand(TextValue);
        shown = Fit(whole, settings);
        Generate(shown, settings);
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (Font == null)
            return;
        LayOut();
        (int from, int end) = Visible();
        ReadOnlySpan<UiVertex> glyphs = CachedTextGenerator.Vertices[..^4];
        from = Math.Min(from * 4, glyphs.Length);
        AddGlyphs(mesh, glyphs[from..Math.Clamp(end * 4, from, glyphs.Length)], 0);
        ShowPictures(from / 4, end);
        if (faceColor != Color.White)
            Tint(mesh.Vertices, new(faceColor));
        if (enableGradient)
            Tint(mesh.Vertices, preset == null ? gradient : preset.Corners);
    }

    private static void Tint(Span<UiVertex> vertices, VertexGradient colors)
    {
        ReadOnlySpan<Color> corners = [colors.TopLeft, colors.TopRight, colors.BottomRight, colors.BottomLeft];
        for (int i = 0; i < vertices.Length; i++)
            vertices[i].Color = (Color)vertices[i].Color * corners[i % 4];
    }

    /// <summary>Returns the longest prefix that fits with an ellipsis appended, at the smallest size of a best fit.</summary>
    private string Shortened(string text, TextSettings settings)
    {
        if (settings.BestFit)
            (settings.FontSize, settings.BestFit) = (Math.Max(1, settings.MinSize), false);
        if (Fits(text, settings))
            return text;
        int low = 0;
        int high = text.Length;
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            if (Fits(RichText.Beginning(text, middle, SupportRichText) + Dots, settings))
                low = middle;
            else
                high = middle - 1;
        }
        return RichText.Beginning(text, low, SupportRichText).TrimEnd() + Dots;
    }

    private bool Fits(string text, in TextSettings settings)
    {
        TextGenerator measure = CachedTextGeneratorForLayout;
        float scale = PixelsPerUnit;
        return measure.PreferredHeight(text, settings) <= settings.Extents.Y * scale + 1f
            && (
                settings.Horizontal == HorizontalWrap.Wrap
                || measure.PreferredWidth(text, settings) <= settings.Extents.X * scale + 1f
            );
    }
}
