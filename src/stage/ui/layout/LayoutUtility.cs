/*
 * Answers what size an object wants on an axis, 0 for width and 1 for height, by going through its
 * active layout elements. The values are those of the last measure pass, so measure before asking.
 */
namespace Stage.UI;

/// <summary>Combines the sizes that the layout elements of an object report.</summary>
public static class LayoutUtility
{
    public static float GetMinSize(RectNode rect, int axis) =>
        axis == 0 ? Get(rect, static e => e.MinWidth) : Get(rect, static e => e.MinHeight);

    /// <summary>
    /// Never below the minimum: a minimum of 80 with a preferred size of 50 gives 80.
    /// </summary>
    public static float GetPreferredSize(RectNode rect, int axis) =>
        axis == 0
            ? MathF.Max(Get(rect, static e => e.MinWidth), Get(rect, static e => e.PreferredWidth))
            : MathF.Max(Get(rect, static e => e.MinHeight), Get(rect, static e => e.PreferredHeight));

    public static float GetFlexibleSize(RectNode rect, int axis) =>
        axis == 0 ? Get(rect, static e => e.FlexibleWidth) : Get(rect, static e => e.FlexibleHeight);

    private static float Get(RectNode rect, Func<ILayoutElement, float> read)
    {
        // Stays 0 if no element specifies a size.
        float best = 0f;
        int priority = int.MinValue;
        IReadOnlyList<Component> components = rect.Owner.Components;
        for (int i = 0; i < components.Count; i++)
        {
            if (components[i] is not ILayoutElement element || components[i] is Behaviour { IsActiveAndEnabled: false })
                continue;
            float value = read(element);
            // Negative values are skipped before they can raise the priority: -1 at priority 1
            // does not hide 120 at priority 0.
            if (element.LayoutPriority < priority || value < 0f)
                continue;
            // A higher priority replaces the value, even with a smaller one; equal priorities keep
            // the larger.
            best = element.LayoutPriority > priority ? value : MathF.Max(best, value);
            priority = element.LayoutPriority;
        }
        return best;
    }
}
