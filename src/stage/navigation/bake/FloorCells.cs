namespace Stage.Navigation;

/// <summary>The second step of the bake: every cell that can be stood on, with its area and flags.</summary>
internal sealed class FloorCells
{
    private record struct Floor(ushort X, ushort Z, ushort Level, byte Area, bool IsDropped, int Flags);

    private static readonly (int X, int Z)[] Directions = [(1, 0), (0, 1), (-1, 0), (0, -1)];

    private readonly NavGrid grid;
    private readonly Floor[] floors;

    /// <summary>For each column the index of its lowest floor, and the number of all floors at the end.</summary>
    private readonly int[] firstOfColumn;

    public FloorCells(NavGrid grid, SolidColumns solids)
    {
        this.grid = grid;
        firstOfColumn = new int[grid.Width * grid.Depth + 1];
        List<Floor> found = [];
        List<float> heights = [];
        for (ushort z = 0; z < grid.Depth; z++)
        for (ushort x = 0; x < grid.Width; x++)
        {
            solids.GetFloors(x, z, heights);
            foreach (float height in heights)
                found.Add(new(x, z, grid.ToLevel(height), NavMesh.Walkable, false, NavArea.DefaultFlags));
            firstOfColumn[z * grid.Width + x + 1] = found.Count;
        }
        floors = [.. found];
    }

    public void DropAll()
    {
        foreach (ref Floor floor in floors.AsSpan())
            floor.IsDropped = true;
    }

    /// <summary>
    /// Gives an area and flags to the floors inside a transformed unit cube, and keeps or drops them.
    /// </summary>
    public void Paint(Matrix4x4 box, int area, int flags, bool keep)
    {
        Bounds cube = new(Vector3.Zero, Vector3.One);
        Matrix4x4 toBox = box.Inverse;
        var (left, near, right, far) = grid.CellsUnder(cube.Transformed(box));
        for (int z = near; z <= far; z++)
        for (int x = left; x <= right; x++)
            foreach (ref Floor floor in Column(x, z))
                if (cube.Contains(toBox.MultiplyPoint3x4(grid.CenterOf(x, z, floor.Level))))
                    (floor.Area, floor.Flags, floor.IsDropped) = ((byte)area, flags, !keep);
    }

    /// <summary>Drops the floors whose centre is closer than the agent's radius to a wall or a ledge.</summary>
    public void Erode()
    {
        // Each floor passes the blocked cell that is nearest to it on to its neighbours, as far as the radius reaches.
        float[] clearance = new float[floors.Length];
        float radius = grid.AgentRadius / grid.Cell;
        Array.Fill(clearance, radius * radius);
        Queue<(int Floor, int WallX, int WallZ)> open = [];
        for (int i = 0; i < floors.Length; i++)
            foreach (var (x, z) in Directions)
                if (!floors[i].IsDropped && Neighbour(i, x, z) < 0)
                    Reach(i, floors[i].X + x, floors[i].Z + z);
        while (open.TryDequeue(out var from))
            foreach (var (x, z) in Directions)
                if (Neighbour(from.Floor, x, z) is >= 0 and var next)
                    Reach(next, from.WallX, from.WallZ);

        for (int i = 0; i < floors.Length; i++)
            floors[i].IsDropped |= clearance[i] < radius * radius;

        void Reach(int floor, int wallX, int wallZ)
        {
            float x = MathF.Max(Math.Abs(floors[floor].X - wallX) - 0.5f, 0f);
            float z = MathF.Max(Math.Abs(floors[floor].Z - wallZ) - 0.5f, 0f);
            if (x * x + z * z >= clearance[floor])
                return;
            clearance[floor] = x * x + z * z;
            open.Enqueue((floor, wallX, wallZ));
        }
    }

    /// <summary>Joins the connected floors of each row that have the same area and flags.</summary>
    public NavFloors ToRuns()
    {
        List<FloorRun> runs = [];
        List<ushort> levels = [];
        bool[] isTaken = new bool[floors.Length];
        for (int first = 0; first < floors.Length; first++)
        {
            Floor start = floors[first];
            if (start.IsDropped || isTaken[first])
                continue;
            int firstLevel = levels.Count;
            for (int i = first; i >= 0 && !isTaken[i]; i = Neighbour(i, 1, 0))
            {
                if ((floors[i].Area, floors[i].Flags) != (start.Area, start.Flags))
                    break;
                isTaken[i] = true;
                levels.Add(floors[i].Level);
            }
            runs.Add(new(start.Z, start.X, start.X + levels.Count - firstLevel, firstLevel, start.Area, start.Flags));
        }
        return new(grid, [.. runs], [.. levels]);
    }

    private Span<Floor> Column(int x, int z) =>
        floors.AsSpan(firstOfColumn[z * grid.Width + x]..firstOfColumn[z * grid.Width + x + 1]);

    /// <summary>The floor of the next column that is within a step of this one, or -1.</summary>
    private int Neighbour(int floor, int stepX, int stepZ)
    {
        int x = floors[floor].X + stepX;
        int z = floors[floor].Z + stepZ;
        if ((uint)x >= grid.Width || (uint)z >= grid.Depth)
            return -1;
        for (int i = firstOfColumn[z * grid.Width + x]; i < firstOfColumn[z * grid.Width + x + 1]; i++)
            if (!floors[i].IsDropped && grid.Connects(floors[i].Level, floors[floor].Level))
                return i;
        return -1;
    }
}
