namespace Stage.Navigation;

/// <summary>
/// Collects world-space geometry and bakes a navigation mesh from it. It needs no host. Bad settings or geometry throw
/// an <see cref="ArgumentException"/> whose message is meant for the author.
/// </summary>
public sealed class NavBaker
{
    private readonly List<(Vector3[] Corners, bool IsConvexSolid)> shapes = [];
    private readonly List<(Matrix4x4 Box, int Area, int Flags)> areas = [];

    /// <summary>
    /// Adds a surface, three corners per triangle. It is walked on where Cross(b - a, c - a) points up.
    /// </summary>
    public void AddSurface(IEnumerable<Vector3> corners) => shapes.Add(([.. corners], false));

    /// <summary>Adds the surface of a convex body. Unlike a mere surface, it leaves no floor inside.</summary>
    public void AddSolid(IEnumerable<Vector3> corners) => shapes.Add(([.. corners], true));

    /// <summary>Adds a solid box, given as the transform of a unit cube around the origin.</summary>
    public void AddBox(Matrix4x4 box)
    {
        // The bits of a corner's number are its x, y and z.
        int[][] faces =
        [
            [2, 6, 7, 3],
            [0, 1, 5, 4],
            [0, 2, 3, 1],
            [4, 5, 7, 6],
            [0, 4, 6, 2],
            [1, 3, 7, 5],
        ];
        var corners = faces.SelectMany(face => (int[])[face[0], face[1], face[2], face[0], face[2], face[3]]);
        AddSolid(Transform(corners.Select(i => new Vector3(i & 1, i >> 1 & 1, i >> 2) - Vector3.One * 0.5f), box));
    }

    public void AddTerrain(TerrainData terrain, Vector3 position)
    {
        for (int z = 0; z < terrain.Cells; z++)
        {
            List<Vector3> row = [];
            for (int i = 0; i < terrain.Cells * 2; i++)
            {
                var (a, b, c) = terrain.GetTriangle(i / 2, z, i % 2);
                row.AddRange(a + position, b + position, c + position);
            }
            AddSurface(row);
        }
    }

    /// <summary>Paints the floors inside a transformed unit cube. Later boxes paint over earlier ones.</summary>
    public void AddArea(Matrix4x4 box, string area, int flags = NavArea.DefaultFlags) =>
        areas.Add((box, NavMesh.RequireArea(area), flags));

    public NavMeshData Bake(NavBakeSettings settings)
    {
        settings.Validate();
        NavGrid grid = NavGrid.Around(GeometryBounds(), settings);
        SolidColumns solids = new(grid, settings);
        foreach (var (corners, isConvexSolid) in shapes)
            solids.Add(corners, isConvexSolid);

        FloorCells floors = new(grid, solids);
        int[] onlyAreas = Array.ConvertAll(settings.OnlyAreas, NavMesh.RequireArea);
        if (onlyAreas.Length > 0)
            floors.DropAll();
        foreach (var (box, area, flags) in areas)
            floors.Paint(
                box,
                area,
                flags,
                onlyAreas.Length > 0 ? onlyAreas.Contains(area) : area != NavMesh.NotWalkable
            );
        floors.Erode();
        return new(floors.ToRuns(), NavMesh.GetAgentTypeId(settings.Agent));
    }

    /// <summary>Transforms triangles. A mirroring transform would turn them inside out, so it reverses them.</summary>
    internal static IEnumerable<Vector3> Transform(IEnumerable<Vector3> corners, Matrix4x4 by) =>
        (by.Determinant < 0f ? corners.Reverse() : corners).Select(corner => by.MultiplyPoint3x4(corner));

    private Bounds GeometryBounds()
    {
        Vector3 min = Vector3.One * float.MaxValue;
        Vector3 max = -min;
        foreach (Vector3 corner in shapes.SelectMany(shape => shape.Corners))
        {
            if (!(corner.Length < NavGrid.MaxCoordinate))
                throw new ArgumentException($"The geometry has a corner at {corner}, which is too far out.");
            (min, max) = (Vector3.Min(min, corner), Vector3.Max(max, corner));
        }
        return min.X <= max.X ? Bounds.MinMax(min, max) : throw new ArgumentException("There is no geometry to bake.");
    }
}
