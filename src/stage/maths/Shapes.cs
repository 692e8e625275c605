/*
 * Models regions and lines in space as small value types over floats. The rectangle keeps a corner
 * and a size, the box a centre and half sizes, and their other edges and corners are computed from
 * these on each read, so they cannot go stale. Growing a box rebuilds it from its two extreme
 * corners and overwrites the whole value. A ray fixes its direction's length when it is built, and
 * the plane's ray test counts on this to give a distance in world units.
 */
namespace Stage;

/// <summary>A rectangle by its lower left corner and size.</summary>
public struct Rect(float x, float y, float width, float height) : IEquatable<Rect>
{
    public float X = x, Y = y, Width = width, Height = height;

    public Rect(Vector2 position, Vector2 size) : this(position.X, position.Y, size.X, size.Y) { }
    public static Rect MinMax(float xMin, float yMin, float xMax, float yMax) => new(xMin, yMin, xMax - xMin, yMax - yMin);

    /// <summary>
    /// Moves the left edge and keeps the right one. Width must change first, while X still has its
    /// old value: with X 2 and Width 3, setting 1 gives Width 4 and X 1, so XMax stays 5.
    /// </summary>
    public float XMin { readonly get => X; set { Width += X - value; X = value; } }
    public float YMin { readonly get => Y; set { Height += Y - value; Y = value; } }
    public float XMax { readonly get => X + Width; set => Width = value - X; }
    public float YMax { readonly get => Y + Height; set => Height = value - Y; }
    public Vector2 Position { readonly get => new(X, Y); set { X = value.X; Y = value.Y; } }
    public Vector2 Size { readonly get => new(Width, Height); set { Width = value.X; Height = value.Y; } }
    public Vector2 Center { readonly get => new(X + Width / 2f, Y + Height / 2f); set { X = value.X - Width / 2f; Y = value.Y - Height / 2f; } }
    public readonly Vector2 Min => new(X, Y);
    public readonly Vector2 Max => new(XMax, YMax);

    /// <summary>The lower and left edges belong to the rectangle, the others do not.</summary>
    public readonly bool Contains(Vector2 p) => p.X >= X && p.X < XMax && p.Y >= Y && p.Y < YMax;
    /// <summary>
    /// Strict comparisons leave out rectangles that only share an edge: spans of 0 to 1 and 1 to 2
    /// do not overlap.
    /// </summary>
    public readonly bool Overlaps(Rect o) => o.XMax > X && o.X < XMax && o.YMax > Y && o.Y < YMax;

    public static Vector2 NormalizedToPoint(Rect r, Vector2 n) => new(Maths.Lerp(r.X, r.XMax, n.X), Maths.Lerp(r.Y, r.YMax, n.Y));
    public static Vector2 PointToNormalized(Rect r, Vector2 p) => new(Maths.InverseLerp(r.X, r.XMax, p.X), Maths.InverseLerp(r.Y, r.YMax, p.Y));

    public static bool operator ==(Rect a, Rect b) => a.X == b.X && a.Y == b.Y && a.Width == b.Width && a.Height == b.Height;
    public static bool operator !=(Rect a, Rect b) => !(a == b);
    public readonly bool Equals(Rect other) => this == other;
    public override readonly bool Equals(object? other) => other is Rect r && this == r;
    public override readonly int GetHashCode() => HashCode.Combine(X, Y, Width, Height);
    public override readonly string ToString() => $"(x:{X:F2}, y:{Y:F2}, width:{Width:F2}, height:{Height:F2})";
}

/// <summary>A box along the axes, by its centre and half size.</summary>
public struct Bounds(Vector3 center, Vector3 size)
{
    /// <summary>
    /// The constructor takes the full size and keeps half of it, so code that builds a box from
    /// extents has to double them.
    /// </summary>
    public Vector3 Center = center, Extents = size * 0.5f;

