namespace Stage;

/// <summary>A pair of whole numbers, such as a size in pixels.</summary>
public struct Vector2Int(int x, int y)
{
    public int X = x;
    public int Y = y;

    public override readonly string ToString() => $"({X}, {Y})";
}
