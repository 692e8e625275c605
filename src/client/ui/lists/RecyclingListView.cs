using Stage.UI;

namespace VQ.UI;

/// <summary>
/// The base class of virtualized lists, which create only enough cells to fill the viewport. The items that have cells
/// form a contiguous window of whole lines, with one cell per item. Cells are recycled from one end to the other as the
/// list scrolls. A line is a row of a vertical list or a column of a horizontal one.
/// </summary>
public abstract partial class RecyclingListView : VQ_UIListView
{
    /// <summary>The cells in use, in the order of their items, which begin with <see cref="firstIndex"/>.</summary>
    protected readonly List<VQ_UIListViewCell> cellViewList = [];
    protected readonly Queue<VQ_UIListViewCell> cellViewPool = [];
    private Vector2 space;
    private int columns = 1;

    /// <summary>The lines that the list has cells for.</summary>
    private int capacity;

    /// <summary>
    /// True if cells need to be repositioned or filled. Completion is reported only if the items changed.
    /// </summary>
    private bool needsRefresh;
    private bool isBulkUpdate;

    /// <summary>The horizontal and vertical spacing between cells.</summary>
    public Vector2 mSpaceSize
    {
        get => space;
        set
        {
            space = value;
            WhenMeasuresChanged();
        }
    }

    /// <summary>Cells in a line.</summary>
    public int mColumnAmount
    {
        get => columns;
        set
        {
            columns = Math.Max(1, value);
            WhenMeasuresChanged();
        }
    }

    /// <summary>Whether recycled cells also update their sibling index.</summary>
    public bool mSetSiblingIndex { get; set; }

    public int firstIndex { get; private set; }
    public int lastIndex => firstIndex + Math.Min(cellViewList.Count, mValues.Count - firstIndex) - 1;
    public int maxCount => capacity * columns;

    private protected int LineCount => (mValues.Count + columns - 1) / columns;
    private int LastStart => Math.Max(0, LineCount - capacity) * columns;

    // Positions are distances from the start of the content, along the scroll axis.
    private protected abstract float StartOf(int line);

    /// <summary>Returns the lines that overlap a range. The indices can be out of bounds.</summary>
    private protected abstract (int First, int Last) LinesIn(float from, float to);
    private protected abstract float ContentLength { get; }

    /// <summary>Returns the initial number of lines to create cells for, given the length of the viewport.</summary>
    private protected abstract int LinesToFill(float view);
    private protected abstract int SpareLines { get; }

    /// <summary>Whether the list can place its cells along the axis that scrolls.</summary>
    private protected virtual bool CanPlace => true;
    private protected abstract Vector2 SizeOf(int index);

    /// <summary>Invalidates the cached positions from this item on.</summary>
    private protected virtual void InvalidateSizes(int index) { }

    private protected void WhenMeasuresChanged(int index = 0)
    {
        InvalidateSizes(index);
        if (mValues.Count > 0)
            RequestRefresh();
    }

    private void WhenItemsChanged()
    {
        mDirty = true;
        RequestRefresh();
    }

    private void RequestRefresh()
    {
        needsRefresh = true;
        if (!isBulkUpdate)
            FitContent();
    }

    private void FitContent()
    {
        if (Content != null && CanPlace)
            Content.SetSizeWithCurrentAnchors(
                IsHorizontal ? RectNode.Axis.Horizontal : RectNode.Axis.Vertical,
                ContentLength
            );
    }

    protected override void WhenStarted()
    {
        base.WhenStarted();
        LayOut();
    }

    private void LayOut()
    {
        if (Content == null)
            return;
        ScrolledContent.Anchor(Content, IsHorizontal);
        FitContent();
        capacity = LinesToFill(IsHorizontal ? rectTransform.Rect.Width : rectTransform.Rect.Height);
    }

    protected override void WhenDestroyed()
    {
        foreach (VQ_UIListViewCell cell in cellViewList.Concat(cellViewPool))
            Destroy(cell);
        cellViewList.Clear();
        cellViewPool.Clear();
        base.WhenDestroyed();
    }

    public override int GetIndex(VQ_UIListViewCell? cell)
    {
        int place = cell == null ? -1 : cellViewList.IndexOf(cell);
        return place >= 0 && GetCell(firstIndex + place) == cell ? firstIndex + place : -1;
    }

    /// <summary>The cell of an item in the window.</summary>
    private protected VQ_UIListViewCell? CellInUse(int index) =>
        index >= firstIndex && index <= lastIndex ? cellViewList[index - firstIndex] : null;

    public override void AddData(object? data, int loadByFrame = 1)
    {
        mValues.Add(new(data));
        WhenItemsAdded(loadByFrame);
    }

    private protected override void AddAll(ReadOnlySpan<object?> datas)
    {
        mValues.EnsureCapacity(mValues.Count + datas.Length);
        foreach (object? data in datas)
            mValues.Add(new(data));
        WhenItemsAdded(mValues.Count - 1);
    }

    private void WhenItemsAdded(int loadByFrame)
    {
        loadFrameCount = Math.Max(1, loadByFrame);
        isCellCreateOver = false;
        WhenItemsChanged();
    }

    public override void UpdateAllDatas(object?[]? datas, bool keepCell = false)
    {
        isBulkUpdate = true;
        try
        {
            base.UpdateAllDatas(datas, keepCell);
        }
        finally
        {
            isBulkUpdate = false;
        }
        FitContent();
    }

    /// <summary>Inserts an item. The index is clamped to the list.</summary>
    public override void InsertData(object? data, int index)
    {
        index = Math.Clamp(index, 0, mValues.Count);
        int place = Math.Max(0, index - firstIndex);
        // Later items shift by one and keep their cells, which frees the last cell for the new item.
        VQ_UIListViewCell? cell = place < cellViewList.Count ? TakeFreeCell() : null;
        mValues.Insert(index, new(data));
        if (cell != null)
            Put(cell, Math.Min(place, cellViewList.Count));
        WhenItemsChanged();
        RefreshAllCell();
    }

    public override void RemoveData(int index, bool keepCell = false)
    {
        if (!Has(index))
            return;
        int place = Math.Max(0, index - firstIndex);
        // Later items shift back and keep their cells, and the freed cell moves to the end.
        VQ_UIListViewCell? cell = place < cellViewList.Count ? Take(place) : null;
        mValues.RemoveAt(index);
        if (cell != null)
            Put(cell, cellViewList.Count);
        WhenItemsChanged();
        ResetIndex();
    }

    /// <summary>Clamps the window to the remaining items. Its cells are refilled in the next frame.</summary>
    public void ResetIndex()
    {
        MoveWindow(Math.Min(firstIndex, LastStart));
        for (int i = 0; i < cellViewList.Count; i++)
            cellViewList[i].dataIndex = firstIndex + i;
    }

    public override void RecycleAll()
    {
        SetSelectedIndex(-1);
        if (mValues.Count == 0)
            return;
        mValues.Clear();
        firstIndex = 0;
        WhenItemsChanged();
    }

    /// <summary>
    /// Empties the list without raising events and scrolls to its start. The selection is kept.
    /// </summary>
    public override void Clear()
    {
        mValues.Clear();
        firstIndex = 0;
        FitCells();
        FitContent();
        // A list that is not laid out yet applies this again later, when it has its new items.
        ScrollValue = IsHorizontal ? 0f : 1f;
    }
}
