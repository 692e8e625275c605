namespace VQ.UI;

public enum AnchorHorizontal { Left, Center, Right, Stretch }
public enum AnchorVertical { Top, Middle, Bottom, Stretch }

/// <summary>Anchors by name, and sizes whatever the anchors.</summary>
public static class RectTransformExtend
{
    private static readonly Vector2[] Horizontal = [new(0f, 0f), new(0.5f, 0.5f), new(1f, 1f), new(0f, 1f)];
    private static readonly Vector2[] Vertical = [new(1f, 1f), new(0.5f, 0.5f), new(0f, 0f), new(0f, 1f)];

    /// <summary>The lower and the upper anchor.</summary>
    public static Vector2 GetAnchorHorizontalValue(AnchorHorizontal horizontal) => Horizontal[(int)horizontal];
    public static Vector2 GetAnchorVerticalValue(AnchorVertical vertical) => Vertical[(int)vertical];

    public static void SetAnchorPresets(this RectNode rect, AnchorHorizontal horizontal, AnchorVertical vertical)
    {
        rect.SetAnchorHorizontal(horizontal);
        rect.SetAnchorVertical(vertical);
    }

    public static void SetAnchorHorizontal(this RectNode rect, AnchorHorizontal horizontal)
    {
        Vector2 x = GetAnchorHorizontalValue(horizontal);
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (rect.AnchorMin with { X = x.X }, rect.AnchorMax with { X = x.Y }, rect.Pivot with { X = x.X });
    }

    public static void SetAnchorVertical(this RectNode rect, AnchorVertical vertical)
    {
        Vector2 y = GetAnchorVerticalValue(vertical);
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (rect.AnchorMin with { Y = y.X }, rect.AnchorMax with { Y = y.Y }, rect.Pivot with { Y = y.Y });
    }

    public static void ResetZero(this RectNode rect, AnchorHorizontal horizontal, AnchorVertical vertical, SceneNode? parent = null)
    {
        rect.SetAnchorPresets(horizontal, vertical);
        if (parent != null) rect.SetParent(parent);
        (rect.AnchoredPosition, rect.SizeDelta, rect.Pivot) = (Vector2.Zero, Vector2.Zero, new(0.5f, 0.5f));
    }

    public static bool IsAnchorHorizontal(this RectNode rect, AnchorHorizontal horizontal) => GetAnchorHorizontalValue(horizontal) == new Vector2(rect.AnchorMin.X, rect.AnchorMax.X);
    public static bool IsAnchorVertical(this RectNode rect, AnchorVertical vertical) => GetAnchorVerticalValue(vertical) == new Vector2(rect.AnchorMin.Y, rect.AnchorMax.Y);
    public static bool IsAnchorPresets(this RectNode rect, AnchorHorizontal horizontal, AnchorVertical vertical) =>
        rect.IsAnchorHorizontal(horizontal) && rect.IsAnchorVertical(vertical);

    public static float GetWidth(this RectNode rect) => rect.Rect.Width;
    public static float GetHeight(this RectNode rect) => rect.Rect.Height;
    public static Vector2 GetSize(this RectNode rect) => rect.Rect.Size;
    public static void SetWidth(this RectNode rect, float width) => rect.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, width);
    public static void SetHeight(this RectNode rect, float height) => rect.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, height);
}

/// <summary>Leads points into a node's own space and out of it.</summary>
public static class Utility
{
    public static Vector3 TransformPoint2World(SceneNode transform, Vector3 point) => transform.TransformPoint(point);
    public static Vector3 TransformWorld2Point(SceneNode transform, Vector3 point) => transform.InverseTransformPoint(point);
}
