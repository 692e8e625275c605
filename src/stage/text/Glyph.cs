namespace Stage;

/// <summary>A glyph's rectangle in the atlas, and its offset from the pen position.</summary>
/// <param name="left">Pixels from the pen to the left edge of the glyph.</param>
/// <param name="above">Pixels from the baseline up to the top of the glyph.</param>
internal sealed class Glyph(int x, int y, int width, int height, int left, int above, float side)
{
    public int Left => left;
    public int Above => above;
    public int Width => width;
    public int Height => height;
    public float UMin => x / side;
    public float UMax => (x + width) / side;
    public float VMin => y / side;
    public float VMax => (y + height) / side;

    public void Grown(float to) => side = to;
}
