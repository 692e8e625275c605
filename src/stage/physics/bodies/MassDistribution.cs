using Jitter2.LinearMath;

namespace Stage.Collisions;

/// <summary>How a body's mass is spread over its solid convex colliders, along the body's own axes.</summary>
/// <param name="Moments">The diagonal of the inertia tensor for 1 kg.</param>
/// <param name="Products">Its xy, xz and yz elements.</param>
internal readonly record struct MassDistribution(
    Vector3 Center,
    Vector3 Moments,
    Vector3 Products,
    float CoreRadius,
    float Volume
)
{
    /// <summary>A part's volume, its centre, and three axes whose squares sum to its covariance.</summary>
    private readonly record struct Part(float Volume, Vector3 Center, Vector3 U, Vector3 V, Vector3 W, float Thickness);

    public static MassDistribution Of(
        List<ColliderProxy> colliders,
        Vector3 origin,
        Quaternion rotation,
        Vector3? ownCenter
    )
    {
        Quaternion toLocal = rotation.Inverse;
        Part[] parts = [.. colliders.Where(c => c.IsPlaced && c.IsConvex && c.IsSolid).Select(c => PartOf(c.Shape))];
        float volume = parts.Sum(part => part.Volume);
        Vector3 mean = parts.Aggregate(
            Vector3.Zero,
            (sum, part) => sum + (part.Center - origin) * (part.Volume / volume)
        );
        Vector3 center = ownCenter ?? toLocal * mean;

        // The floor keeps the tensor invertible for needles and specks.
        Vector3 moments = Vector3.One * 1e-5f;
        Vector3 products = Vector3.Zero;
        foreach (Part part in parts)
        foreach (
            Vector3 axis in (ReadOnlySpan<Vector3>)[part.U, part.V, part.W, part.Center - origin - rotation * center]
        )
        {
            Vector3 a = toLocal * axis * MathF.Sqrt(part.Volume / volume);
            moments += Vector3.One * (a.SqrLength * 1.001f) - Vector3.Scale(a, a);
            products -= new Vector3(a.X * a.Y, a.X * a.Z, a.Y * a.Z);
        }
        return volume > 0f && center.InRange() && moments.InRange()
            ? new(center, moments, products, parts.Min(part => part.Thickness) * 0.5f, volume)
            : new(ownCenter ?? Vector3.Zero, Vector3.One, Vector3.Zero, 0f, 0f);
    }

    public JSymmetricMatrix InverseInertia(float mass)
    {
        // Cofactors, in doubles because the determinant of a small body underflows a float.
        var (xx, yy, zz) = ((double)Moments.X, (double)Moments.Y, (double)Moments.Z);
        var (xy, xz, yz) = ((double)Products.X, (double)Products.Y, (double)Products.Z);
        double scale = 1 / (mass * (xx * (yy * zz - yz * yz) - xy * (xy * zz - yz * xz) + xz * (xy * yz - yy * xz)));
        return new()
        {
            M11 = (float)((yy * zz - yz * yz) * scale),
            M22 = (float)((xx * zz - xz * xz) * scale),
            M33 = (float)((xx * yy - xy * xy) * scale),
            M12 = (float)((xz * yz - xy * zz) * scale),
            M13 = (float)((xy * yz - xz * yy) * scale),
            M23 = (float)((xy * xz - xx * yz) * scale),
        };
    }

    private static Part PartOf(ConvexShape shape)
    {
        if (shape.Kind == ShapeKind.Capsule)
        {
            // A cylinder, and two half spheres whose centres of mass lie 3/8 of the radius beyond its ends.
            var (r, half) = (shape.Radius, shape.U.Length);
            var (tube, caps) = (MathF.PI * r * r * half * 2f, MathF.PI * r * r * r * 4f / 3f);
            float across = MathF.Sqrt((tube * r * r / 4f + caps * r * r / 5f) / (tube + caps));
            float along = MathF.Sqrt(
                (tube * half * half / 3f + caps * (half * half + half * r * 0.75f + r * r / 5f)) / (tube + caps)
            );
            Quaternion frame = half > 1e-4f ? Quaternion.FromToRotation(Vector3.Up, shape.U) : Quaternion.Identity;
            return new(
                tube + caps,
                shape.Position,
                frame * Vector3.Up * along,
                frame * Vector3.Right * across,
                frame * Vector3.Forward * across,
                r
            );
        }
        Vector3 center = shape.Position;
        if (shape.Kind == ShapeKind.Hull)
        {
            // A hull turns like the box around it.
            Vector3 extents = (shape.Points!.Aggregate(Vector3.Max) - shape.Points!.Aggregate(Vector3.Min)) * 0.5f;
            extents = Vector3.Max(extents, Vector3.One * 1e-3f);
            shape = shape with { U = shape.U * extents.X, V = shape.V * extents.Y, W = shape.W * extents.Z };
        }
        var (x, y, z) = (shape.U.Length, shape.V.Length, shape.W.Length);
        float spread = MathF.Sqrt(1f / 3f);
        return new(
            8f * x * y * z,
            center,
            shape.U * spread,
            shape.V * spread,
            shape.W * spread,
            MathF.Min(x, MathF.Min(y, z))
        );
    }
}
