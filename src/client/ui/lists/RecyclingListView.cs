using Stage.UI;

namespace VQ.UI;

/// <summary>
/// The base of the lists that have only the cells which fill their view. The items in cells form one window: whole
/// lines without a gap, each item with exactly one cell. The window follows the scrolling, and its cells go from one
/// end to the other. A line is a row of a vertical list or a column of a horizontal one.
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
    /// Cells may be misplaced, or wait for their items. Only when that comes from a change of the items is its end
    /// told.
    /// </summary>
    private bool isUnsettled;
    private bool isTakingMany;

    /// <summary>Between the cells, across and down.</summary>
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

    /// <summary>Cells that move also change their place among their siblings.</summary>
    public bool mSetSiblingIndex { get; set; }

    public int firstIndex { get; private set; }
    public int lastIndex => firstIndex + Math.Min(cellViewList.Count, mValues.Count - firstIndex) - 1;
    public int maxCount => capacity * columns;

    private protected int LineCount => (mValues.Count + columns - 1) / columns;
    private int LastStart => Math.Max(0, LineCount - capacity) * columns;

    // Measures are distances from the content's start, along the axis that scrolls.
    private protected abstract float StartOf(int line);

    /// <summary>The lines that lie in a stretch, at least in part; it may reach beyond the lines there are.</summary>
    private protected abstract (int First, int Last) LinesIn(float from, float to);
    private protected abstract float ContentLength { get; }

    /// <summary>How many lines to have cells for, before anything is known but the length of the view.</summary>
    private protected abstract int LinesToFill(float view);
    private protected abstract int SpareLines { get; }

    /// <summary>Whether the list can place its cells along the axis that scrolls.</summary>
    private protected virtual bool CanPlace => true;
    private protected abstract Vector2 SizeOf(int index);

    /// <summary>What was worked out of the sizes from this item on does not hold any more.</summary>
    private protected virtual void ForgetSizes(int index) { }

    private protected void WhenMeasuresChanged(int index = 0)
    {
        ForgetSizes(index);
        if (mValues.Count > 0)
            Unsettle();
    }

    private void WhenItemsChanged()
    {
        mDirty = true;
        Unsettle();
    }

    private void Unsettle()
    {
        isUnsettled = true;
        if (!isTakingMany)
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
        isTakingMany = true;
        try
        {
            base.UpdateAllDatas(datas, keepCell);
        }
        finally
        {
            isTakingMany = false;
        }
        FitContent();
    }

    /// <summary>An index outside the list stands for its nearest end.</summary>
    public override void InsertData(object? data, int index)
    {
        index = Math.Clamp(index, 0, mValues.Count);
        int place = Math.Max(0, index - firstIndex);
        // The items behind move on by one, their cells with them; the last one's cell is free for what comes in before
        // them.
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
        // The items behind move up, their cells with them; the free cell waits at the end.
        VQ_UIListViewCell? cell = place < cellViewList.Count ? Take(place) : null;
        mValues.RemoveAt(index);
        if (cell != null)
            Put(cell, cellViewList.Count);
        WhenItemsChanged();
        ResetIndex();
    }

    /// <summary>Takes the window back to where there are items. The next frame fills its cells.</summary>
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

    /// <summary>Empties the list in silence and goes back to its start. The selection stays.</summary>
    public override void Clear()
    {
        mValues.Clear();
        firstIndex = 0;
        FitCells();
        FitContent();
        ScrollValue = 0f;
    }
}
