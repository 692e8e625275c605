using Stage.UI;

namespace VQ.UI;

/// <summary>Helpers for scroll content that is anchored at the top or left of its viewport.</summary>
internal static class ScrolledContent
{
    /// <summary>Anchors a rectangle to the top or left edge of its parent.</summary>
    public static void Anchor(RectNode rect, bool horizontal)
    {
        int axis = horizontal ? 0 : 1;
        Vector2 min = rect.AnchorMin;
        Vector2 max = rect.AnchorMax;
        Vector2 pivot = rect.Pivot;
        min[axis] = max[axis] = pivot[axis] = axis;
        rect.AnchorMin = min;
        rect.AnchorMax = max;
        rect.Pivot = pivot;
        rect.AnchoredPosition = Vector2.Zero;
    }

    /// <summary>
    /// Returns the range of the content that is visible in an ancestor rectangle, independent of the canvas scale.
    /// </summary>
    public static (float From, float To) InView(RectNode content, RectNode view, bool horizontal)
    {
        int axis = horizontal ? 0 : 1;
        float at = 0f;
        float scale = 1f;
        for (SceneNode? node = content; node != null && !ReferenceEquals(node, view); node = node.Parent)
        {
            at = at * node.LocalScale[axis] + node.LocalPosition[axis];
            scale *= node.LocalScale[axis];
        }
        if (scale == 0f)
            return (0f, 0f);
        Rect shown = view.Rect;
        Rect own = content.Rect;
        return horizontal
            ? ((shown.XMin - at) / scale - own.XMin, (shown.XMax - at) / scale - own.XMin)
            : (own.YMax - (shown.YMax - at) / scale, own.YMax - (shown.YMin - at) / scale);
    }
}
