namespace Stage;

/// <summary>
/// The geometry of one square of a terrain. A mesh of it is fine only where the ground needs that: each triangle is
/// halved at the middle of its longest side for as long as a sample there differs too much. The layers' weights are the
/// vertex colours, which saves the software driver a texture read for each pixel.
/// </summary>
internal sealed class TerrainPatch
{
    /// <summary>A power of two, so that triangles can be halved down to single cells.</summary>
    public const int MaxCells = 32;
    private const int Side = MaxCells + 1;

    /// <summary>A wrong weight or normal shows as a smear, and counts as a shift by this many cells per unit.</summary>
    private const float LookInCells = 4f;

    private readonly int left;
    private readonly int near;
    private readonly int width;
    private readonly int depth;
    private float tallestError;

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

    /// <summary>For each sample, the error in metres of a mesh without it and without all that depends on it.</summary>
    private float[] Errors => field ??= MeasureErrors(out tallestError);

    public bool Shows(int layer) => Array.Exists(Samples, sample => sample.Weights[layer] > 0.002f);

    /// <param name="allowedError">In metres. Colours and lighting count too.</param>
    public Mesh BuildMesh(float allowedError)
    {
        List<Sample> vertices = [];
        List<int> triangles = [];
        int[] places = new int[Side * Side]; // each sample's vertex, plus one
        Split(new(0, 0), new(MaxCells, MaxCells), new(MaxCells, 0));
        Split(new(MaxCells, MaxCells), new(0, 0), new(0, MaxCells));

        // Skirts hang from the borders to other patches, and hide the cracks between meshes of different detail.
        float drop = 2f * tallestError + 0.02f;
        if (near > 0)
            AddSkirt(0, 1, width);
        if (left + width < Data.Cells)
            AddSkirt(width, Side, depth);
        if (near + depth < Data.Cells)
            AddSkirt(depth * Side + width, -1, width);
        if (left > 0)
            AddSkirt(depth * Side, -Side, depth);

        return new()
        {
            Name = Data.Name,
            Vertices = [.. vertices.Select(vertex => vertex.Point)],
            Normals = [.. vertices.Select(vertex => vertex.Normal)],
            Colors = [.. vertices.Select(vertex => (Color32)(Color)vertex.Weights)],
            Triangles = [.. triangles],
        };

        // The longest side goes from a to b, and c is opposite.
        void Split(Vector2Int a, Vector2Int b, Vector2Int c)
        {
            Vector2Int middle = new((a.X + b.X) / 2, (a.Y + b.Y) / 2);
            bool isSmallest = Math.Abs(a.X - c.X) + Math.Abs(a.Y - c.Y) == 1;
            if (!isSmallest && Errors[middle.Y * Side + middle.X] > allowedError)
            {
                Split(c, a, middle);
                Split(b, c, middle);
            }
            else if (Math.Max(a.X, Math.Max(b.X, c.X)) <= width && Math.Max(a.Y, Math.Max(b.Y, c.Y)) <= depth)
                triangles.AddRange(VertexAt(a), VertexAt(b), VertexAt(c));
        }

        int VertexAt(Vector2Int at)
        {
            ref int place = ref places[at.Y * Side + at.X];
            if (place == 0)
            {
                vertices.Add(At(at.X, at.Y));
                place = vertices.Count;
            }
            return place - 1;
        }

        void AddSkirt(int first, int step, int count)
        {
            int previous = -1;
            for (int i = 0; i <= count; i++)
            {
                int top = places[first + i * step] - 1;
                if (top < 0)
                    continue;
                int bottom = vertices.Count;
                vertices.Add(vertices[top] with { Point = vertices[top].Point - Vector3.Up * drop });
                if (previous >= 0)
                    triangles.AddRange(previous, top, bottom, previous, bottom, bottom - 1);
                previous = top;
            }
        }
    }

    private Sample At(int x, int z) => Samples[z * (width + 1) + x];

    private Sample[] ReadSamples() =>
        [
            .. from z in Enumerable.Range(near, depth + 1)
            from x in Enumerable.Range(left, width + 1)
            select new Sample(Data.GetPoint(x, z), Data.GetNormal(x, z), Data.GetLayerWeights(x, z)),
        ];

    /// <summary>
    /// Goes from the smallest triangles to the largest. Each sample is the middle of the longest side of the two triangles
    /// that it halves, and takes over the errors of their halves, so that both are halved whenever one of those is.
    /// </summary>
    private float[] MeasureErrors(out float tallest)
    {
        float[] errors = new float[Side * Side];
        float tallestSoFar = 0f;
        for (int half = 1; half < MaxCells; half *= 2)
        {
            // The middles of the sides of all squares that are twice as wide, then the middles of these squares.
            for (int z = 0; z <= MaxCells; z += half)
            for (int x = (z / half + 1) % 2 * half; x <= MaxCells; x += 2 * half)
                Measure(x, z, z / half % 2 == 0 ? new(half, 0) : new(0, half), new(half / 2, half / 2));
            for (int z = half; z < MaxCells; z += 2 * half)
            for (int x = half; x < MaxCells; x += 2 * half)
                Measure(x, z, new(half, (x + z) / half % 4 == 2 ? half : -half), new(half, 0));
        }
        tallest = tallestSoFar;
        return errors;

        // The longest side ends at one offset to both sides of its middle. The halves have the middles of theirs at the
        // other offset, turned by quarters.
        void Measure(int x, int z, Vector2Int toEnd, Vector2Int toNext)
        {
            var (height, look) = ErrorBetween(x - toEnd.X, z - toEnd.Y, x + toEnd.X, z + toEnd.Y, x, z);
            float error = MathF.Max(height, look);
            if (toNext.X > 0)
                for (int turn = 0; turn < 4; turn++)
                {
                    toNext = new(-toNext.Y, toNext.X);
                    if ((uint)(x + toNext.X) < Side && (uint)(z + toNext.Y) < Side)
                        error = MathF.Max(error, errors[(z + toNext.Y) * Side + x + toNext.X]);
                }
            errors[z * Side + x] = error;
            tallestSoFar = MathF.Max(tallestSoFar, height);
        }
    }

    /// <summary>
    /// How far a straight line between two samples, and its colours and lighting, are from the sample in their middle.
    /// </summary>
    private (float Height, float Look) ErrorBetween(int x0, int z0, int x1, int z1, int x, int z)
    {
        if (Math.Max(x0, x1) > width || Math.Max(z0, z1) > depth)
            // At the terrain's end, triangles are halved until none crosses it.
            return (0f, Math.Min(x0, x1) < width && Math.Min(z0, z1) < depth ? float.PositiveInfinity : 0f);
        var (a, b, exact) = (At(x0, z0), At(x1, z1), At(x, z));
        Vector3 normal = (a.Normal + b.Normal) * 0.5f - exact.Normal;
        Vector4 weights = (a.Weights + b.Weights) * 0.5f - exact.Weights;
        float shift = LookInCells * MathF.Max(Data.CellSize.X, Data.CellSize.Y);
        return (
            MathF.Abs((a.Point.Y + b.Point.Y) * 0.5f - exact.Point.Y),
            MathF.Max(normal.Length, MathF.Sqrt(weights.SqrLength)) * shift
        );
    }
}
