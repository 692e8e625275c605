using Stage.UIEvents;
using VQ.Manager;

namespace VQ.UI;

public partial class VQ_ListViewBase
{
    /// <summary>
    /// Released cells that are still visible. They are deactivated only when no item needs a cell, so that a reused
    /// cell does not flicker.
    /// </summary>
    protected readonly Queue<VQ_UIListViewCell> PreperReusePool = [];
    protected readonly Queue<VQ_UIListViewCell> CellPool = [];
    private protected int loadFrameCount = 1;
    private protected bool mDirty;
    private protected bool isCellCreateOver;

    /// <summary>
    /// The index of the first item that still needs a cell. After it, only inserted items have cells.
    /// </summary>
    private int mKeepIndex;
    private int cellsAhead;

    // Called by cells. The target is the object that was touched: the cell itself or a descendant.
    public virtual void OnCellScroll(PointerEventData eventData, VQ_UIListViewCell cell) { }

    public virtual void OnCellClick(VQ_UIListViewCell cell, SceneObject target) { }

    public virtual void OnDoubleClick(VQ_UIListViewCell cell, SceneObject target) { }

    public virtual void OnCellValueChange(VQ_UIListViewCell cell, SceneObject target, bool selected) { }

    public virtual void OnCellLongPress(VQ_UIListViewCell cell, SceneObject target) { }

    public bool IsCellCreateOver() => isCellCreateOver;

    protected override void EachLateFrame()
    {
        if (mDirty)
            MakeCells();
        else
            RecycleReusePool();
    }

    public void RecycleReusePool()
    {
        while (PreperReusePool.TryDequeue(out VQ_UIListViewCell? cell))
        {
            cell.Owner.SetActive(false);
            CellPool.Enqueue(cell);
        }
    }

    /// <summary>Creates this frame's share of cells. One frame after the last cell, it reports completion.</summary>
    private void MakeCells()
    {
        if (mCellPrefab == null)
            return;
        SkipInserted();
        if (mKeepIndex < mValues.Count)
        {
            for (int left = loadFrameCount; left > 0 && mKeepIndex < mValues.Count; left--)
            {
                MakeCell(mKeepIndex++);
                SkipInserted();
            }
            return;
        }
        mDirty = false;
        if (mValues.Count == 0 || onCellCreated is null)
            return;
        isCellCreateOver = true;
        if (layoutType == LayoutTypeE.FiexibleHeight)
            LayOutHeight();
        onCellCreated(this);
    }

    private void SkipInserted()
    {
        for (; cellsAhead > 0 && mKeepIndex < mValues.Count && mValues[mKeepIndex].cell != null; cellsAhead--)
            mKeepIndex++;
    }

    private void MakeCell(int index)
    {
        object? data = mValues[index].data;
        VQ_UIListViewCell cell =
            PreperReusePool.TryDequeue(out VQ_UIListViewCell? kept) || CellPool.TryDequeue(out kept) ? kept : NewCell();
        Bind(index, cell);
        PutInOrder(cell.Node, index);
        cell.Owner.SetActive(true);
        cell.Interactable = CellClickEnable;
        cell.state = VQ_UIListViewCell.State.Normal;
        CallInit(cell, data, index);
        cell.ShowState();
    }

    private protected VQ_UIListViewCell NewCell()
    {
        SceneObject made = VQ_ViewManager.UIAddChild(mGridContent, mCellPrefab)!;
        VQ_UIListViewCell? cell = made.GetComponent<VQ_UIListViewCell>();
        return cell != null ? cell : made.AddComponent<VQ_UIListViewCell>();
    }

    /// <summary>The layout places the cells by their order among their siblings.</summary>
    private void PutInOrder(SceneNode cell, int index)
    {
        cell.SetAsLastSibling();
        int next = index + 1;
        if (next >= mKeepIndex && cellsAhead == 0)
            return;
        while (next < mValues.Count && mValues[next].cell == null)
            next++;
        if (next < mValues.Count)
            cell.SiblingIndex = mValues[next].cell!.Node.SiblingIndex;
    }

    private void Release(VQ_UIListViewCell cell, bool keep)
    {
        if (layoutType == LayoutTypeE.FiexibleHeight)
            SetHeight(Content!.Rect.Height - cell.CalculateHeight());
        if (keep)
            PreperReusePool.Enqueue(cell);
        else
            Destroy(cell);
    }

    private void LayOutHeight() =>
        SetHeight(mValues.Sum(value => value.cell == null ? 0f : value.cell.CalculateHeight()));

    private void SetHeight(float height) => Content!.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, height);
}
