using Stage.Collisions;

namespace Stage;

// Questions about colliders as if their nodes stood elsewhere. Disabled colliders have no shape to ask about.
public static partial class Physics
{
    /// <summary>
    /// Whether two colliders overlap in these places. Moving the first by the distance along the direction parts them. Two
    /// meshes never overlap unless one is convex.
    /// </summary>
    public static bool ComputePenetration(
        Collider a,
        Vector3 positionA,
        Quaternion rotationA,
        Collider b,
        Vector3 positionB,
        Quaternion rotationB,
        out Vector3 direction,
        out float distance
    )
    {
        (direction, distance) = (Vector3.Zero, 0f);
        World.Scene.Refresh();
        if (a == null || b == null || a.Proxy is not { IsPlaced: true } || b.Proxy is not { IsPlaced: true } obstacle)
            return false;
        if (!a.Proxy.IsConvex)
        {
            bool overlaps =
                obstacle.IsConvex
                && ComputePenetration(b, positionB, rotationB, a, positionA, rotationA, out direction, out distance);
            direction = -direction;
            return overlaps;
        }

        // The first collider's shape moves into the space in which the second stands where it really is.
        Matrix4x4 toPlaceB = b.Pose.Inverse * PoseAt(positionB, rotationB);
        ConvexShape shape = a.Proxy.Shape.Moved(a.Pose.Inverse * PoseAt(positionA, rotationA) * toPlaceB.Inverse);
        if (!shape.Bounds.InRange() || !World.Scene.FindWayOut(shape, obstacle, out Separation way))
            return false;
        (direction, distance) = (toPlaceB.MultiplyVector(way.Normal), -way.Gap);
        return true;
    }

    /// <summary>The nearest point on a collider in this place, or the point itself if it is inside.</summary>
    public static Vector3 ClosestPoint(Vector3 point, Collider collider, Vector3 position, Quaternion rotation)
    {
        Matrix4x4 toPlace = collider.Pose.Inverse * PoseAt(position, rotation);
        return toPlace.MultiplyPoint3x4(collider.ClosestPoint(toPlace.Inverse.MultiplyPoint3x4(point)));
    }

    private static Matrix4x4 PoseAt(Vector3 position, Quaternion rotation) =>
        Matrix4x4.Trs(position, rotation.Normalized, Vector3.One);
}
