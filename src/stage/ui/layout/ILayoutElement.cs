namespace Stage.UI;

/// <summary>Says how much room it wants. Of several on one object the highest priority decides, and among equals the largest size. A negative
/// value stands for no opinion.</summary>
public interface ILayoutElement
{
    /// <summary>Called before the widths are read, children first.</summary>
    void MeasureHorizontal();
    /// <summary>Called before the heights are read, when all widths are settled.</summary>
    void MeasureVertical();
    float MinWidth { get; }
    float PreferredWidth { get; }
    float FlexibleWidth { get; }
    float MinHeight { get; }
    float PreferredHeight { get; }
    float FlexibleHeight { get; }
    int LayoutPriority { get; }
}

/// <summary>Sets the rectangles of its children, or its own. Widths are set before heights are measured.</summary>
public interface ILayoutController
{
    void LayoutHorizontal();
    void LayoutVertical();
}

/// <summary>Sets its own rectangle; it runs before what sets the children.</summary>
public interface ILayoutSelfController : ILayoutController;

/// <summary>Can take its object out of the layout above.</summary>
public interface ILayoutIgnorer { bool IgnoreLayout { get; } }

/// <summary>What the components of an object together say about its size.</summary>
public static class LayoutUtility
{
    public static float GetMinSize(RectNode rect, int axis) => axis == 0 ? Get(rect, static e => e.MinWidth) : Get(rect, static e => e.MinHeight);
    public static float GetPreferredSize(RectNode rect, int axis) => axis == 0
        ? MathF.Max(Get(rect, static e => e.MinWidth), Get(rect, static e => e.PreferredWidth))
        : MathF.Max(Get(rect, static e => e.MinHeight), Get(rect, static e => e.PreferredHeight));
    public static float GetFlexibleSize(RectNode rect, int axis) => axis == 0 ? Get(rect, static e => e.FlexibleWidth) : Get(rect, static e => e.FlexibleHeight);

    private static float Get(RectNode rect, Func<ILayoutElement, float> read)
    {
        float best = 0f;
        int priority = int.MinValue;
        IReadOnlyList<Component> components = rect.Owner.Components;
        for (int i = 0; i < components.Count; i++)
        {
            if (components[i] is not ILayoutElement element || components[i] is Behaviour { IsActiveAndEnabled: false }) continue;
            float value = read(element);
            if (element.LayoutPriority < priority || value < 0f) continue;
            best = element.LayoutPriority > priority ? value : MathF.Max(best, value);
            priority = element.LayoutPriority;
        }
        return best;
    }
}
