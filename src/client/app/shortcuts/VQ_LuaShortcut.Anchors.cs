namespace VQ.Lua;

// Sets anchors from the preset numbers of AnchorHorizontal and AnchorVertical. Any other number centres.
public static partial class VQ_LuaShortcut
{
    public static Vector2 GetAnchorHorizontalValue(int horizontal) =>
        RectTransformExtend.GetAnchorHorizontalValue((AnchorHorizontal)horizontal);

    public static Vector2 GetAnchorVerticalValue(int vertical) =>
        RectTransformExtend.GetAnchorVerticalValue((AnchorVertical)vertical);

    public static void SetAnchorPresets(this RectNode? rect, int horizontal, int vertical)
    {
        if (rect == null)
            return;
        Vector2 h = GetAnchorHorizontalValue(horizontal);
        Vector2 v = GetAnchorVerticalValue(vertical);
        rect.AnchorMin = new(h.X, v.X);
        rect.AnchorMax = new(h.Y, v.Y);
        rect.Pivot = new(h.X, v.Y);
    }

    /// <summary>Also sets both coordinates of the pivot from the horizontal preset.</summary>
    public static void SetAnchorHorizontal(this RectNode? rect, int horizontal)
    {
        if (rect == null)
            return;
        Vector2 h = GetAnchorHorizontalValue(horizontal);
        rect.AnchorMin = new(h.X, rect.AnchorMin.Y);
        rect.AnchorMax = new(h.Y, rect.AnchorMax.Y);
        rect.Pivot = h;
    }

    /// <summary>Also sets both coordinates of the pivot from the vertical preset.</summary>
    public static void SetAnchorVertical(this RectNode? rect, int vertical)
    {
        if (rect == null)
            return;
        Vector2 v = GetAnchorVerticalValue(vertical);
        rect.AnchorMin = new(rect.AnchorMin.X, v.X);
        rect.AnchorMax = new(rect.AnchorMax.X, v.Y);
        rect.Pivot = v;
    }

    public static bool IsAnchorHorizontal(this RectNode? rect, int horizontal) =>
        rect != null && new Vector2(rect.AnchorMin.X, rect.AnchorMax.X) == GetAnchorHorizontalValue(horizontal);

    public static bool IsAnchorVertical(this RectNode? rect, int vertical) =>
        rect != null && new Vector2(rect.AnchorMin.Y, rect.AnchorMax.Y) == GetAnchorVerticalValue(vertical);

    public static bool IsAnchorPresets(this RectNode? rect, int horizontal, int vertical) =>
        rect.IsAnchorHorizontal(horizontal) && rect.IsAnchorVertical(vertical);

    /// <summary>
    /// Resets to a zero-sized rectangle at the anchors with a centred pivot. Throws if the target is missing.
    /// </summary>
    public static void ResetZero(this RectNode? rect, int horizontal, int vertical, SceneNode? parent = null)
    {
        rect = Require(rect);
        rect.SetAnchorPresets(horizontal, vertical);
        if (parent != null)
            rect.SetParent(parent);
        rect.AnchoredPosition = Vector2.Zero;
        rect.SizeDelta = Vector2.Zero;
        rect.Pivot = new(0.5f, 0.5f);
    }
}
