/*
 * Runs the shared Measure and Arrange once per axis, 0 horizontal and 1 vertical, always passing
 * true to select a column.
 */
namespace Stage.UI;

/// <summary>Puts children into a column, from the top.</summary>
public class VerticalLayout : LinearLayout
{
    public override void MeasureHorizontal()
    {
        base.MeasureHorizontal();
        Measure(0, true);
    }

    public override void MeasureVertical() => Measure(1, true);

    public override void LayoutHorizontal() => Arrange(0, true);

    public override void LayoutVertical() => Arrange(1, true);
}
