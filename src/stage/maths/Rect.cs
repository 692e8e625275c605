/*
 * Stores a rectangle as a corner and a size, and derives edges, corners and centre from them. The
 * setters differ in what they hold still: Position and Center move the whole rectangle, Size keeps
 * the lower left corner, and the edge setters, with Min and Max built on them, keep the opposite
 * edge. Negative sizes are stored as given.
 */
namespace Stage;

/// <summary>A rectangle by its lower left corner and size.</summary>
public struct Rect(float x, float y, float width, float height) : IEquatable<Rect>
{
    public float X = x;
    public float Y = y;
    public float Width = width;
    public float Height = height;

    public Rect(Vector2 position, Vector2 size)
        : this(position.X, position.Y, size.X, size.Y) { }

    public static Rect MinMax(float xMin, float yMin, float xMax, float yMax) =>
        new(xMin, yMin, xMax - xMin, yMax - yMin);

    public float XMin
    {
        readonly get => X;
        set
        {
            // The width must change first, as it needs the old X. With X 2 and Width 5, setting 4
            // gives Width 3 and then X 4, so the right edge stays at 7. YMin works the same way.
            Width += X - value;
            X = value;
        }
    }
    public float YMin
    {
        readonly get => Y;
        set
        {
            Height += Y - value;
            Y = value;
        }
    }
    public float XMax
    {
        readonly get => X + Width;
        // Moves only the right edge; a value left of X makes the width negative.
        set => Width = value - X;
    }
    public float YMax
    {
        readonly get => Y + Height;
        set => Height = value - Y;
    }
    public Vector2 Position
    {
        readonly get => new(X, Y);
        set
        {
            X = value.X;
            Y = value.Y;
        }
    }
    public Vector2 Size
    {
        readonly get => new(Width, Height);
        set
        {
            Width = value.X;
            Height = value.Y;
        }
    }
    public Vector2 Center
    {
        readonly get => new(X + Width / 2f, Y + Height / 2f);
        set
        {
            X = value.X - Width / 2f;
            Y = value.Y - Height / 2f;
        }
    }
    public Vector2 Min
    {
        readonly get => new(X, Y);
        set => (XMin, YMin) = (value.X, value.Y);
    }
    public Vector2 Max
    {
        readonly get => new(XMax, YMax);
        set => (XMax, YMax) = (value.X, value.Y);
    }

    /// <summary>The lower and left edges belong to the rectangle, the others do not.</summary>
    public readonly bool Contains(Vector2 p) => p.X >= X && p.X < XMax && p.Y >= Y && p.Y < YMax;

    /// <summary>
    /// Strict comparisons, so rectangles that merely share an edge don't overlap.
    /// </summary>
    public readonly bool Overlaps(Rect o) => o.XMax > X && o.X < XMax && o.YMax > Y && o.Y < YMax;

    /// <summary>
    /// Lerp clamps, so inputs outside 0 to 1 land on an edge.
    /// </summary>
    public static Vector2 NormalizedToPoint(Rect r, Vector2 n) =>
        new(Maths.Lerp(r.X, r.XMax, n.X), Maths.Lerp(r.Y, r.YMax, n.Y));

    /// <summary>
    /// Points outside are clamped to 0 or 1, and an axis of zero size gives 0 rather than a
    /// division by zero.
    /// </summary>
    public static Vector2 PointToNormalized(Rect r, Vector2 p) =>
        new(Maths.InverseLerp(r.X, r.XMax, p.X), Maths.InverseLerp(r.Y, r.YMax, p.Y));

    public static bool operator ==(Rect a, Rect b) =>
        a.X == b.X && a.Y == b.Y && a.Width == b.Width && a.Height == b.Height;

    public static bool operator !=(Rect a, Rect b) => !(a == b);

    public readonly bool Equals(Rect other) => this == other;

    public override readonly bool Equals(object? other) => other is Rect r && this == r;

    public override readonly int GetHashCode() => HashCode.Combine(X, Y, Width, Height);

    public override readonly string ToString() => $"(x:{X:F2}, y:{Y:F2}, width:{Width:F2}, height:{Height:F2})";
}
