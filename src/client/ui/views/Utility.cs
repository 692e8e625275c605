namespace VQ.UI;

/// <summary>Converts points between a node's local space and world space.</summary>
public static class Utility
{
    public static Vector3 TransformPoint2World(SceneNode transform, Vector3 point) => transform.TransformPoint(point);

    public static Vector3 TransformWorld2Point(SceneNode transform, Vector3 point) =>
        transform.InverseTransformPoint(point);
}
