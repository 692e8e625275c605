using Axis = Stage.RectNode.Axis;

public enum AnchorHorizontal
{
    Left,
    Center,
    Right,
    Stretch,
}

public enum AnchorVertical
{
    Top,
    Middle,
    Bottom,
    Stretch,
}

/// <summary>
/// Extension methods for rectangle sizes and anchor presets. A preset is a pair of minimum and maximum anchor.
/// </summary>
public static class RectTransformExtend
{
    public static Vector2 GetAnchorHorizontalValue(AnchorHorizontal horizontal) =>
        horizontal switch
        {
            AnchorHorizontal.Left => new(0f, 0f),
            AnchorHorizontal.Right => new(1f, 1f),
            AnchorHorizontal.Stretch => new(0f, 1f),
            _ => new(0.5f, 0.5f),
        };

    public static Vector2 GetAnchorVerticalValue(AnchorVertical vertical) =>
        vertical switch
        {
            AnchorVertical.Top => new(1f, 1f),
            AnchorVertical.Bottom => new(0f, 0f),
            AnchorVertical.Stretch => new(0f, 1f),
            _ => new(0.5f, 0.5f),
        };

    /// <summary>The pivot goes to the upper left anchor.</summary>
    public static void SetAnchorPresets(this RectNode rect, AnchorHorizontal horizontal, AnchorVertical vertical)
    {
        rect.SetAnchorHorizontal(horizontal);
        rect.SetAnchorVertical(vertical);
    }

    public static void SetAnchorHorizontal(this RectNode rect, AnchorHorizontal horizontal)
    {
        Vector2 h = GetAnchorHorizontalValue(horizontal);
        rect.AnchorMin = new(h.X, rect.AnchorMin.Y);
        rect.AnchorMax = new(h.Y, rect.AnchorMax.Y);
        rect.Pivot = new(h.X, rect.Pivot.Y);
    }

    public static void SetAnchorVertical(this RectNode rect, AnchorVertical vertical)
    {
        Vector2 v = GetAnchorVerticalValue(vertical);
        rect.AnchorMin = new(rect.AnchorMin.X, v.X);
        rect.AnchorMax = new(rect.AnchorMax.X, v.Y);
        rect.Pivot = new(rect.Pivot.X, v.Y);
    }

    public static bool IsAnchorHorizontal(this RectNode rect, AnchorHorizontal horizontal) =>
        new Vector2(rect.AnchorMin.X, rect.AnchorMax.X) == GetAnchorHorizontalValue(horizontal);

    public static bool IsAnchorVertical(this RectNode rect, AnchorVertical vertical) =>
        new Vector2(rect.AnchorMin.Y, rect.AnchorMax.Y) == GetAnchorVerticalValue(vertical);

    public static bool IsAnchorPresets(this RectNode rect, AnchorHorizontal horizontal, AnchorVertical vertical) =>
        rect.IsAnchorHorizontal(horizontal) && rect.IsAnchorVertical(vertical);

    /// <summary>Applies the anchor presets and resets the rectangle to zero size with a centred pivot.</summary>
    public static void ResetZero(
        this RectNode rect,
        AnchorHorizontal horizontal,
        AnchorVertical vertical,
        SceneNode? parent = null
    )
    {
        rect.SetAnchorPresets(horizontal, vertical);
        if (parent != null)
            rect.SetParent(parent);
        rect.AnchoredPosition = Vector2.Zero;
        rect.SizeDelta = Vector2.Zero;
        rect.Pivot = new(0.5f, 0.5f);
    }

    public static float GetWidth(this RectNode rect) => rect.Rect.Width;

    public static float GetHeight(this RectNode rect) => rect.Rect.Height;

    public static Vector2 GetSize(this RectNode rect) => rect.Rect.Size;

    public static void SetWidth(this RectNode rect, float width) =>
        rect.SetSizeWithCurrentAnchors(Axis.Horizontal, width);

    public static void SetHeight(this RectNode rect, float height) =>
        rect.SetSizeWithCurrentAnchors(Axis.Vertical, height);
}
