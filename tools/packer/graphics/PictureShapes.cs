using SkiaSharp;
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>One shape of a painted picture. Coordinates are pixels from the top left.</summary>
[Serializable]
public sealed class PictureShape
{
    /// <summary>An outline in the path notation of SVG.</summary>
    public string? Path;

    /// <summary>Left, top, width and height, in place of a path.</summary>
    public Vector4 Box;

    /// <summary>Radius of the box's corners.</summary>
    public float Round;
    public Color Color = Color.White;

    /// <summary>If set, the colour at the bottom of a vertical gradient.</summary>
    public Color? Foot;

    /// <summary>Draws the outline this wide, instead of filling it.</summary>
    public float Line;

    /// <summary>The blur radius of the edge, for shadows and glows.</summary>
    public float Blur;

    /// <summary>Also paints the shape mirrored about the picture's vertical centre line.</summary>
    public bool Mirror;
}

/// <summary>Paints pictures from simple shapes, each over the earlier ones.</summary>
internal static class PictureShapes
{
    private const int LongestSide = 4096;

    /// <returns>A PNG file.</returns>
    public static byte[] Paint(Vector2 size, IEnumerable<PictureShape> shapes, int line)
    {
        if (size.X is < 1 or > LongestSide || size.Y is < 1 or > LongestSide)
            throw new ContentException($"A picture's sides are 1 to {LongestSide} pixels long.", line);
        using SKSurface surface = SKSurface.Create(new SKImageInfo((int)size.X, (int)size.Y));
        foreach (PictureShape shape in shapes)
        {
            Paint(surface.Canvas, shape, line);
            if (!shape.Mirror)
                continue;
            using SKAutoCanvasRestore restore = new(surface.Canvas);
            surface.Canvas.Scale(-1, 1, (int)size.X / 2f, 0);
            Paint(surface.Canvas, shape, line);
        }
        using SKImage image = surface.Snapshot();
        using SKData file = image.Encode(SKEncodedImageFormat.Png, 100);
        return file.ToArray();
    }

    private static void Paint(SKCanvas canvas, PictureShape shape, int line)
    {
        using SKPath? path = shape.Path is null
            ? null
            : SKPath.ParseSvgPathData(shape.Path) ?? throw new ContentException($"\"{shape.Path}\" is no path.", line);
        SKRect box = path?.TightBounds ?? SKRect.Create(shape.Box.X, shape.Box.Y, shape.Box.Z, shape.Box.W);
        using SKShader colors = SKShader.CreateLinearGradient(
            new(0, box.Top),
            new(0, box.Bottom),
            [Of(shape.Color), Of(shape.Foot ?? shape.Color)],
            SKShaderTileMode.Clamp
        );
        using SKMaskFilter? blur =
            shape.Blur > 0f ? SKMaskFilter.CreateBlur(SKBlurStyle.Normal, shape.Blur / 2f) : null;
        using SKPaint paint = new()
        {
            IsAntialias = true,
            Shader = colors,
            MaskFilter = blur,
            IsStroke = shape.Line > 0f,
            StrokeWidth = shape.Line,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
        };
        if (path is null)
            canvas.DrawRoundRect(box, shape.Round, shape.Round, paint);
        else
            canvas.DrawPath(path, paint);
    }

    private static SKColor Of(Color32 color) => new(color.R, color.G, color.B, color.A);
}
