using Stage.UI;

namespace VQ.UI;

public abstract partial class RecyclingListView
{
    /// <summary>How many cells the window needs.</summary>
    private int Wanted => Math.Min(mValues.Count - firstIndex, maxCount);

    protected override void EachFrame()
    {
        // Scrolling away from a partly filled last line can need more cells than exist so far.
        bool isComplete = cellViewList.Count >= Wanted;
        if (isComplete && !needsRefresh || mCellPrefab == null)
            return;
        FitCells();
        for (int left = loadFrameCount; left > 0 && cellViewList.Count < Wanted; left--)
            cellViewList.Add(MakeCell());
        // Clear the flags before filling, so that changes made by the fill callbacks trigger another pass.
        bool itemsChanged = isComplete && mDirty;
        if (isComplete)
            needsRefresh = mDirty = false;
        RefreshAllCell();
        if (!itemsChanged)
            return;
        isCellCreateOver = false;
        CreateCellOver();
    }

    public void CreateCellOver()
    {
        if (isCellCreateOver || onCellCreated is null)
            return;
        isCellCreateOver = true;
        onCellCreated(this);
    }

    protected override void EachLateFrame() => UpdateWindow();

    // The scroll view can update after this list within a frame.
    private protected override void WhenScrolled(Vector2 position)
    {
        base.WhenScrolled(position);
        UpdateWindow();
    }

    /// <summary>
    /// Makes the cell of an item in view at once. A new list would make its cells over the next frames.
    /// </summary>
    private void ShowCell(int index)
    {
        UpdateWindow();
        if (index <= lastIndex || index >= firstIndex + Wanted || mCellPrefab == null)
            return;
        FitCells();
        while (lastIndex < index)
            cellViewList.Add(MakeCell());
        RefreshAllCell();
    }

    /// <summary>
    /// Moves the window just far enough to cover the viewport. Missing cells are created over the next frames.
    /// </summary>
    private protected void UpdateWindow()
    {
        if (capacity == 0)
            LayOut(); // the list has not started, or had no template for its cells when it did
        if (mValues.Count == 0 || capacity == 0 || Content == null || !CanPlace)
            return;
        (float from, float to) = ScrolledContent.InView(Content, rectTransform, IsHorizontal);
        (int first, int last) = LinesIn(from, to);
        first = Math.Clamp(first, 0, LineCount - 1);
        last = Math.Clamp(last, first, LineCount - 1);
        if (last - first >= capacity)
            capacity = last - first + 1 + SpareLines;
        int line = Math.Min(first, Math.Max(firstIndex / columns, last - capacity + 1));
        int start = Math.Min(line * columns, LastStart);
        if (start == firstIndex)
            return;
        MoveWindow(start);
        RefreshAllCell();
    }

    private void MoveWindow(int first)
    {
        if (Math.Abs(first - firstIndex) >= cellViewList.Count)
        {
            for (int i = 0; i < cellViewList.Count; i++)
                Detach(i);
            firstIndex = first;
            return;
        }
        while (firstIndex < first)
        {
            VQ_UIListViewCell cell = Take(0);
            firstIndex++;
            Put(cell, cellViewList.Count);
        }
        while (firstIndex > first)
        {
            VQ_UIListViewCell cell = cellViewPool.TryDequeue(out VQ_UIListViewCell? parked)
                ? parked
                : Take(cellViewList.Count - 1);
            firstIndex--;
            Put(cell, 0);
        }
    }

    private void Detach(int place)
    {
        int index = firstIndex + place;
        if (Has(index) && ReferenceEquals(mValues[index].cell, cellViewList[place]))
            Bind(index, null);
    }

    private VQ_UIListViewCell Take(int place)
    {
        Detach(place);
        VQ_UIListViewCell cell = cellViewList[place];
        cellViewList.RemoveAt(place);
        return cell;
    }

    private void Put(VQ_UIListViewCell cell, int place)
    {
        cellViewList.Insert(place, cell);
        if (!mSetSiblingIndex)
            return;
        cell.Node.SetAsLastSibling();
        if (place < cellViewList.Count - 1)
            cell.Node.SiblingIndex = cellViewList[place + 1].Node.SiblingIndex;
    }

    private VQ_UIListViewCell TakeFreeCell() =>
        cellViewPool.TryDequeue(out VQ_UIListViewCell? parked) ? parked
        : cellViewList.Count < maxCount ? MakeCell()
        : Take(cellViewList.Count - 1);

    private VQ_UIListViewCell MakeCell()
    {
        VQ_UIListViewCell cell = NewCell();
        cell.Owner.Name = $"CellPrefab_{cellViewList.Count + 1}";
        cell.Interactable = CellClickEnable;
        ScrolledContent.Anchor((RectNode)cell.Node, IsHorizontal);
        return cell;
    }

    /// <summary>Returns surplus cells to the pool, and takes pooled cells if more are needed.</summary>
    private void FitCells()
    {
        while (cellViewList.Count > Wanted)
        {
            VQ_UIListViewCell cell = Take(cellViewList.Count - 1);
            cell.Owner.SetActive(false);
            cellViewPool.Enqueue(cell);
        }
        while (cellViewList.Count < Wanted && cellViewPool.TryDequeue(out VQ_UIListViewCell? parked))
            Put(parked, cellViewList.Count);
    }

    /// <summary>Places every cell in use, and fills those that have a new item.</summary>
    private void RefreshAllCell()
    {
        FitCells();
        // The fill callback can modify the list, so the bounds are checked on every iteration.
        for (int i = 0; i < cellViewList.Count && firstIndex + i < mValues.Count; i++)
            Fill(cellViewList[i], firstIndex + i);
    }

    private void Fill(VQ_UIListViewCell cell, int index)
    {
        Value value = mValues[index];
        bool isNew = !ReferenceEquals(value.cell, cell);
        Bind(index, cell);
        cell.dataIndex = index;
        if (isNew)
            WhenBound(cell, index);
        Place((RectNode)cell.Node, index);
        cell.Owner.SetActive(true);
        if (!isNew)
            return;
        CallInit(cell, value.data, index);
        Show(cell, mSelections.Contains(index) && CanLookSelected(cell));
        cell.ShowState();
    }

    private protected virtual void WhenBound(VQ_UIListViewCell cell, int index) { }

    private void Place(RectNode cell, int index)
    {
        if (!CanPlace)
            return;
        int across = IsHorizontal ? 1 : 0;
        float along = StartOf(index / columns);
        float aside = index % columns * (SizeOf(index)[across] + space[across]);
        cell.AnchoredPosition = IsHorizontal ? new(along, -aside) : new(aside, -along);
    }
}
