/*
 * Holds an axis-aligned box as centre and half size, and grows, tests and transforms it. Size, Min
 * and Max are worked out from the two fields on demand; both Encapsulate overloads go the other
 * way, building new corners and overwriting the struct through MinMax.
 */
namespace Stage;

/// <summary>An axis-aligned bounding box, stored as its centre and half size.</summary>
public struct Bounds(Vector3 center, Vector3 size)
{
    public Vector3 Center = center;
    public Vector3 Extents = size * 0.5f;

    public readonly Vector3 Size => Extents * 2f;
    public readonly Vector3 Min => Center - Extents;
    public readonly Vector3 Max => Center + Extents;

    public static Bounds MinMax(Vector3 min, Vector3 max) => new((min + max) * 0.5f, max - min);

    /// <summary>
    /// A default box is a single point at the origin, so growing one from it keeps the origin
    /// inside.
    /// </summary>
    public void Encapsulate(Vector3 point) => this = MinMax(Vector3.Min(Min, point), Vector3.Max(Max, point));

    public void Encapsulate(Bounds other) => this = MinMax(Vector3.Min(Min, other.Min), Vector3.Max(Max, other.Max));

    public readonly bool Contains(Vector3 p) =>
        (p - Center) is var d
        && MathF.Abs(d.X) <= Extents.X
        && MathF.Abs(d.Y) <= Extents.Y
        && MathF.Abs(d.Z) <= Extents.Z;

    public readonly bool Intersects(Bounds o)
    {
        Vector3 d = Center - o.Center;
        Vector3 e = Extents + o.Extents;
        return MathF.Abs(d.X) <= e.X && MathF.Abs(d.Y) <= e.Y && MathF.Abs(d.Z) <= e.Z;
    }

    public readonly Vector3 ClosestPoint(Vector3 p) => Vector3.Max(Min, Vector3.Min(Max, p));

    /// <summary>Returns the axis-aligned box that encloses this one after a transformation.</summary>
    public readonly Bounds Transformed(Matrix4x4 by)
    {
        // The three half axes are transformed separately and their absolute components added,
        // which is the farthest a corner can reach. Half sizes of 1 turned 45 degrees about z give
        // 0.707 + 0.707 = 1.414 in x.
        Vector3 x = by.MultiplyVector(new(Extents.X, 0, 0));
        Vector3 y = by.MultiplyVector(new(0, Extents.Y, 0));
        Vector3 z = by.MultiplyVector(new(0, 0, Extents.Z));
        Vector3 half = new(
            MathF.Abs(x.X) + MathF.Abs(y.X) + MathF.Abs(z.X),
            MathF.Abs(x.Y) + MathF.Abs(y.Y) + MathF.Abs(z.Y),
            MathF.Abs(x.Z) + MathF.Abs(y.Z) + MathF.Abs(z.Z)
        );
        return new(by.MultiplyPoint3x4(Center), half * 2f);
    }
}
