using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Stage.Collisions;

internal enum ShapeKind : byte
{
    /// <summary>The segment from -U to U. A sphere is a capsule without length.</summary>
    Capsule,

    /// <summary>U, V and W are the half axes.</summary>
    Box,

    /// <summary>U and V are the edges from the first corner; their cross product points out of the front.</summary>
    Triangle,

    /// <summary>The convex hull of points, for which U, V and W are the x, y and z axes.</summary>
    Hull,
}

/// <summary>
/// A convex shape in world space: a polytope (the core), rounded by a radius. Every collider is one such shape or many
/// triangles. Its vertices are relative to <c>Position</c>, which keeps them precise far from the origin.
/// </summary>
internal readonly record struct ConvexShape(
    ShapeKind Kind,
    Vector3 Position,
    Vector3 U,
    Vector3 V = default,
    Vector3 W = default,
    float Radius = 0f,
    Vector3[]? Points = null,
    int TriangleIndex = -1
) : ISupportMappable
{
    /// <summary>Shapes without size get this half thickness, because the algorithms need a volume.</summary>
    private const float Thinnest = 5e-4f;

    public static ConvexShape Sphere(Vector3 center, float radius) => Capsule(center, center, radius);

    public static ConvexShape Capsule(Vector3 a, Vector3 b, float radius) =>
        new(ShapeKind.Capsule, (a + b) * 0.5f, (b - a) * 0.5f, Radius: MathF.Max(radius, Thinnest));

    public static ConvexShape Box(Vector3 center, Vector3 extents, Quaternion rotation)
    {
        extents = Vector3.Max(extents.Abs(), Vector3.One * Thinnest);
        rotation = rotation.Normalized;
        return new(
            ShapeKind.Box,
            center,
            rotation * Vector3.Right * extents.X,
            rotation * Vector3.Up * extents.Y,
            rotation * Vector3.Forward * extents.Z
        );
    }

    public static ConvexShape Triangle(Vector3 a, Vector3 b, Vector3 c, int index) =>
        new(ShapeKind.Triangle, a, b - a, c - a, TriangleIndex: index);

    /// <summary>The shape after a movement without any change of scale.</summary>
    public ConvexShape Moved(in Matrix4x4 by) =>
        this with
        {
            Position = by.MultiplyPoint3x4(Position),
            U = by.MultiplyVector(U),
            V = by.MultiplyVector(V),
            W = by.MultiplyVector(W),
        };

    public Vector3 FaceNormal => Vector3.Cross(U, V).Direction();

    public int VertexCount =>
        Kind switch
        {
            ShapeKind.Capsule => U == Vector3.Zero ? 1 : 2,
            ShapeKind.Box => 8,
            ShapeKind.Triangle => 3,
            _ => Points!.Length,
        };

    /// <summary>A vertex of the core, relative to the position.</summary>
    public Vector3 GetVertex(int i) =>
        Kind switch
        {
            ShapeKind.Capsule => i == 0 ? U : -U,
            ShapeKind.Box => ((i & 1) == 0 ? U : -U) + ((i & 2) == 0 ? V : -V) + ((i & 4) == 0 ? W : -W),
            ShapeKind.Triangle => i == 0 ? Vector3.Zero
            : i == 1 ? U
            : V,
            _ => U * Points![i].X + V * Points[i].Y + W * Points[i].Z,
        };

    public Bounds Bounds
    {
        get
        {
            if (Kind is ShapeKind.Capsule or ShapeKind.Box)
                return new Bounds { Center = Position, Extents = U.Abs() + V.Abs() + W.Abs() }.Padded(Radius);
            var (min, max) = (GetVertex(0), GetVertex(0));
            for (int i = 1; i < VertexCount; i++)
                (min, max) = (Vector3.Min(min, GetVertex(i)), Vector3.Max(max, GetVertex(i)));
            return Bounds.MinMax(Position + min, Position + max);
        }
    }

    /// <summary>The farthest point in a direction, relative to the position.</summary>
    public Vector3 Support(Vector3 direction)
    {
        Vector3 along = new(Vector3.Dot(direction, U), Vector3.Dot(direction, V), Vector3.Dot(direction, W));
        Vector3 core = Kind switch
        {
            ShapeKind.Capsule => along.X >= 0f ? U : -U,
            ShapeKind.Box => (along.X >= 0f ? U : -U) + (along.Y >= 0f ? V : -V) + (along.Z >= 0f ? W : -W),
            ShapeKind.Triangle when along.X <= 0f && along.Y <= 0f => Vector3.Zero,
            ShapeKind.Triangle => along.X >= along.Y ? U : V,
            _ => GetVertex(FarthestPoint(along)),
        };
        return Radius == 0f ? core : core + direction.Direction() * Radius;
    }

    public bool Contains(Vector3 point)
    {
        Vector3 offset = point - Position;
        switch (Kind)
        {
            case ShapeKind.Box:
                return MathF.Abs(Vector3.Dot(offset, U)) <= U.SqrLength
                    && MathF.Abs(Vector3.Dot(offset, V)) <= V.SqrLength
                    && MathF.Abs(Vector3.Dot(offset, W)) <= W.SqrLength;
            case ShapeKind.Capsule:
                float along = U == Vector3.Zero ? 0f : Math.Clamp(Vector3.Dot(offset, U) / U.SqrLength, -1f, 1f);
                return (offset - U * along).SqrLength <= Radius * Radius;
            default:
                return ShapeTests.Measure(Sphere(point, 0f), this).Gap <= 0f;
        }
    }

    /// <summary>The weights of a triangle's second and third corner at a point, projected onto its plane.</summary>
    public Vector2 Barycentric(Vector3 point)
    {
        Vector3 normal = Vector3.Cross(U, V);
        Vector3 offset = point - Position;
        return new(
            Vector3.Dot(Vector3.Cross(offset, V), normal) / normal.SqrLength,
            Vector3.Dot(Vector3.Cross(U, offset), normal) / normal.SqrLength
        );
    }

    /// <summary>The tolerance lets points exactly on an edge or vertex belong to all the triangles there.</summary>
    public static bool IsInTriangle(Vector2 barycentric) =>
        barycentric.X >= -1e-4f && barycentric.Y >= -1e-4f && barycentric.X + barycentric.Y <= 1f + 1e-4f;

    public void SupportMap(in JVector direction, out JVector result) =>
        result = Support(direction.ToStage()).ToSolver();

    /// <summary>A hull's points are stored around their mean, so its position is inside it too.</summary>
    public void GetCenter(out JVector point) =>
        point = Kind == ShapeKind.Triangle ? ((U + V) / 3f).ToSolver() : default;

    private int FarthestPoint(Vector3 direction)
    {
        var (best, farthest) = (0, float.MinValue);
        for (int i = 0; i < Points!.Length; i++)
            if (Vector3.Dot(Points[i], direction) is var distance && distance > farthest)
                (best, farthest) = (i, distance);
        return best;
    }
}
