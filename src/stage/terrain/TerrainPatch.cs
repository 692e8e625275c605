namespace Stage;

/// <summary>
/// The geometry of one square of a terrain. Level n uses every 2ⁿ-th sample. The layers' weights are the vertex
/// colours, which saves the software driver a texture read for each pixel.
/// </summary>
internal sealed class TerrainPatch
{
    public const int MaxCells = 32;
    public const int Levels = 4;

    /// <summary>A wrong weight or normal shows as a smear, and counts as a shift by this many cells per unit.</summary>
    private const float LookInCells = 4f;

    private readonly int left;
    private readonly int near;
    private readonly int width;
    private readonly int depth;

    public TerrainPatch(TerrainData data, int left, int near)
    {
        Data = data;
        this.left = left;
        this.near = near;
        width = Math.Min(MaxCells, data.Cells - left);
        depth = Math.Min(MaxCells, data.Cells - near);
        Bounds bounds = new(data.GetPoint(left, near), Vector3.Zero);
        for (int z = 0; z <= depth; z++)
        for (int x = 0; x <= width; x++)
            bounds.Encapsulate(data.GetPoint(left + x, near + z));
        Bounds = bounds;
    }

    private readonly record struct Sample(Vector3 Point, Vector3 Normal, Vector4 Weights);

    public TerrainData Data { get; }
    public Bounds Bounds { get; }

    // Both are computed on first use, so that a headless host never pays for them.
    private Sample[] Samples => field ??= ReadSamples();
    private (float Height, float Look)[] Errors => field ??= [.. Enumerable.Range(0, Levels).Select(MeasureError)];

    public bool Shows(int layer) => Array.Exists(Samples, sample => sample.Weights[layer] > 0.002f);

    /// <summary>The coarsest level that differs from the full patch by no more than an error in metres.</summary>
    public int CoarsestLevel(float allowedError)
    {
        int level = Levels - 1;
        while (level > 0 && !(MathF.Max(Errors[level].Height, Errors[level].Look) <= allowedError + 1e-4f))
            level--;
        return level;
    }

    public Mesh BuildMesh(int level)
    {
        int[] columns = Lines(width, level);
        int[] rows = Lines(depth, level);
        List<Sample> vertices = [.. rows.SelectMany(z => columns.Select(x => At(x, z)))];
        List<int> triangles = [];
        int across = columns.Length;
        for (int z = 0; z < rows.Length - 1; z++)
        for (int i = z * across; i < (z + 1) * across - 1; i++)
            triangles.AddRange(i, i + across, i + across + 1, i, i + across + 1, i + 1);

        // Skirts hang from the borders to other patches, and hide the cracks between different levels.
        float drop = 2f * Errors.Max(error => error.Height) + 0.02f;
        int last = vertices.Count - 1;
        if (near > 0)
            AddSkirt(0, 1, across);
        if (left + width < Data.Cells)
            AddSkirt(across - 1, across, rows.Length);
        if (near + depth < Data.Cells)
            AddSkirt(last, -1, across);
        if (left > 0)
            AddSkirt(last - across + 1, -across, rows.Length);

        return new()
        {
            Name = Data.Name,
            Vertices = [.. vertices.Select(vertex => vertex.Point)],
            Normals = [.. vertices.Select(vertex => vertex.Normal)],
            Colors = [.. vertices.Select(vertex => (Color32)(Color)vertex.Weights)],
            Triangles = [.. triangles],
        };

        void AddSkirt(int first, int step, int count)
        {
            for (int i = 0; i < count; i++)
            {
                int top = first + i * step;
                int bottom = vertices.Count;
                vertices.Add(vertices[top] with { Point = vertices[top].Point - Vector3.Up * drop });
                if (i > 0)
                    triangles.AddRange(top - step, top, bottom, top - step, bottom, bottom - 1);
            }
        }
    }

    /// <summary>The samples along one side that a level uses. The last one is always among them.</summary>
    private static int[] Lines(int cells, int level) =>
        [.. Enumerable.Range(0, ((cells - 1) >> level) + 1).Select(i => i << level), cells];

    private Sample At(int x, int z) => Samples[z * (width + 1) + x];

    private Sample[] ReadSamples() =>
        [
            .. from z in Enumerable.Range(near, depth + 1)
            from x in Enumerable.Range(left, width + 1)
            select new Sample(Data.GetPoint(x, z), Data.GetNormal(x, z), Data.GetLayerWeights(x, z)),
        ];

    /// <summary>How far a level's surface, and its colours and lighting, are from the samples, in metres.</summary>
    private (float Height, float Look) MeasureError(int level)
    {
        int step = 1 << level;
        float shift = LookInCells * MathF.Max(Data.CellSize.X, Data.CellSize.Y);
        var (height, look) = (0f, 0f);
        for (int z = 0; z <= depth; z++)
        for (int x = 0; x <= width; x++)
        {
            var (x0, z0) = (Math.Min(x, width - 1) / step * step, Math.Min(z, depth - 1) / step * step);
            var (x1, z1) = (Math.Min(x0 + step, width), Math.Min(z0 + step, depth));
            var (u, v) = ((float)(x - x0) / (x1 - x0), (float)(z - z0) / (z1 - z0));
            var (a, b, c) = (At(x0, z0), u > v ? At(x1, z0) : At(x0, z1), At(x1, z1));
            var (ofA, ofB, ofC) = (1f - MathF.Max(u, v), MathF.Abs(u - v), MathF.Min(u, v));
            Sample exact = At(x, z);
            Vector3 normal = a.Normal * ofA + b.Normal * ofB + c.Normal * ofC;
            Vector4 weights = a.Weights * ofA + b.Weights * ofB + c.Weights * ofC;
            height = MathF.Max(height, MathF.Abs(a.Point.Y * ofA + b.Point.Y * ofB + c.Point.Y * ofC - exact.Point.Y));
            look = MathF.Max(
                look,
                MathF.Max((normal - exact.Normal).Length, MathF.Sqrt((weights - exact.Weights).SqrLength)) * shift
            );
        }
        return (height, look);
    }
}
