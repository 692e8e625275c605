using Tweening;

namespace VQ.UI;

public abstract partial class RecyclingListView
{
    /// <summary>A place as near as this to the wanted one counts as reached.</summary>
    private const float Near = 0.01f;

    private protected abstract bool CanLookSelected(VQ_UIListViewCell cell);

    public override void OnCellClick(VQ_UIListViewCell cell, SceneObject target)
    {
        int index = GetIndex(cell);
        // A cell whose item is gone is still seen for a moment.
        if (IsOutOfUse(cell) || index < 0)
            return;
        onClick?.Invoke(this, cell, target, index, GetData(index));
        if (mSelections.Contains(index))
        {
            if (mMaxSelection == Single && !mCancelable)
                return;
            Deselect(index, cell);
            mSelections.Remove(index);
            return;
        }
        if (mMaxSelection == Single)
        {
            for (int i = mSelections.Count - 1; i >= 0 && i < mSelections.Count; i--)
                if (CellInUse(mSelections[i]) is var shown && shown != null)
                    Deselect(mSelections[i], shown);
            mSelections.Clear();
        }
        else if (mMaxSelection != Unlimited && mSelections.Count >= mMaxSelection)
            return;
        if (CanLookSelected(cell))
            Show(cell, true);
        onSelected?.Invoke(this, index, GetData(index));
        onSelectionChanged?.Invoke(this);
        mSelections.Add(index);
    }

    private protected void Deselect(int index, VQ_UIListViewCell cell)
    {
        Show(cell, false);
        onDeselected?.Invoke(this, index, GetData(index));
        onSelectionChanged?.Invoke(this);
    }

    /// <summary>
    /// Clicks an item in the window, or scrolls to it and clicks it there; -1 takes the selection back.
    /// </summary>
    public override void SetSelectedIndex(int index)
    {
        if (mMaxSelection == Single && mSelections.Count > 0 && CellInUse(mSelections[0]) is var shown && shown != null)
        {
            Deselect(mSelections[0], shown);
            mSelections.Clear();
        }
        if (index == -1)
        {
            foreach (int selected in mSelections.ToArray())
                if (CellInUse(selected) is var cell && cell != null)
                    TakeBack(selected, cell);
            mSelections.Clear();
        }
        else if (CellInUse(index) is var cell && cell != null)
            OnCellClick(cell, cell.Owner);
        else
            ScrollTo(index);
    }

    /// <summary>Ends the look of a selected item when the whole selection is taken back.</summary>
    private protected virtual void TakeBack(int index, VQ_UIListViewCell cell) => Show(cell, false);

    /// <summary>Glides to an item and clicks it there. When the list already stands there nothing is clicked.</summary>
    /// <param name="columnCount">Not used: the list knows its columns.</param>
    public override void ScrollTo(int index, int columnCount = 1, bool reverse = true)
    {
        if (!Has(index))
            return;
        float target = LineCount == 1 ? 1f : Directed(ShareOf(index / columns), reverse);
        GlideUnlessNear(target)
            ?.OnComplete(() =>
            {
                FollowScrolling();
                VQ_UIListViewCell? cell = CellInUse(index);
                if (cell != null)
                    OnCellClick(cell, cell.Owner);
            });
    }

    /// <summary>The share of the whole way at which a line is shown.</summary>
    private protected virtual float ShareOf(int line) => line / (LineCount - 1f);

    public override void ScrollToBottom() => ScrollTo(mValues.Count - 1);

    public override void ScrollToDpc(int index, int itemShowCount = 1, bool reverse = true)
    {
        if (PageTarget(index, itemShowCount, mValues.Count, reverse) is { } target)
            GlideUnlessNear(target);
    }

    private Tween? GlideUnlessNear(float target)
    {
        if (MathF.Abs(ScrollValue - target) > Near)
            return Glide(target);
        ScrollValue = target;
        return null;
    }
}