    public readonly Vector3 Size => Extents * 2f;
    public readonly Vector3 Min => Center - Extents;
    public readonly Vector3 Max => Center + Extents;

    public static Bounds MinMax(Vector3 min, Vector3 max) => new((min + max) * 0.5f, max - min);
    /// <summary>
    /// A default box is a point at the origin and would keep the origin inside, so start from the
    /// first point instead.
    /// </summary>
    public void Encapsulate(Vector3 point) => this = MinMax(Vector3.Min(Min, point), Vector3.Max(Max, point));
    public void Encapsulate(Bounds other) => this = MinMax(Vector3.Min(Min, other.Min), Vector3.Max(Max, other.Max));
    public readonly bool Contains(Vector3 p) => (p - Center) is var d && MathF.Abs(d.X) <= Extents.X && MathF.Abs(d.Y) <= Extents.Y && MathF.Abs(d.Z) <= Extents.Z;

    public readonly bool Intersects(Bounds o)
    {
        Vector3 d = Center - o.Center, e = Extents + o.Extents;
        // The boxes meet when their centres are no further apart on each axis than the two half
        // sizes together. Touching faces count, unlike in Rect.Overlaps.
        return MathF.Abs(d.X) <= e.X && MathF.Abs(d.Y) <= e.Y && MathF.Abs(d.Z) <= e.Z;
    }

    public readonly Vector3 ClosestPoint(Vector3 p) => Vector3.Max(Min, Vector3.Min(Max, p));

    /// <summary>The box along the axes around this one after the transformation.</summary>
    public readonly Bounds Transformed(Matrix4x4 by)
    {
        Vector3 x = by.MultiplyVector(new(Extents.X, 0, 0)), y = by.MultiplyVector(new(0, Extents.Y, 0)), z = by.MultiplyVector(new(0, 0, Extents.Z));
        // Absolute values add up to the reach of the furthest corner on each axis. Half sizes of 1
        // turned by 45 degrees about z reach 0.71 + 0.71 = 1.41 along x and y.
        Vector3 half = new(MathF.Abs(x.X) + MathF.Abs(y.X) + MathF.Abs(z.X), MathF.Abs(x.Y) + MathF.Abs(y.Y) + MathF.Abs(z.Y), MathF.Abs(x.Z) + MathF.Abs(y.Z) + MathF.Abs(z.Z));
        return new(by.MultiplyPoint3x4(Center), half * 2f);
    }
}

/// <summary>A half line; the direction has length one.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public readonly Vector3 Origin = origin, Direction = direction.Normalized;
    public Vector3 GetPoint(float distance) => Origin + Direction * distance;
}

/// <summary>The points p with dot(normal, p) + distance = 0; the normal's side counts as positive.</summary>
public readonly struct Plane(Vector3 normal, float distance)
{
    public readonly Vector3 Normal = normal;
    public readonly float Distance = distance;

    /// <summary>
    /// Subtracting the point's own height along the normal puts the point on the plane: normal (0,
    /// 2, 0) and point (0, 3, 0) give normal (0, 1, 0) and distance -3. The other constructor
    /// stores its normal as given.
    /// </summary>
    public Plane(Vector3 normal, Vector3 point) : this(normal.Normalized, -Vector3.Dot(normal.Normalized, point)) { }
    public float DistanceTo(Vector3 point) => Vector3.Dot(Normal, point) + Distance;

    /// <summary>Where the ray meets the plane; false when it runs along it or away from it.</summary>
    public bool Raycast(Ray ray, out float at)
    {
        float along = Vector3.Dot(ray.Direction, Normal);
        // A ray almost parallel to the plane gets 0, which avoids a division by nearly zero and
        // counts as a miss below. From height 5 straight down to the ground, along is -1 and the
        // result is 5.
        at = MathF.Abs(along) < 1e-8f ? 0f : -DistanceTo(ray.Origin) / along;
        return at > 0f;
    }
}
