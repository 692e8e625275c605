namespace Stage;

/// <summary>A glyph in the atlas. The box is in pixels, relative to the pen on the baseline, with y up.</summary>
public readonly record struct GlyphInfo(
    Rect Box,
    float Advance,
    Vector2 UvTopLeft,
    Vector2 UvTopRight,
    Vector2 UvBottomRight,
    Vector2 UvBottomLeft
);
