using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Stage.Collisions;

/// <summary>The position of two shapes relative to each other.</summary>
/// <param name="Gap">The distance between the surfaces; negative by the depth when they overlap.</param>
/// <param name="Normal">Points from the obstacle towards the shape.</param>
/// <param name="Point">The nearest or deepest point on the obstacle.</param>
internal readonly record struct Separation(float Gap, Vector3 Normal, Vector3 Point);

/// <summary>The narrow phase: distances, sweeps and rays against single convex shapes.</summary>
internal static class ShapeTests
{
    /// <summary>A sweep ends when the gap is smaller than this.</summary>
    private const float Touching = 2e-4f;
    private const int MostSweepSteps = 32;

    public static Separation Measure(in ConvexShape shape, in ConvexShape obstacle)
    {
        JVector offset = (obstacle.Position - shape.Position).ToSolver();

        // The distance between the cores is exact after a few iterations; that between round surfaces is not.
        bool apart = NarrowPhase.Distance(
            shape with
            {
                Radius = 0f,
            },
            obstacle with
            {
                Radius = 0f,
            },
            JQuaternion.Identity,
            offset,
            out JVector onShape,
            out JVector point,
            out JVector inward,
            out float distance
        );
        if (apart && distance > 0f)
        {
            // The library gives no points when the two centres are already the nearest ones.
            if (onShape == point)
                point = inward * distance;
            Vector3 normal = -inward.ToStage();
            Vector3 surface = shape.Position + point.ToStage() + normal * obstacle.Radius;
            return new(distance - shape.Radius - obstacle.Radius, normal, surface);
        }
        if (
            NarrowPhase.MprEpa(
                shape,
                obstacle,
                JQuaternion.Identity,
                offset,
                out _,
                out point,
                out inward,
                out float depth
            )
            && inward.LengthSquared() > 0.5f
        )
            return new(-depth, -inward.ToStage(), shape.Position + point.ToStage());

        // The shapes touch too lightly to have a direction between them.
        Vector3 away = obstacle.Kind == ShapeKind.Triangle ? obstacle.FaceNormal : Vector3.Up;
        return new(0f, away, shape.Position + shape.Support(-away));
    }

    /// <summary>
    /// Moves a shape until it touches an obstacle, by conservative advancement. A shape that overlaps the obstacle from
    /// the start hits it at distance 0 with a negative gap, unless it moves along or out of it.
    /// </summary>
    public static bool Sweep(
        in ConvexShape shape,
        Vector3 direction,
        float length,
        in ConvexShape obstacle,
        out float distance,
        out Separation contact
    )
    {
        distance = 0f;
        contact = Measure(shape, obstacle);
        for (int step = 0; step < MostSweepSteps; step++)
        {
            float closing = -Vector3.Dot(direction, contact.Normal);
            if (!(closing > 1e-4f))
                return false;
            if (contact.Gap < Touching)
                return true;
            distance += contact.Gap / closing;
            if (distance > length)
                return false;
            Separation next = Measure(shape with { Position = shape.Position + direction * distance }, obstacle);

            // Shapes without a radius have no reliable normal once they touch, so the last one is kept.
            bool arrived = next.Gap < Touching;
            contact = arrived && shape.Radius + obstacle.Radius < 0.01f ? next with { Normal = contact.Normal } : next;
            if (arrived)
                return true;
        }
        return true;
    }

    /// <summary>A ray that starts inside a shape does not hit it. Triangles are hit from both sides.</summary>
    public static bool Raycast(in Ray ray, in ConvexShape shape, out float distance, out Vector3 normal)
    {
        Vector3 origin = ray.Origin - shape.Position;
        (distance, normal) = shape.Kind switch
        {
            ShapeKind.Triangle => HitTriangle(origin, ray.Direction, shape),
            ShapeKind.Box => HitBox(origin, ray.Direction, shape),
            ShapeKind.Capsule => HitCapsule(origin, ray.Direction, shape),
            _ => HitHull(origin, ray.Direction, shape),
        };
        return distance >= 0f;
    }

    private static (float, Vector3) Miss => (-1f, Vector3.Zero);

    private static (float, Vector3) HitTriangle(Vector3 origin, Vector3 direction, in ConvexShape triangle)
    {
        Vector3 p = Vector3.Cross(direction, triangle.V);
        Vector3 q = Vector3.Cross(origin, triangle.U);
        float determinant = Vector3.Dot(triangle.U, p);
        if (
            !ConvexShape.IsInTriangle(
                new(Vector3.Dot(origin, p) / determinant, Vector3.Dot(direction, q) / determinant)
            )
        )
            return Miss;
        return (
            Vector3.Dot(triangle.V, q) / determinant,
            determinant > 0f ? triangle.FaceNormal : -triangle.FaceNormal
        );
    }

    private static (float, Vector3) HitBox(Vector3 origin, Vector3 direction, in ConvexShape box)
    {
        var (enter, leave, normal) = (float.MinValue, float.MaxValue, Vector3.Zero);
        foreach (Vector3 half in (ReadOnlySpan<Vector3>)[box.U, box.V, box.W])
        {
            float extent = half.Length;
            Vector3 axis = half / extent;
            float speed = Vector3.Dot(direction, axis);
            if (speed < 0f)
                (axis, speed) = (-axis, -speed);
            float start = Vector3.Dot(origin, axis);

            // The tolerance closes the seam between two boxes that lie side by side.
            if (speed < 1e-6f)
            {
                if (MathF.Abs(start) > extent + 1e-4f)
                    return Miss;
                continue;
            }
            if ((-extent - start) / speed is var near && near > enter)
                (enter, normal) = (near, -axis);
            leave = MathF.Min(leave, (extent - start) / speed);
        }
        return enter <= leave + 1e-4f ? (enter, normal) : Miss;
    }

    private static (float, Vector3) HitCapsule(Vector3 origin, Vector3 direction, in ConvexShape capsule)
    {
        Vector3 axis = capsule.U.Direction();
        float half = capsule.U.Length;

        // The ray enters the endless cylinder first. Beyond an end of the segment, only that end's sphere can be hit.
        Vector3 across = direction - axis * Vector3.Dot(direction, axis);
        Vector3 offset = origin - axis * Vector3.Dot(origin, axis);
        float distance = across.SqrLength > 1e-10f ? EnterSphere(offset, across, capsule.Radius) : float.MinValue;
        float along =
            distance == float.MinValue
                ? -Vector3.Dot(direction, axis) * float.MaxValue
                : Vector3.Dot(origin + direction * distance, axis);
        if (float.IsNaN(distance))
            return Miss;
        Vector3 center = axis * Math.Clamp(along, -half, half);
        if (MathF.Abs(along) > half)
            distance = EnterSphere(origin - center, direction, capsule.Radius);
        return (distance, (origin + direction * distance - center).Direction());
    }

    /// <summary>Where a line enters a sphere around the origin, or NaN if it passes by.</summary>
    private static float EnterSphere(Vector3 origin, Vector3 velocity, float radius)
    {
        float nearest = -Vector3.Dot(origin, velocity) / velocity.SqrLength;
        return nearest - MathF.Sqrt((radius * radius - (origin + velocity * nearest).SqrLength) / velocity.SqrLength);
    }

    private static (float, Vector3) HitHull(Vector3 origin, Vector3 direction, in ConvexShape hull) =>
        NarrowPhase.RayCast(hull, origin.ToSolver(), direction.ToSolver(), out float distance, out JVector normal)
        && distance > 0f
            ? (distance, normal.ToStage())
            : Miss;
}
