namespace Stage.UI;

/// <summary>
/// Reports its desired size to layouts. Among several on one object, the highest priority wins, then the largest size.
/// A negative value means unspecified.
/// </summary>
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

/// <summary>Can exclude its object from the parent's layout.</summary>
public interface ILayoutIgnorer
{
    bool IgnoreLayout { get; }
}
