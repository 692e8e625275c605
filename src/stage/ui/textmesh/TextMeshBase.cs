using Stage;
using Stage.Graphics;
using Stage.UI;

namespace TextMesh;

/// <summary>What happens to text that its rectangle does not hold.</summary>
public enum TextOverflow { Overflow, Ellipsis, Truncate }

/// <summary>Text with margins, gradients, spacing between its characters, and dots where it is cut.</summary>
public abstract class TextMeshBase : TextGraphic
{
    private const string Dots = "...";

    private Vector4 margin;
    private float characterSpacing;
    private bool enableGradient;
    private VertexGradient gradient = new(Color.White);
    private ColorGradient? preset;
    private TextOverflow overflow;
    private int mostCharacters = int.MaxValue;
    private string shown = "";

    /// <summary>Draws the text in from its rectangle: left, top, right, bottom.</summary>
    public Vector4 Margin { get => margin; set => Set(ref margin, value); }
    /// <summary>More room after each character, in hundredths of the font size.</summary>
    public float CharacterSpacing { get => characterSpacing; set => Set(ref characterSpacing, value); }
    public TextOverflow OverflowMode { get => overflow; set => Set(ref overflow, value); }
    /// <summary>Later characters stay hidden, as when a text is written out letter by letter.</summary>
    public int MaxVisibleCharacters { get => mostCharacters; set => Set(ref mostCharacters, Math.Max(0, value)); }

    /// <summary>Multiplies the colours with those below.</summary>
    public bool EnableVertexGradient { get => enableGradient; set => Set(ref enableGradient, value); }
    public VertexGradient ColorGradient { get => gradient; set { gradient = value; SetVerticesDirty(); } }
    /// <summary>Goes before the colours above.</summary>
    public ColorGradient? ColorGradientPreset { get => preset; set { preset = value; SetVerticesDirty(); } }

    private void Set<T>(ref T field, T value) where T : struct
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        SetVerticesDirty();
        SetLayoutDirty();
    }

    public void SetText(string text) => TextValue = text;
    /// <summary>Puts numbers in the places of {0}, {1} and {2}.</summary>
    public void SetText(string format, float a, float b = 0f, float c = 0f) => TextValue = string.Format(System.Globalization.CultureInfo.InvariantCulture, format, a, b, c);

    /// <summary>Lays the text out at once instead of before the next drawing.</summary>
    public virtual void ForceMeshUpdate() { SetVerticesDirty(); Rebuild(RebuildStage.PreRender); }

    /// <summary>The layout that is shown.</summary>
    public TextInfo TextInfo => new(this, shown, CachedTextGenerator);
    public bool IsTextTruncated => shown != TextValue || CachedTextGenerator.VisibleCharacters < shown.Length;
    public bool IsTextOverflowing => PreferredHeight > RectNode!.Rect.Height || HorizontalOverflow == HorizontalWrap.Overflow && PreferredWidth > RectNode.Rect.Width;

    /// <summary>The text without its tags.</summary>
    public string GetParsedText() => SupportRichText ? RichText.Strip(TextValue) : TextValue;

    /// <summary>Width and height that a text would take, in at most this width.</summary>
    public Vector2 GetPreferredValues(string text, float width = 0f) => new Vector2(CachedTextGeneratorForLayout.PreferredWidth(text, GetGenerationSettings(Vector2.Zero)),
        CachedTextGeneratorForLayout.PreferredHeight(text, GetGenerationSettings(new(width, 0f)))) / PixelsPerUnit + Around;

    private Vector2 Around => new(margin.X + margin.Z, margin.Y + margin.W);
    public override float PreferredWidth => base.PreferredWidth + Around.X;
    public override float PreferredHeight => Font == null ? 0f : GetPreferredValues(TextValue, MathF.Max(1f, RectNode!.Rect.Width - Around.X)).Y;

    public override TextSettings GetGenerationSettings(Vector2 extents) => base.GetGenerationSettings(extents) with { CharacterSpacing = characterSpacing };

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        if (Font == null) return;
        Rect rect = RectNode!.Rect;
        Vector2 size = Vector2.Max(Vector2.One, rect.Size - Around);
        TextSettings settings = GetGenerationSettings(size) with { Vertical = overflow == TextOverflow.Overflow ? VerticalWrap.Overflow : VerticalWrap.Truncate };
        shown = overflow == TextOverflow.Ellipsis ? Shortened(TextValue, settings) : TextValue;
        Generate(shown, settings);
        int most = (int)Math.Min(CachedTextGenerator.Vertices.Length, (long)mostCharacters * 4 + 4);
        AddGlyphs(mesh, CachedTextGenerator.Vertices[..most], 4);

        // The layout counts from the pivot of the smaller rectangle.
        Vector3 shift = new Vector2(rect.X + margin.X + size.X * settings.Pivot.X, rect.Y + margin.W + size.Y * settings.Pivot.Y);
        Span<UiVertex> vertices = mesh.Vertices;
        VertexGradient colors = preset == null ? gradient : new(preset.TopLeft, preset.TopRight, preset.BottomLeft, preset.BottomRight);
        for (int i = 0; i < vertices.Length; i++)
        {
            vertices[i].Position += shift;
            if (enableGradient) vertices[i].Color = (Color)vertices[i].Color * (i % 4) switch { 0 => colors.TopLeft, 1 => colors.TopRight, 2 => colors.BottomRight, _ => colors.BottomLeft };
        }
    }

    /// <summary>The longest beginning that fits together with its dots.</summary>
    private string Shortened(string text, in TextSettings settings)
    {
        if (Fits(text, settings)) return text;
        int low = 0, high = text.Length;
        while (low < high)
        {
            int middle = (low + high + 1) / 2;
            if (Fits(text[..middle] + Dots, settings)) low = middle; else high = middle - 1;
        }
        // Neither half a tag nor half a character may stay.
        if (SupportRichText && low > 0 && text.LastIndexOf('<', low - 1) is >= 0 and var open && text.IndexOf('>', open) >= low) low = open;
        if (low > 0 && char.IsHighSurrogate(text[low - 1])) low--;
        return text[..low] + Dots;
    }

    private bool Fits(string text, in TextSettings settings)
    {
        TextGenerator measure = CachedTextGeneratorForLayout;
        float scale = PixelsPerUnit;
        return measure.PreferredHeight(text, settings) <= settings.Extents.Y * scale + 1f
            && (settings.Horizontal == HorizontalWrap.Wrap || measure.PreferredWidth(text, settings) <= settings.Extents.X * scale + 1f);
    }
}

/// <summary>Text of the UI with the finer settings of this module.</summary>
public class TextMeshLabel : TextMeshBase
{
    private bool autoSizeContainer;

    /// <summary>Before its triangles go to the canvas.</summary>
    [NotAuthored] public Action<TextInfo>? OnPreRenderText { get; set; }
    /// <summary>The rectangle takes the text's own size.</summary>
    public bool AutoSizeTextContainer { get => autoSizeContainer; set { autoSizeContainer = value; SetLayoutDirty(); Follow(); } }

    public override string TextValue { get => base.TextValue; set { base.TextValue = value; Follow(); } }

    private void Follow()
    {
        if (autoSizeContainer && RectNode != null && Font != null) RectNode.SizeDelta = GetPreferredValues(TextValue);
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        base.OnPopulateMesh(mesh);
        if (OnPreRenderText is { } listeners) DebugLog.Guard(() => listeners(TextInfo));
    }
}
