using SkiaSharp;

namespace Packer;

/// <summary>Frost as it grows on glass: curved stems with side branches like a fern's. The pattern tiles.</summary>
internal sealed class FrostPattern(SKCanvas canvas, SKPaint paint, int size, Random random)
{
    /// <summary>The distance between side branches, in pixels.</summary>
    private const float Spacing = 4.5f;

    /// <summary>Returns the rows of a square, in which 255 is solid ice.</summary>
    public static byte[] Generate(int size, int crystals, Random random)
    {
        using SKBitmap bitmap = new(new SKImageInfo(size, size, SKColorType.Alpha8));
        using SKCanvas canvas = new(bitmap);
        using SKPaint paint = new() { IsAntialias = true };
        canvas.Clear();
        FrostPattern frost = new(canvas, paint, size, random);

        // One crystal in each cell of a grid, so that no part stays bare.
        int columns = (int)MathF.Ceiling(MathF.Sqrt(crystals));
        float cell = (float)size / columns;
        for (int i = 0; i < crystals; i++)
        {
            SKPoint root = new((i % columns + random.NextSingle()) * cell, (i / columns + random.NextSingle()) * cell);
            frost.Grow(
                root,
                frost.Between(0f, MathF.Tau),
                cell * frost.Between(1f, 2.2f),
                frost.Between(0.5f, 1f),
                depth: 0
            );
        }
        return bitmap.Bytes;
    }

    private void Grow(SKPoint at, float angle, float length, float opacity, int depth)
    {
        int steps = depth == 2 ? 1 : Math.Max(1, (int)(length / Spacing));
        float curl = Between(-1f, 1f) / steps * (depth == 0 ? 1.2f : 0.4f);
        for (int step = 0; step < steps; step++)
        {
            float along = (step + 0.5f) / steps;
            SKPoint next = at + new SKPoint(MathF.Cos(angle) * length / steps, MathF.Sin(angle) * length / steps);
            Line(at, next, opacity * (1f - 0.4f * along));
            at = next;
            angle += curl;

            // The branches are longest near the root, which gives a leaf's outline.
            float branch = length * 0.3f * MathF.Sin(MathF.PI * MathF.Sqrt(along));
            for (int side = -1; side <= 1 && depth < 2 && branch > 1.5f; side += 2)
                Grow(
                    at,
                    angle + side * Between(0.7f, 0.95f),
                    branch * Between(0.55f, 1.15f),
                    opacity * 0.72f,
                    depth + 1
                );
        }
    }

    /// <summary>Draws a short line, and its copies beyond the edges that it crosses.</summary>
    private void Line(SKPoint from, SKPoint to, float opacity)
    {
        paint.Color = SKColors.White.WithAlpha((byte)(opacity * 255f));
        for (int row = Tile(MathF.Min(from.Y, to.Y) - 1f); row <= Tile(MathF.Max(from.Y, to.Y) + 1f); row++)
        for (int column = Tile(MathF.Min(from.X, to.X) - 1f); column <= Tile(MathF.Max(from.X, to.X) + 1f); column++)
        {
            SKPoint shift = new(column * size, row * size);
            canvas.DrawLine(from - shift, to - shift, paint);
        }
    }

    private int Tile(float position) => (int)MathF.Floor(position / size);

    private float Between(float low, float high) => float.Lerp(low, high, random.NextSingle());
}
