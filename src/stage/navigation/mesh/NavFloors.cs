namespace Stage.Navigation;

/// <summary>Connected floor cells of one row that have the same area and flags.</summary>
/// <param name="End">The first cell after the run.</param>
/// <param name="FirstLevel">The index of the first cell's height among all levels.</param>
internal readonly record struct FloorRun(int Row, int Start, int End, int FirstLevel, int Area, int Flags);

/// <summary>
/// The walkable cells of a navigation mesh, as runs sorted by row and start. This is what the bake stores: triangles
/// are derived from it, heights are read from it, and obstacles are carved out of it. It is immutable.
/// </summary>
internal sealed class NavFloors
{
    private readonly int[] firstOfRow;

    /// <exception cref="InvalidDataException">The runs do not fit the grid or the levels.</exception>
    public NavFloors(NavGrid grid, FloorRun[] runs, ushort[] levels)
    {
        if (!grid.IsValid)
            throw new InvalidDataException("The grid is not valid.");
        Grid = grid;
        Runs = runs;
        Levels = levels;
        firstOfRow = new int[grid.Depth + 1];
        FloorRun before = default;
        foreach (FloorRun run in runs)
        {
            bool isInGrid =
                (uint)run.Row < grid.Depth && run.Start >= 0 && run.Start < run.End && run.End <= grid.Width;
            bool hasLevels = run.FirstLevel >= 0 && run.FirstLevel <= levels.Length - (run.End - run.Start);
            if (!isInGrid || !hasLevels || (uint)run.Area >= NavMesh.MaxAreas || CompareRuns(before, run) > 0)
                throw new InvalidDataException("A row of floors is not valid.");
            firstOfRow[run.Row + 1]++;
            before = run;
        }
        for (int row = 0; row < grid.Depth; row++)
            firstOfRow[row + 1] += firstOfRow[row];
    }

    public NavGrid Grid { get; }
    public FloorRun[] Runs { get; }
    public ushort[] Levels { get; }

    /// <summary>The indices of a row's runs. A row outside the grid has none.</summary>
    public (int First, int End) RunsOfRow(int row) =>
        (uint)row < Grid.Depth ? (firstOfRow[row], firstOfRow[row + 1]) : (0, 0);

    public int LevelAt(in FloorRun run, int x) => Levels[run.FirstLevel + x - run.Start];

    /// <summary>The run that has a floor in this cell within a step of the level, or -1.</summary>
    public int RunAt(int x, int row, int level)
    {
        var (first, end) = RunsOfRow(row);
        for (int i = first; i < end && Runs[i].Start <= x; i++)
            if (x < Runs[i].End && Grid.Connects(LevelAt(Runs[i], x), level))
                return i;
        return -1;
    }

    /// <summary>Interpolates between the centres of the cells around a point that connect to the given level.</summary>
    public float SmoothLevel(Vector2 at, int level)
    {
        int left = (int)MathF.Floor(at.X - 0.5f);
        int near = (int)MathF.Floor(at.Y - 0.5f);
        float rise = 0f;
        float weights = 1e-6f;
        for (int row = near; row <= near + 1; row++)
        for (int x = left; x <= left + 1; x++)
        {
            int run = RunAt(x, row, level);
            if (run < 0)
                continue;
            float weight = (1f - MathF.Abs(x + 0.5f - at.X)) * (1f - MathF.Abs(row + 0.5f - at.Y));
            rise += weight * (LevelAt(Runs[run], x) - level);
            weights += weight;
        }
        return level + rise / weights;
    }

    /// <summary>These floors without the cells on which an agent would touch one of the obstacles.</summary>
    public NavFloors Without(IReadOnlyList<Footprint> obstacles)
    {
        var reaches = obstacles.Select(obstacle => Grid.CellsUnder(obstacle.BoundsWith(Grid.AgentRadius))).ToArray();
        List<FloorRun> kept = [];
        bool[] isBlocked = new bool[Grid.Width];
        foreach (FloorRun run in Runs)
        {
            for (int i = 0; i < reaches.Length; i++)
            {
                var (left, near, right, far) = reaches[i];
                if (run.Row < near || run.Row > far)
                    continue;
                for (int x = Math.Max(left, run.Start); x <= Math.Min(right, run.End - 1); x++)
                    isBlocked[x] |= obstacles[i]
                        .Blocks(Grid.CenterOf(x, run.Row, LevelAt(run, x)), Grid.AgentRadius, Grid.AgentHeight);
            }
            Span<bool> cells = isBlocked.AsSpan(run.Start..run.End);
            foreach (Range free in ((ReadOnlySpan<bool>)cells).Split(true))
                if (free.GetOffsetAndLength(cells.Length) is (var offset, > 0 and var length))
                    kept.Add(
                        run with
                        {
                            Start = run.Start + offset,
                            End = run.Start + offset + length,
                            FirstLevel = run.FirstLevel + offset,
                        }
                    );
            cells.Clear();
        }
        kept.Sort(CompareRuns);
        return new(Grid, [.. kept], Levels);
    }

    private static int CompareRuns(FloorRun a, FloorRun b) => a.Row != b.Row ? a.Row - b.Row : a.Start - b.Start;
}
