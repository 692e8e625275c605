using SkiaSharp;

namespace Stage;

/// <summary>A font by name. What it lacks comes from the system's fonts. All fonts share one glyph texture.</summary>
public sealed partial class Font : StageObject
{
    [PerHost]
    private static GlyphAtlas? atlas;

    [PerHost]
    private static Font? standard;

    private readonly SKTypeface? file;
    private readonly FontFace?[] faces = new FontFace?[4];

    /// <summary>A font of the system by its family's name; the nearest one when there is none of that name.</summary>
    public Font(string name) => Name = name;

    /// <summary>A font file that content ships.</summary>
    public Font(string name, byte[] file)
        : this(name)
    {
        using SKData data = SKData.CreateCopy(file);
        this.file = SKTypeface.FromData(data) ?? throw new InvalidDataException($"\"{name}\" is no font file.");
    }

    /// <summary>
    /// What a text without a font of its own may use: the content's first font, or the system's sans-serif.
    /// </summary>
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

    /// <summary>White glyphs, their shape in the alpha.</summary>
    public static Texture2D Texture => Atlas.Texture;

    /// <summary>Glyphs moved to another texture: texts that show must be built again.</summary>
    public static event Action TextureRebuilt
    {
        add => Atlas.Listeners.Add(value);
        remove => Atlas.Listeners.Remove(value);
    }

    /// <summary>Draws these characters into the texture ahead of their first use.</summary>
    public void RequestCharacters(string characters, int size, FontStyle style = FontStyle.Normal)
    {
        foreach (char character in characters)
            GetCharacter(character, out _, size, style);
    }

    /// <summary>The glyph at a size in pixels; false when no font has it.</summary>
    public bool GetCharacter(char character, out GlyphInfo info, int size, FontStyle style = FontStyle.Normal)
    {
        info = default;
        if (char.IsSurrogate(character))
            return false;
        (FontFace face, float advance) = Face(style).Find(character);
        if (!face.Has(character))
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

    internal FontFace Face(FontStyle style) => faces[(int)style & 3] ??= MakeFace(style);

    private FontFace MakeFace(FontStyle style)
    {
        bool bold = (style & FontStyle.Bold) != 0;
        bool italic = (style & FontStyle.Italic) != 0;
        SKTypeface typeface =
            file ?? SKFontManager.Default.MatchFamily(Name, FontFace.Style(bold, italic)) ?? SKTypeface.Default;
        return new(typeface, bold, italic);
    }

    [Assets.AssetLoader]
    private static Font Load(string name, byte[] bytes) => new(name, bytes);
}
