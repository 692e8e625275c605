namespace Games.Common.FindPath;

/// <summary>A cell of a path.</summary>
public readonly record struct EPoint(int row, int col)
{
    public string toString() => $"<{row},{col}>";
}
