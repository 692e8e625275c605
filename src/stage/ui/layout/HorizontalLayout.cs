/*
 * Runs the shared passes of LinearLayout with vertical set to false, so widths add up and heights
 * take the largest child.
 */
namespace Stage.UI;

/// <summary>Puts children into a row, from the left.</summary>
public class HorizontalLayout : LinearLayout
{
    public override void MeasureHorizontal()
    {
        // Collects the children that Measure then loops over.
        base.MeasureHorizontal();
        Measure(0, false);
    }

    public override void MeasureVertical() => Measure(1, false);

    public override void LayoutHorizontal() => Arrange(0, false);

    public override void LayoutVertical() => Arrange(1, false);
}
