using SkiaSharp;

namespace Stage;

/// <summary>
/// A named font. Missing characters fall back to the system's fonts. All fonts share one glyph atlas.
/// </summary>
public sealed partial class Font : StageObject
{
    [PerHost]
    private static GlyphAtlas? atlas;

    [PerHost]
    private static Font? standard;

    private SKTypeface? file;
    private readonly Dictionary<(FontWeight, bool), FontFace> faces = [];
    private (FontStyle Style, FontWeight Weight, FontFace? Face) last;

    /// <summary>Creates a system font by family name, or the closest match if that family is not installed.</summary>
    public Font(string name) => Name = name;

    /// <summary>Creates a font from the bytes of a font file.</summary>
    public Font(string name, byte[] file)
        : this(name)
    {
        using SKData data = SKData.CreateCopy(file);
        this.file = SKTypeface.FromData(data) ?? throw new InvalidDataException($"\"{name}\" is no font file.");
    }

    /// <summary>The packaged default font, or the system's sans-serif font if the content has none.</summary>
    public static Font Default
    {
        get
        {
            if (standard == null)
                standard = PackagedResources.Load<Font>("fonts/BootSans");
            if (standard == null)
                standard = new("sans-serif");
            return standard;
        }
    }

    internal static GlyphAtlas Atlas => atlas ??= new();

    /// <summary>The glyph atlas texture. Glyphs are white, with their coverage in the alpha channel.</summary>
    public static Texture2D Texture => Atlas.Texture;

    /// <summary>Raised when the glyph atlas was replaced. Visible texts must then rebuild their meshes.</summary>
    public static event Action TextureRebuilt
    {
        add => Atlas.Listeners.Add(value);
        remove => Atlas.Listeners.Remove(value);
    }

    /// <summary>Rasterizes these characters into the atlas before their first use.</summary>
    public void RequestCharacters(string characters, int size, FontStyle style = FontStyle.Normal)
    {
        foreach (char character in characters)
            GetCharacter(character, out _, size, style);
    }

    /// <summary>Gets the glyph at a size in pixels. Returns false if no font has the character.</summary>
    public bool GetCharacter(char character, out GlyphInfo info, int size, FontStyle style = FontStyle.Normal)
    {
        info = default;
        if (char.IsSurrogate(character))
            return false;
        (FontFace face, float advance, bool isMissing) = Face(style).Find(character);
        if (isMissing)
            return false;
        Glyph? glyph = Atlas.Find(face, character, size, 0);
        info = glyph is null
            ? new(default, advance * size, default, default, default, default)
            : new(
                new(glyph.Left, glyph.Above - glyph.Height, glyph.Width, glyph.Height),
                advance * size,
                new(glyph.UMin, glyph.VMax),
                new(glyph.UMax, glyph.VMax),
                new(glyph.UMax, glyph.VMin),
                new(glyph.UMin, glyph.VMin)
            );
        return true;
    }

    internal override Font Copy() => new(Name) { file = file };

    internal FontFace Face(FontStyle style, FontWeight weight = FontWeight.Regular)
    {
        // Layouts ask once for each character.
        if (last.Face is { } same && last.Style == style && last.Weight == weight)
            return same;
        FontFace face = Find(style, weight);
        last = (style, weight, face);
        return face;
    }

    private FontFace Find(FontStyle style, FontWeight weight)
    {
        if ((style & FontStyle.Bold) != 0 && weight < FontWeight.Bold)
            weight = FontWeight.Bold;
        bool italic = (style & FontStyle.Italic) != 0;
        return faces.TryGetValue((weight, italic), out FontFace? known)
            ? known
            : faces[(weight, italic)] = MakeFace(weight, italic);
    }

    private FontFace MakeFace(FontWeight weight, bool italic)
    {
        using var _ = Profiling.SlowFrames.Measure("font", Name);
        SKTypeface typeface =
            file ?? SKFontManager.Default.MatchFamily(Name, FontFace.Style(weight, italic)) ?? SKTypeface.Default;
        return new(typeface, weight, italic);
    }

    [Assets.AssetLoader]
    private static Font Load(string name, byte[] bytes) => new(name, bytes);
}
