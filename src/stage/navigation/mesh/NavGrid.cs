namespace Stage.Navigation;

/// <summary>
/// The grid that a navigation mesh is baked on. Meshes and queries work in its cells, where every vertex is an integer.
/// Heights are stored as 16-bit levels above the origin.
/// </summary>
/// <param name="LevelHeight">The metres between two levels.</param>
/// <param name="Climb">The most levels by which two connected cells differ.</param>
/// <param name="Simplify">How far, in cells, outlines may stray from the grid.</param>
internal readonly record struct NavGrid(
    Vector3 Origin,
    float Cell,
    int Width,
    int Depth,
    float LevelHeight,
    int Climb,
    float AgentRadius,
    float AgentHeight,
    float Simplify
)
{
    public const float MaxCoordinate = 1e6f;
    private const int MaxSide = 16384;
    private const int MaxCells = 1 << 25;

    public bool IsValid =>
        Origin.Length < 2f * MaxCoordinate
        && Cell is >= 0.01f and <= 100f
        && Width is > 0 and <= MaxSide
        && Depth is > 0 and <= MaxSide
        && Width * Depth <= MaxCells
        && LevelHeight is > 0f and <= 100f
        && Climb >= 0
        && AgentRadius is >= 0f and <= 100f
        && AgentHeight is > 0f and <= 100f
        && Simplify is >= 0f and <= 10f;

    public static NavGrid Around(Bounds bounds, NavBakeSettings settings)
    {
        // Cells line up with the world's origin, and levels are a power of two, so round coordinates stay exact.
        float cell = settings.Cell;
        Vector3 min = bounds.Min;
        Vector3 origin = new(MathF.Floor(min.X / cell) * cell, MathF.Floor(min.Y), MathF.Floor(min.Z / cell) * cell);
        Vector3 size = bounds.Max - origin;
        float levelHeight = 1f / 256f;
        while (size.Y / levelHeight > ushort.MaxValue)
            levelHeight *= 2f;
        NavGrid grid = new(
            origin,
            cell,
            Math.Max((int)MathF.Ceiling(size.X / cell), 1),
            Math.Max((int)MathF.Ceiling(size.Z / cell), 1),
            levelHeight,
            (int)MathF.Ceiling(settings.Climb / levelHeight),
            settings.Radius,
            settings.Height,
            settings.Simplify
        );
        return grid.IsValid
            ? grid
            : throw new ArgumentException(
                $"{grid.Width} by {grid.Depth} cells are too many. Choose a larger \"Cell\"."
            );
    }

    public bool Connects(int level, int otherLevel) => Math.Abs(level - otherLevel) <= Climb;

    public ushort ToLevel(float height) =>
        (ushort)Maths.Clamp(MathF.Round((height - Origin.Y) / LevelHeight), 0f, ushort.MaxValue);

    public Vector2 ToCells(Vector3 world) => new((world.X - Origin.X) / Cell, (world.Z - Origin.Z) / Cell);

    public Vector3 ToWorld(Vector2 at, float level) =>
        Origin + new Vector3(at.X * Cell, level * LevelHeight, at.Y * Cell);

    public Vector3 CenterOf(int x, int z, int level) => ToWorld(new(x + 0.5f, z + 0.5f), level);

    /// <summary>The cells that a box covers, inclusive. The range is empty if the box lies outside the grid.</summary>
    public (int Left, int Near, int Right, int Far) CellsUnder(Bounds box)
    {
        Vector2 min = ToCells(box.Min);
        Vector2 max = ToCells(box.Max);
        return (
            Math.Max((int)MathF.Floor(min.X), 0),
            Math.Max((int)MathF.Floor(min.Y), 0),
            Math.Min((int)MathF.Floor(max.X), Width - 1),
            Math.Min((int)MathF.Floor(max.Y), Depth - 1)
        );
    }
}
