namespace Stage.Navigation;

/// <summary>A corner of a region's outline on the grid.</summary>
/// <param name="Neighbour">The region beyond the edge that starts at this corner, or -1 for a wall.</param>
internal readonly record struct OutlineCorner(int X, int Z, int Neighbour)
{
    /// <summary>
    /// Twice the signed area of a triangle. It is positive if c lies to the left of the line from a to b.
    /// </summary>
    public static int Turn(OutlineCorner a, OutlineCorner b, OutlineCorner c) =>
        (b.X - a.X) * (c.Z - a.Z) - (b.Z - a.Z) * (c.X - a.X);

    public int SqrDistance(OutlineCorner other) => (X - other.X) * (X - other.X) + (Z - other.Z) * (Z - other.Z);
}

/// <summary>
/// Partitions floors into monotone regions: stacks of one run per row, in which each run connects to the next along
/// their whole overlap. Such a region has no holes and never overlaps itself, even on a spiral staircase.
/// </summary>
internal sealed class NavRegions
{
    /// <summary>Bounds the length of outlines, whose triangulation takes quadratic time.</summary>
    private const int MaxRows = 256;

    private readonly NavFloors floors;
    private readonly int[] regionOfRun;
    private readonly List<List<FloorRun>> regions = [];

    public NavRegions(NavFloors floors)
    {
        this.floors = floors;
        FloorRun[] runs = floors.Runs;
        regionOfRun = new int[runs.Length];
        int[] linksBack = new int[runs.Length];
        int[] linksOn = new int[runs.Length];
        int[] continued = new int[runs.Length];
        Array.Fill(continued, -1);
        for (int i = 0; i < runs.Length; i++)
        {
            var (first, end) = floors.RunsOfRow(runs[i].Row - 1);
            for (int before = first; before < end && runs[before].Start < runs[i].End; before++)
            {
                var (connected, overlap) = Compare(runs[before], runs[i]);
                if (connected == 0)
                    continue;
                linksBack[i]++;
                linksOn[before]++;
                continued[i] = connected == overlap ? before : -1;
            }
        }

        for (int i = 0; i < runs.Length; i++)
        {
            int before = continued[i];
            bool continues =
                before >= 0
                && linksBack[i] == 1
                && linksOn[before] == 1
                && regions[regionOfRun[before]].Count < MaxRows;
            if (!continues)
                regions.Add([]);
            regionOfRun[i] = continues ? regionOfRun[before] : regions.Count - 1;
            regions[regionOfRun[i]].Add(runs[i]);
        }
    }

    public int Count => regions.Count;

    /// <summary>The first run of a region. All its runs have the same area and flags.</summary>
    public FloorRun this[int region] => regions[region][0];

    /// <summary>The level of the region's cell that is nearest to a point.</summary>
    public int LevelAt(int region, Vector2 at)
    {
        List<FloorRun> rows = regions[region];
        FloorRun run = rows[Math.Clamp((int)at.Y - rows[0].Row, 0, rows.Count - 1)];
        return floors.LevelAt(run, Math.Clamp((int)at.X, run.Start, run.End - 1));
    }

    /// <summary>Traces a region counter-clockwise in (x, z), leaving out corners at which nothing changes.</summary>
    public List<OutlineCorner> Trace(int region)
    {
        List<FloorRun> rows = regions[region];
        List<OutlineCorner> outline = [];
        var heading = (X: 0, Z: 0);

        Bottom(rows[0], rows[0].Start, rows[0].End);
        for (int i = 0; i < rows.Count; i++)
        {
            FloorRun run = rows[i];
            Edge(run, run.End - 1, (run.End, run.Row), (0, 1));
            if (i + 1 < rows.Count)
                Bottom(rows[i + 1], run.End, rows[i + 1].End);
            Top(run, run.End, i + 1 < rows.Count ? rows[i + 1].End : run.Start);
        }
        for (int i = rows.Count - 1; i >= 0; i--)
        {
            FloorRun run = rows[i];
            Edge(run, run.Start, (run.Start, run.Row + 1), (0, -1));
            if (i == 0)
                break;
            Bottom(run, run.Start, rows[i - 1].Start);
            Top(rows[i - 1], run.Start, rows[i - 1].Start);
        }
        return outline;

        void Bottom(in FloorRun run, int from, int to)
        {
            for (int x = from; x < to; x++)
                Edge(run, x, (x, run.Row), (1, 0));
        }

        void Top(in FloorRun run, int from, int to)
        {
            for (int x = from; x > to; x--)
                Edge(run, x - 1, (x, run.Row + 1), (-1, 0));
        }

        // The cell is on the left of its edge, and the neighbour on the right.
        void Edge(in FloorRun run, int cell, (int X, int Z) from, (int X, int Z) direction)
        {
            int beyond = floors.RunAt(cell + direction.Z, run.Row - direction.X, floors.LevelAt(run, cell));
            int neighbour = beyond < 0 ? -1 : regionOfRun[beyond];
            if (direction != heading || neighbour != outline[^1].Neighbour)
                outline.Add(new(from.X, from.Z, neighbour));
            heading = direction;
        }
    }

    /// <summary>Counts the columns that two runs of the same kind share, and those in which they connect.</summary>
    private (int Connected, int Overlap) Compare(in FloorRun a, in FloorRun b)
    {
        int from = Math.Max(a.Start, b.Start);
        int overlap = Math.Min(a.End, b.End) - from;
        if (overlap <= 0 || a.Area != b.Area || a.Flags != b.Flags)
            return (0, 0);
        ReadOnlySpan<ushort> ofA = floors.Levels.AsSpan(a.FirstLevel + from - a.Start, overlap);
        ReadOnlySpan<ushort> ofB = floors.Levels.AsSpan(b.FirstLevel + from - b.Start, overlap);
        NavGrid grid = floors.Grid;
        int connected = 0;
        for (int i = 0; i < overlap; i++)
            connected += grid.Connects(ofA[i], ofB[i]) ? 1 : 0;
        return (connected, overlap);
    }
}
