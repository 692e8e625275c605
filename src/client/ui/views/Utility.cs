namespace VQ.UI;

/// <summary>Leads points into a node's own space and out of it.</summary>
public static class Utility
{
    public static Vector3 TransformPoint2World(SceneNode transform, Vector3 point) => transform.TransformPoint(point);

    public static Vector3 TransformWorld2Point(SceneNode transform, Vector3 point) =>
        transform.InverseTransformPoint(point);
}
