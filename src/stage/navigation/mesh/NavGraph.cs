namespace Stage.Navigation;

/// <summary>A point on a navigation mesh.</summary>
/// <param name="At">Its position in the grid's cells.</param>
/// <param name="Position">Its position in the world.</param>
internal readonly record struct NavLocation(int Triangle, Vector2 At, Vector3 Position);

/// <summary>
/// The triangles of a navigation mesh and how they join. Edge 3t + i is the i-th counter-clockwise edge of triangle t.
/// Coordinates are in grid cells. It is immutable.
/// </summary>
internal sealed class NavGraph
{
    /// <summary>The side, in cells, of the squares by which triangles are indexed.</summary>
    public const int BucketSize = 32;

    private readonly NavRegions regions;
    private readonly Vector2[] starts;
    private readonly int[] twins;
    private readonly (int Region, int Area, int Flags)[] triangles;
    private readonly List<int>?[] buckets;

    public NavGraph(NavFloors floors)
    {
        Floors = floors;
        Grid = floors.Grid;
        regions = new(floors);
        List<OutlineCorner>[] outlines = OutlineSimplifier.Simplify(
            [.. Enumerable.Range(0, regions.Count).Select(regions.Trace)],
            Grid.Simplify
        );

        List<(OutlineCorner Start, int Region)> edges = [];
        for (int region = 0; region < outlines.Length; region++)
        {
            List<OutlineCorner> outline = outlines[region];
            foreach (var (a, b, c) in EarClipper.Triangulate(outline))
            foreach (var (from, to) in (ReadOnlySpan<(int, int)>)[(a, b), (b, c), (c, a)])
            {
                bool isDiagonal = to != (from + 1) % outline.Count;
                edges.Add((isDiagonal ? outline[from] with { Neighbour = region } : outline[from], region));
            }
        }
        starts = [.. edges.Select(edge => new Vector2(edge.Start.X, edge.Start.Z))];
        triangles = new (int, int, int)[edges.Count / 3];
        for (int i = 0; i < triangles.Length; i++)
        {
            int region = edges[3 * i].Region;
            triangles[i] = (region, regions[region].Area, regions[region].Flags);
        }
        twins = JoinEdges(edges);
        BucketsAcross = Grid.Width / BucketSize + 1;
        buckets = new List<int>?[BucketsAcross * (Grid.Depth / BucketSize + 1)];
        FillBuckets();
    }

    public NavFloors Floors { get; }
    public NavGrid Grid { get; }
    public int TriangleCount => triangles.Length;
    private int BucketsAcross { get; }

    public static int NextEdge(int edge) => edge % 3 == 2 ? edge - 2 : edge + 1;

    public Vector2 Start(int edge) => starts[edge];

    public Vector2 End(int edge) => starts[NextEdge(edge)];

    public int AreaOf(int triangle) => triangles[triangle].Area;

    public bool Accepts(int triangle, in NavFilter filter) =>
        (filter.AreaMask >> triangles[triangle].Area & 1) != 0 && (filter.Flags & triangles[triangle].Flags) != 0;

    /// <summary>
    /// The same edge as seen from the next triangle, or -1 at a wall or a triangle that is filtered out.
    /// </summary>
    public int Cross(int edge, in NavFilter filter) =>
        twins[edge] >= 0 && Accepts(twins[edge] / 3, filter) ? twins[edge] : -1;

    /// <summary>The triangles whose bounding box touches a bucket, or null.</summary>
    public List<int>? InBucket(int x, int z) => buckets[z * BucketsAcross + x];

    public Vector2 ClosestPoint(int triangle, Vector2 at)
    {
        var (closest, least) = (at, float.MaxValue);
        for (int edge = 3 * triangle; edge < 3 * triangle + 3; edge++)
        {
            if (Planar.Turn(Start(edge), End(edge), at) >= 0)
                continue;
            Vector2 onEdge = Planar.ClosestOnSegment(at, Start(edge), End(edge));
            if ((onEdge - at).SqrLength < least)
                (closest, least) = (onEdge, (onEdge - at).SqrLength);
        }
        return closest;
    }

    /// <summary>
    /// Gives a point of a triangle the height of the floor there. Triangles themselves have no heights.
    /// </summary>
    public NavLocation Locate(int triangle, Vector2 at) =>
        new(triangle, at, Grid.ToWorld(at, Floors.SmoothLevel(at, regions.LevelAt(triangles[triangle].Region, at))));

    /// <summary>Pairs equal edges. The regions are part of the key, because floors can lie above each other.</summary>
    private int[] JoinEdges(List<(OutlineCorner Start, int Region)> edges)
    {
        int[] joined = new int[edges.Count];
        Dictionary<(Vector2 From, Vector2 To, int Region, int Neighbour), int> unpaired = [];
        for (int edge = 0; edge < edges.Count; edge++)
        {
            var (region, neighbour) = (edges[edge].Region, edges[edge].Start.Neighbour);
            joined[edge] = -1;
            if (unpaired.Remove((End(edge), Start(edge), neighbour, region), out int twin))
                (joined[edge], joined[twin]) = (twin, edge);
            else if (neighbour >= 0)
                unpaired[(Start(edge), End(edge), region, neighbour)] = edge;
        }
        return joined;
    }

    private void FillBuckets()
    {
        for (int triangle = 0; triangle < triangles.Length; triangle++)
        {
            var (a, b, c) = (starts[3 * triangle], starts[3 * triangle + 1], starts[3 * triangle + 2]);
            Vector2 min = Vector2.Min(a, Vector2.Min(b, c)) / BucketSize;
            Vector2 max = Vector2.Max(a, Vector2.Max(b, c)) / BucketSize;
            for (int z = (int)min.Y; z <= (int)max.Y; z++)
            for (int x = (int)min.X; x <= (int)max.X; x++)
                (buckets[z * BucketsAcross + x] ??= []).Add(triangle);
        }
    }
}
