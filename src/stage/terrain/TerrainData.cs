using Stage.Assets;

namespace Stage;

/// <summary>
/// The height field of a terrain and the layers painted on it. Its space begins at the terrain's corner and reaches to
/// <see cref="Size"/>; a terrain is only moved by its node, never rotated or scaled. The shape never changes.
/// </summary>
/// <remarks>
/// Each cell is two triangles, split along the diagonal from sample (x, z) to (x + 1, z + 1). Drawing, collision and
/// the navigation bake all use these triangles.
/// </remarks>
public sealed class TerrainData : StageObject
{
    public const int MaxCells = 2048;
    public const int MaxLayers = 4;

    /// <summary>The degrees of slope over which one layer fades into the next.</summary>
    internal const float SlopeBlend = 8f;

    private readonly float[] heights;
    private readonly Color32[] paint;

    /// <param name="heights">(cells + 1)² heights in metres, row by row, with x running fastest.</param>
    /// <param name="paint">For each sample, the painted share of the four layers. Null leaves all unpainted.</param>
    public TerrainData(Vector3 size, int cells, float[] heights, Color32[]? paint = null)
    {
        if (cells is < 1 or > MaxCells)
            throw new ArgumentException($"A terrain has 1 to {MaxCells} cells on a side.");
        if (!(size.X >= 0.01f && size.Y >= 0f && size.Z >= 0.01f && size.Length < 1e6f))
            throw new ArgumentException("A terrain's size must be positive and less than 1,000 km.");
        int samples = (cells + 1) * (cells + 1);
        if (heights.Length != samples || (paint is not null && paint.Length != samples))
            throw new ArgumentException($"A terrain of {cells} cells on a side has {samples} samples.");
        if (!Array.TrueForAll(heights, height => MathF.Abs(height) < 1e6f))
            throw new ArgumentException("A terrain's heights must be finite.");

        Size = size;
        Cells = cells;
        this.heights = heights;
        this.paint = paint ?? new Color32[samples];
        Bounds = Bounds.MinMax(new(0, heights.Min(), 0), new(size.X, heights.Max(), size.Z));
    }

    public Vector3 Size { get; }

    /// <summary>The number of cells along x, and along z. There is one more sample than cells.</summary>
    public int Cells { get; }

    /// <summary>The size of one cell along x and z.</summary>
    public Vector2 CellSize => new(Size.X / Cells, Size.Z / Cells);

    /// <summary>The box from the lowest to the highest sample.</summary>
    public Bounds Bounds { get; }

    /// <summary>What covers the ground. The first layer shows wherever no other does.</summary>
    public TerrainLayer[] Layers
    {
        get;
        set =>
            field =
                value is { Length: <= MaxLayers } && Array.TrueForAll(value, layer => layer is not null)
                    ? value
                    : throw new ArgumentException($"A terrain has up to {MaxLayers} layers, none of them null.");
    } = [];

    /// <summary>The height of a sample. Indices beyond the edge are clamped.</summary>
    public float GetHeight(int x, int z) => heights[IndexOf(x, z)];

    /// <summary>The position of a sample in the terrain's space.</summary>
    public Vector3 GetPoint(int x, int z) => new(Size.X * x / Cells, GetHeight(x, z), Size.Z * z / Cells);

    /// <summary>One of the two triangles of a cell, wound so that Cross(b - a, c - a) points up.</summary>
    /// <param name="half">0 for the triangle on the cell's -x side, 1 for the other.</param>
    public (Vector3 A, Vector3 B, Vector3 C) GetTriangle(int x, int z, int half) =>
        half == 0
            ? (GetPoint(x, z), GetPoint(x, z + 1), GetPoint(x + 1, z + 1))
            : (GetPoint(x, z), GetPoint(x + 1, z + 1), GetPoint(x + 1, z));

    /// <summary>The smoothed normal at a sample.</summary>
    public Vector3 GetNormal(int x, int z)
    {
        var (left, right) = (Math.Clamp(x - 1, 0, Cells - 1), Math.Clamp(x + 1, 1, Cells));
        var (near, far) = (Math.Clamp(z - 1, 0, Cells - 1), Math.Clamp(z + 1, 1, Cells));
        float slopeX = (GetHeight(right, z) - GetHeight(left, z)) / ((right - left) * CellSize.X);
        float slopeZ = (GetHeight(x, far) - GetHeight(x, near)) / ((far - near) * CellSize.Y);
        return new Vector3(-slopeX, 1, -slopeZ).Normalized;
    }

