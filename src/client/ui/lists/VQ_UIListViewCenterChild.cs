namespace VQ.UI;

/// <summary>A carousel that leaves out hidden children and never goes beyond its ends, not even in a drag.</summary>
public class VQ_UIListViewCenterChild : CentringCarousel
{
    /// <summary>The maximum position of the content.</summary>
    private float _limit;

    private protected override float Pitch => CellLength + grid!.Spacing[Axis];

    // The first position always exists. Each active child except the last adds one more.
    private protected override int CountPlaces() =>
        1 + _container!.Children.Take(_container.ChildCount - 1).Count(child => child.Owner.ActiveSelf);

    protected override void WhenCreated()
    {
        base.WhenCreated();
        if (_container != null && _childrenPos.Count == 0)
            _limit = _container.SizeDelta[Axis];
    }

    private protected override void SetPadding()
    {
        RectOffset old = grid!.Padding;
        int free = offestCell * ((int)CellLength + (int)grid.Spacing[Axis]);
        grid.Padding = isVertical ? new(old.Left, old.Right, free, free) : new(free, free, old.Top, old.Bottom);
        _limit = _container!.SizeDelta[Axis] + 2 * free;
    }

    protected override void EachFrame()
    {
        base.EachFrame();
        if (_container == null || grid == null)
            return;
        if (isVertical)
            _limit = _container.SizeDelta.Y + grid.Padding.Vertical;
        float position = _container.AnchoredPosition[Axis];
        float held = MathF.Min(MathF.Max(position, 0f), _limit);
        if (held != position)
            MoveTo(held);
    }

    private protected override float Rounded(float position) => FormatFloat(position);

    /// <summary>Rounds to two decimal places.</summary>
    public float FormatFloat(float value) => (float)Math.Round(value, 2, MidpointRounding.AwayFromZero);
}
