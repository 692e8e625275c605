namespace Stage;

/// <summary>A font by name. What it lacks comes from the system's fonts. All fonts share one glyph texture.</summary>
public sealed class Font : StageObject
{
    /// <summary>A font of the system by its family's name; the nearest one when there is none of that name.</summary>
    public Font(string name) => Name = name;

    /// <summary>A font file that content ships.</summary>
    public Font(string name, byte[] file) : this(name) { }

    /// <summary>The font that content ships for everything that names none.</summary>
    public static Font Default => throw new NotImplementedException();

    /// <summary>White glyphs, their shape in the alpha.</summary>
    public static Texture2D Texture => throw new NotImplementedException();

    /// <summary>Glyphs moved in the texture: texts that show must be built again.</summary>
    public static event Action? TextureRebuilt { add { } remove { } }

    /// <summary>Keeps these characters in the texture from now on.</summary>
    public void RequestCharacters(string characters, int size = 0, FontStyle style = FontStyle.Normal) => throw new NotImplementedException();

    /// <summary>False when the glyph is not in the texture.</summary>
    public bool GetCharacter(char character, out GlyphInfo info, int size = 0, FontStyle style = FontStyle.Normal) => throw new NotImplementedException();
}

/// <summary>A glyph in the texture. The box is in pixels from the pen on the baseline, y up.</summary>
public readonly record struct GlyphInfo(Rect Box, float Advance, Vector2 UvTopLeft, Vector2 UvTopRight, Vector2 UvBottomRight, Vector2 UvBottomLeft);
