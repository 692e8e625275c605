using Stage.UI;
using Tweening;

namespace VQ.UI;

public partial class VQ_UIListView
{
    private const float TopLimit = 0.05f;

    public float scrollToDuration = 0.1f;
    public Ease ease = Ease.OutExpo;
    private protected Tween? tweener;

    /// <summary>The normalized scroll position: 0 is the left or bottom end, and 1 is the opposite end.</summary>
    [NotAuthored]
    public float ScrollValue
    {
        get =>
            ScrollRect == null ? 0f
            : IsHorizontal ? ScrollRect.HorizontalNormalizedPosition
            : ScrollRect.VerticalNormalizedPosition;
        set
        {
            if (ScrollRect == null)
                return;
            if (IsHorizontal)
                ScrollRect.HorizontalNormalizedPosition = value;
            else
                ScrollRect.VerticalNormalizedPosition = value;
        }
    }

    /// <summary>Returns true if the list is scrolled to the bottom or its content fits the viewport.</summary>
    public bool ScrollValueIsTopLimit() =>
        ScrollValue < TopLimit || Content == null || Content.SizeDelta.Y <= rectTransform.Rect.Height;

    /// <summary>
    /// Scrolls to an item. The position is proportional to its line: the first aligns with the start of the viewport
    /// and the last with the end.
    /// </summary>
    /// <param name="columnCount">Cells per line. With 1, the content's grid layout supplies it.</param>
    /// <param name="reverse">True for vertical lists, whose normalized position starts at the bottom.</param>
    public virtual void ScrollTo(int index, int columnCount = 1, bool reverse = true)
    {
        int count = ShownChildren();
        if (index < 0 || index >= count)
            return;
        if (
            columnCount == 1
            && mGridContent != null
            && mGridContent.GetComponent<GridLayout>() is { Constraint: not GridLayout.GridConstraint.Flexible } grid
        )
            columnCount = grid.ConstraintCount;
        columnCount = Math.Max(1, columnCount);
        int lines = (count + columnCount - 1) / columnCount;
        Glide(lines <= 1 ? 1f : Directed(index / columnCount / (lines - 1f), reverse));
    }

    public virtual void ScrollToCell(VQ_UIListViewCell? cell, int columnCount = 1, bool reverse = true) =>
        ScrollTo(GetIndex(cell), columnCount, reverse);

    public virtual void ScrollToBottom() => ScrollTo(ShownChildren() - 1);

    /// <summary>Scrolls so that a page of items ends at this item.</summary>
    public virtual void ScrollToDpc(int index, int itemShowCount = 1, bool reverse = true)
    {
        if (PageTarget(index, itemShowCount, ShownChildren(), reverse) is { } target)
            Glide(target);
    }

    private protected static float? PageTarget(int index, int page, int count, bool reverse)
    {
        if (index < 0 || index >= count)
            return null;
        if (count < page)
            return 1f;
        return Directed(
            index == 0 ? 0f
                : count == page ? 1f
                : (float)index / (count - page),
            reverse
        );
    }

    private protected static float Directed(float share, bool reverse) => Maths.Clamp01(reverse ? 1f - share : share);

    private protected Tween Glide(float target)
    {
        tweener = Tweens
            .To(() => ScrollValue, value => ScrollValue = value, target, scrollToDuration)
            .SetEase(ease)
            .SetTarget(this);
        return tweener;
    }

    /// <summary>Counts the content's children, excluding pooled cells and those that wait for destruction.</summary>
    private int ShownChildren() =>
        Content == null
            ? 0
            : Content.Children.Count(child => !child.Owner.IsDoomed) - PreperReusePool.Count - CellPool.Count;
}
