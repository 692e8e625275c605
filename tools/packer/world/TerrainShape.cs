using Stage;

namespace Packer;

/// <summary>
/// The authored form of a terrain's heights and paint. Positions are (x, z) in metres.
/// </summary>
[Serializable]
internal sealed class TerrainShape
{
    /// <summary>The width, the greatest height and the depth.</summary>
    public Vector3 Size = new(128, 20, 128);
    public int Cells = 128;

    /// <summary>Where the terrain's corner lies among the positions and heights of the strokes.</summary>
    public Vector3 Corner { get; set; }

    /// <summary>
    /// The path of a grey picture file among the sources. White is the greatest height, and up is +z.
    /// </summary>
    public string? Heights { get; set; }

    /// <summary>The height and the wavelength of random bumps.</summary>
    public Vector2 Noise { get; set; }
    public TerrainStroke[] Strokes = [];

    public TerrainData Build(Texture2D? picture, int layerCount)
    {
        if (Cells is < 1 or > TerrainData.MaxCells)
            throw new ArgumentException($"\"Cells\" lies between 1 and {TerrainData.MaxCells}.");
        if (Noise.X != 0f && !(Noise.Y > 0f))
            throw new ArgumentException("\"Noise\" is a height and a positive wavelength.");
        int side = Cells + 1;
        Vector2[] points = new Vector2[side * side];
        float[] heights = picture == null ? new float[points.Length] : ReadHeights(picture);
        Vector4[] paint = new Vector4[points.Length];
        for (int i = 0; i < points.Length; i++)
        {
            var (u, v) = ((float)(i % side) / Cells, (float)(i / side) / Cells);
            points[i] = new(u * Size.X, v * Size.Z);
            if (picture == null)
                heights[i] = -Corner.Y;
            if (Noise.X != 0f)
                heights[i] += Noise.X * Bumps(points[i] / Noise.Y);
        }

        TerrainData ground = new(Size, Cells, heights); // its heights change with the array
        foreach (TerrainStroke stroke in Strokes ?? [])
        {
            if (stroke is null || stroke.Layer < 0 || stroke.Layer >= Math.Max(layerCount, 1))
                throw new ArgumentException("A stroke is a record, and its \"Layer\" counts the \"Layers\" from 0.");
            stroke.From(Corner).Apply(ground, points, heights, paint);
        }
        return new(
            Size,
            Cells,
            Array.ConvertAll(heights, height => Maths.Clamp(height, 0f, Size.Y)),
            Array.ConvertAll(paint, shares => (Color32)(Color)shares)
        );
    }

    /// <summary>
    /// A picture's 256 levels would show as terraces on gentle slopes. So the heights are blurred, but each moves by at
    /// most half a level. Those on the edges stay, so that neighbouring terrains still meet.
    /// </summary>
    private float[] ReadHeights(Texture2D picture)
    {
        const int passes = 6;
        int side = Cells + 1;
        float halfLevel = Size.Y / 255f / 2f;
        float[] read = new float[side * side];
        for (int i = 0; i < read.Length; i++)
            read[i] = Grey(picture, (float)(i % side) / Cells, (float)(i / side) / Cells) * Size.Y;

        float[] heights = [.. read];
        for (int pass = 0; pass < passes; pass++)
        for (int z = 1; z < Cells; z++)
        for (int i = z * side + 1; i < z * side + Cells; i++)
        {
            float around = (heights[i - 1] + heights[i + 1] + heights[i - side] + heights[i + side]) / 4f;
            heights[i] = Maths.Clamp((heights[i] + around) / 2f, read[i] - halfLevel, read[i] + halfLevel);
        }
        return heights;
    }

    /// <summary>
    /// The centres of the outermost pixels lie on the terrain's edges, so a slope runs on up to the edge.
    /// </summary>
    private static float Grey(Texture2D picture, float u, float v)
    {
        static float ToTexture(float share, int pixels) => (share * (pixels - 1) + 0.5f) / pixels;
        return picture.GetPixelBilinear(ToTexture(u, picture.Width), ToTexture(v, picture.Height)).R;
    }

    /// <summary>Three octaves of value noise, from 0 to 1. It is the same in every run.</summary>
    public static float Bumps(Vector2 at) => (4f * Octave(at) + 2f * Octave(at * 2.1f) + Octave(at * 4.3f)) / 7f;

    private static float Octave(Vector2 at)
    {
        var (x, z) = ((int)at.X, (int)at.Y);
        float alongX = TerrainStroke.Smooth(at.X - x);
        float near = Maths.Lerp(Hash(x, z), Hash(x + 1, z), alongX);
        float far = Maths.Lerp(Hash(x, z + 1), Hash(x + 1, z + 1), alongX);
        return Maths.Lerp(near, far, TerrainStroke.Smooth(at.Y - z));
    }

    private static float Hash(int x, int z)
    {
        uint bits = (uint)(x * 374761393 + z * 668265263 + 1442695041);
        bits = (bits ^ bits >> 13) * 1274126177;
        return (bits ^ bits >> 16) / (float)uint.MaxValue;
    }
}
