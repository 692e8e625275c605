namespace Stage;

/// <summary>
/// Converts between screen space and the planes of rectangles. With a null camera, one world unit is one pixel.
/// </summary>
public abstract class RectNodeUtility
{
    public static bool RectangleContainsScreenPoint(RectNode rect, Vector2 screenPoint, Camera? camera = null) =>
        ScreenPointToLocalPoint(rect, screenPoint, camera, out Vector2 local) && rect.Rect.Contains(local);

    /// <summary>Tests against the rectangle shrunk by an inset: left, bottom, right, top.</summary>
    public static bool RectangleContainsScreenPoint(RectNode rect, Vector2 screenPoint, Camera? camera, Vector4 inset)
    {
        if (!ScreenPointToLocalPoint(rect, screenPoint, camera, out Vector2 local))
            return false;
        Rect r = rect.Rect;
        return Rect.MinMax(r.X + inset.X, r.Y + inset.Y, r.XMax - inset.Z, r.YMax - inset.W).Contains(local);
    }

    public static Ray ScreenPointToRay(Camera? camera, Vector2 screenPoint) =>
        camera != null
            ? camera.ScreenPointToRay(screenPoint)
            : new(new(screenPoint.X, screenPoint.Y, -100f), Vector3.Forward);

    /// <summary>Returns false if the ray through the point misses the rectangle's plane.</summary>
    public static bool ScreenPointToWorldPoint(RectNode rect, Vector2 screenPoint, Camera? camera, out Vector3 world)
    {
        world = default;
        Ray ray = ScreenPointToRay(camera, screenPoint);
        if (!new Plane(Normal(rect.LocalToWorld), rect.Position).Raycast(ray, out float distance))
            return false;
        world = ray.GetPoint(distance);
        return true;
    }

    public static bool ScreenPointToLocalPoint(RectNode rect, Vector2 screenPoint, Camera? camera, out Vector2 local)
    {
        local = default;
        if (!ScreenPointToWorldPoint(rect, screenPoint, camera, out Vector3 world))
            return false;
        local = PlaneInverse(rect.LocalToWorld).MultiplyPoint3x4(world);
        return true;
    }

    public static Vector2 WorldToScreenPoint(Camera? camera, Vector3 world) =>
        camera != null ? camera.WorldToScreenPoint(world) : world;

    /// <summary>
    /// Normalizes the axes first, because a canvas can be so small in world space that their cross product would be
    /// treated as zero.
    /// </summary>
    private static Vector3 Normal(Matrix4x4 m) =>
        Vector3.Cross(m.MultiplyVector(Vector3.Right).Normalized, m.MultiplyVector(Vector3.Up).Normalized).Normalized;

    /// <summary>
    /// Inverts the matrix even if its z scale is 0. Such a node is still drawn and still receives touches.
    /// </summary>
    public static Matrix4x4 PlaneInverse(Matrix4x4 toWorld)
    {
        Vector3 normal = Normal(toWorld);
        toWorld[2, 0] = normal.X;
        toWorld[2, 1] = normal.Y;
        toWorld[2, 2] = normal.Z;
        return toWorld.Inverse;
    }

    /// <summary>
    /// Returns the matrix from the space of one node into that of another. Below a common ancestor of scale 0, such as a
    /// window that is about to pop up, this works only towards an ancestor.
    /// </summary>
    internal static Matrix4x4 Between(SceneNode from, SceneNode to)
    {
        Matrix4x4 matrix = Matrix4x4.Identity;
        for (SceneNode? node = from; node != null; node = node.Parent)
        {
            if (ReferenceEquals(node, to))
                return matrix;
            matrix *= Matrix4x4.Trs(node.LocalPosition, node.LocalRotation, node.LocalScale);
        }
        return matrix * PlaneInverse(to.LocalToWorld);
    }

    /// <summary>Moves a point of the node to the nearest whole pixel of the canvas.</summary>
    public static Vector2 PixelAdjustPoint(Vector2 point, SceneNode node, Canvas canvas)
    {
        Matrix4x4 toCanvas = node.LocalToWorld * PlaneInverse(canvas.RootCanvas.Node.LocalToWorld);
        float factor = canvas.ScaleFactor;
        Vector3 at = toCanvas.MultiplyPoint3x4(point);
        Vector2 origin = ((RectNode)canvas.RootCanvas.Node).Rect.Min;
        at = new(
            (MathF.Round((at.X - origin.X) * factor) / factor) + origin.X,
            (MathF.Round((at.Y - origin.Y) * factor) / factor) + origin.Y,
            at.Z
        );
        return PlaneInverse(toCanvas).MultiplyPoint3x4(at);
    }

    public static Rect PixelAdjustRect(RectNode rect, Canvas canvas)
    {
        Vector2 min = PixelAdjustPoint(rect.Rect.Min, rect, canvas);
        Vector2 max = PixelAdjustPoint(rect.Rect.Max, rect, canvas);
        return Rect.MinMax(min.X, min.Y, max.X, max.Y);
    }

    /// <summary>
    /// Mirrors the layout of a rectangle on one axis: anchors, pivot and place, and those of its children when asked.
    /// </summary>
    public static void FlipLayoutOnAxis(RectNode rect, int axis, bool keepPositioning, bool recursive)
    {
        if (recursive)
            foreach (SceneNode child in rect.Children)
                if (child is RectNode below)
                    FlipLayoutOnAxis(below, axis, false, true);
        Vector2 pivot = rect.Pivot;
        Vector2 min = rect.AnchorMin;
        Vector2 max = rect.AnchorMax;
        Vector2 at = rect.AnchoredPosition;
        pivot[axis] = 1f - pivot[axis];
        rect.Pivot = pivot;
        if (keepPositioning)
            return;
        at[axis] = -at[axis];
        rect.AnchoredPosition = at;
        (min[axis], max[axis]) = (1f - max[axis], 1f - min[axis]);
        (rect.AnchorMin, rect.AnchorMax) = (min, max);
    }

    /// <summary>Swaps width and height, anchors and pivot of a rectangle, and of its children when asked.</summary>
    public static void FlipLayoutAxes(RectNode rect, bool keepPositioning, bool recursive)
    {
        if (recursive)
            foreach (SceneNode child in rect.Children)
                if (child is RectNode below)
                    FlipLayoutAxes(below, false, true);
        rect.Pivot = Swap(rect.Pivot);
        rect.SizeDelta = Swap(rect.SizeDelta);
        if (keepPositioning)
            return;
        rect.AnchoredPosition = Swap(rect.AnchoredPosition);
        (rect.AnchorMin, rect.AnchorMax) = (Swap(rect.AnchorMin), Swap(rect.AnchorMax));
    }

    private static Vector2 Swap(Vector2 v) => new(v.Y, v.X);
}
