namespace VQ.UI;

/// <summary>A carousel of cells without gaps that may be dragged beyond its ends.</summary>
public class VQ_UICenterOnChild : CentringCarousel
{
    private protected override float Pitch => CellLength;

    private protected override int CountPlaces() => _container!.ChildCount;

    private protected override void SetPadding()
    {
        RectOffset old = grid!.Padding;
        int free = (int)(offestCell * CellLength);
        grid.Padding = isVertical
            ? new(old.Left, old.Right, free, old.Bottom)
            : new(free, old.Right, old.Top, old.Bottom);
    }
}
