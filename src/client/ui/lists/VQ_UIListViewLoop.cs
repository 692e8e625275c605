using System.Collections;
using Stage.UI;

namespace VQ.UI;

/// <summary>A virtualized list whose cells all have the same size.</summary>
public class VQ_UIListViewLoop : RecyclingListView
{
    private const float SecondsToFill = 0.1f;

    private Vector2 size;

    /// <summary>The size of a cell. Zero means the size of the template.</summary>
    public Vector2 cellSize
    {
        get => size;
        set
        {
            size = value;
            WhenMeasuresChanged();
        }
    }

    private Vector2 Size
    {
        get
        {
            if (size != Vector2.Zero || mCellPrefab == null)
                return size;
            size = ((RectNode)mCellPrefab.Node).SizeDelta;
            if (size.X == 0f || size.Y == 0f)
                DebugLog.Error("cellSize的长和宽不能为0!");
            return size;
        }
    }

    private int Axis => IsHorizontal ? 0 : 1;
    private float Pitch => Size[Axis] + mSpaceSize[Axis];

    private protected override Vector2 SizeOf(int index) => Size;

    private protected override float StartOf(int line) => line * Pitch;

    private protected override float ContentLength => Math.Max(1, LineCount) * Pitch - mSpaceSize[Axis];
    private protected override int SpareLines => 1;

    private protected override int LinesToFill(float view) => Pitch > 0f ? (int)MathF.Ceiling(view / Pitch) + 1 : 0;

    private protected override (int First, int Last) LinesIn(float from, float to)
    {
        // Cells that overlap count up to where the next one begins.
        float length = MathF.Min(Size[Axis], Pitch);
        return ((int)MathF.Floor((from - length) / Pitch) + 1, (int)MathF.Ceiling(to / Pitch) - 1);
    }

    private protected override bool CanLookSelected(VQ_UIListViewCell cell) => cell.Interactable;

    /// <summary>
    /// Selects every item without raising events, ignoring the limit. Does nothing if the limit is less than 1.
    /// </summary>
    public void SetSelectAll()
    {
        if (mMaxSelection < Single)
            return;
        mSelections.AddRange([.. Enumerable.Range(0, mValues.Count).Except(mSelections)]);
        foreach (VQ_UIListViewCell cell in cellViewList)
            if (cell.Interactable)
                Show(cell, true);
    }

    /// <summary>Goes to where the item is in view, and centres its cell as soon as it is filled.</summary>
    public override void MakeCenterOnChild(int dataIndex)
    {
        if (Content == null || !Has(dataIndex))
            return;
        StopCentring();
        int line = dataIndex / mColumnAmount;
        float way = line * Size[Axis] + Math.Max(0, line - 2) * mSpaceSize[Axis];
        Vector2 at = Content.AnchoredPosition;
        at[Axis] = IsHorizontal ? -way : way;
        Content.AnchoredPosition = at;
        StartRoutine(CentreWhenFilled(dataIndex));
    }

    private IEnumerator CentreWhenFilled(int dataIndex)
    {
        yield return new WaitForSeconds(SecondsToFill);
        MakeCenterOnChild(CellInUse(dataIndex));
    }
}