    /// <summary>The height on the triangles at (u, v), each from 0 to 1 across the terrain.</summary>
    public float GetInterpolatedHeight(float u, float v)
    {
        var (x, alongX) = Locate(u);
        var (z, alongZ) = Locate(v);
        float first = GetHeight(x, z);
        float last = GetHeight(x + 1, z + 1);
        float middle = alongX > alongZ ? GetHeight(x + 1, z) : GetHeight(x, z + 1);
        return first + (middle - first) * MathF.Max(alongX, alongZ) + (last - middle) * MathF.Min(alongX, alongZ);
    }

    /// <summary>The smoothed normal at (u, v), each from 0 to 1 across the terrain.</summary>
    public Vector3 GetInterpolatedNormal(float u, float v)
    {
        var (x, alongX) = Locate(u);
        var (z, alongZ) = Locate(v);
        Vector3 near = Vector3.Lerp(GetNormal(x, z), GetNormal(x + 1, z), alongX);
        Vector3 far = Vector3.Lerp(GetNormal(x, z + 1), GetNormal(x + 1, z + 1), alongX);
        return Vector3.Lerp(near, far, alongZ).Normalized;
    }

    /// <summary>
    /// How much of each layer shows at a sample: what was painted, and the rest by slope. The sum is 1.
    /// </summary>
    public Vector4 GetLayerWeights(int x, int z)
    {
        float slope = MathF.Acos(MathF.Min(GetNormal(x, z).Y, 1f)) * Maths.RadToDeg;
        Vector4 bySlope = Vector4.Zero;
        for (int layer = 0; layer < MaxLayers; layer++)
        {
            var (min, max) = GetSlopeRange(layer);
            bySlope[layer] = Fade(slope - min) * Fade(max - slope);
        }
        Vector4 painted = GetPaint(x, z);
        return painted + bySlope * (Unpainted(painted) / MathF.Max(Sum(bySlope), 1e-6f));

        static float Fade(float degrees)
        {
            float share = Maths.Clamp01(degrees / SlopeBlend);
            return share * share * (3f - 2f * share);
        }
    }

    /// <summary>The slopes in degrees on which a layer covers unpainted ground, including its fades.</summary>
    internal (float Min, float Max) GetSlopeRange(int layer)
    {
        float min =
            layer == 0 ? -SlopeBlend
            : layer < Layers.Length ? Layers[layer].Steeper
            : 90f;
        float next = 90f;
        for (int other = 1; other < Layers.Length; other++)
            if (Layers[other].Steeper > min)
                next = MathF.Min(next, Layers[other].Steeper);
        return (min, next + SlopeBlend);
    }

    internal static float Unpainted(Vector4 painted) => MathF.Max(1f - Sum(painted), 0f);

    internal Vector4 GetInterpolatedPaint(float u, float v)
    {
        var (x, alongX) = Locate(u);
        var (z, alongZ) = Locate(v);
        Vector4 near = Vector4.Lerp(GetPaint(x, z), GetPaint(x + 1, z), alongX);
        Vector4 far = Vector4.Lerp(GetPaint(x, z + 1), GetPaint(x + 1, z + 1), alongX);
        return Vector4.Lerp(near, far, alongZ);
    }

    internal override TerrainData Copy() => CopyMembersTo(new TerrainData(Size, Cells, heights, paint));

    internal override long MemoryBytes => base.MemoryBytes + SizeOf(heights) + SizeOf(paint);

    internal byte[] ToBytes()
    {
        using MemoryStream bytes = new();
        using BinaryWriter to = new(bytes);
        to.WriteValue(Size);
        to.Write(Cells);
        to.WriteArray(heights);
        to.WriteArray(paint);
        to.Flush();
        return bytes.ToArray();
    }

    [AssetLoader]
    internal static TerrainData Load(string name, byte[] bytes)
    {
        try
        {
            BinaryReader from = new(new MemoryStream(bytes));
            return new(from.ReadValue<Vector3>(), from.ReadInt32(), from.ReadArray<float>(), from.ReadArray<Color32>())
            {
                Name = name,
            };
        }
        catch (Exception error) when (error is ArgumentException or IOException or FormatException)
        {
            throw new InvalidDataException($"The terrain data is damaged. {error.Message}");
        }
    }

    private static float Sum(Vector4 v) => v.X + v.Y + v.Z + v.W;

    private Vector4 GetPaint(int x, int z) => (Color)paint[IndexOf(x, z)];

    private int IndexOf(int x, int z) => Math.Clamp(z, 0, Cells) * (Cells + 1) + Math.Clamp(x, 0, Cells);

    /// <summary>The cell that holds a normalized coordinate, and how far into it that lies. NaN counts as 0.</summary>
    private (int Cell, float Along) Locate(float share)
    {
        float at = share > 0f ? MathF.Min(share, 1f) * Cells : 0f;
        int cell = Math.Min((int)at, Cells - 1);
        return (cell, at - cell);
    }
}
