namespace Stage;

/// <summary>A glyph in the texture. The box is in pixels from the pen on the baseline, y up.</summary>
public readonly record struct GlyphInfo(
    Rect Box,
    float Advance,
    Vector2 UvTopLeft,
    Vector2 UvTopRight,
    Vector2 UvBottomRight,
    Vector2 UvBottomLeft
);
