namespace Stage;

/// <summary>A glyph's rectangle in the atlas, and its offset from the pen position. Lengths are pixels of the text.</summary>
/// <param name="left">Texels from the pen to the left edge of the glyph.</param>
/// <param name="above">Texels from the baseline up to the top of the glyph.</param>
/// <param name="scale">Pixels of the text for each texel: more than 1 for a very large glyph.</param>
internal sealed class Glyph(int x, int y, int width, int height, int left, int above, float scale, float side)
{
    public float Left => left * scale;
    public float Above => above * scale;
    public float Width => width * scale;
    public float Height => height * scale;
    public float Padding => GlyphAtlas.Padding * scale;
    public float UMin => x / side;
    public float UMax => (x + width) / side;
    public float VMin => y / side;
    public float VMax => (y + height) / side;

    /// <summary>Whether it has colours of its own, as an emoji does. Others are white.</summary>
    public bool IsColored { get; init; }

    public void Grown(float to) => side = to;
}
