namespace Stage.UI;

/// <summary>
/// Says how much room it wants. Of several on one object the highest priority decides, and among equals the largest
/// size. A negative value stands for no opinion.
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

/// <summary>Can take its object out of the layout above.</summary>
public interface ILayoutIgnorer
{
    bool IgnoreLayout { get; }
}
