using Stage.UI;

namespace VQ.UI;

public abstract partial class RecyclingListView
{
    /// <summary>How many cells the window needs.</summary>
    private int Wanted => Math.Min(mValues.Count - firstIndex, maxCount);

    protected override void EachFrame()
    {
        // A window that leaves a short last line needs more cells than it ever had.
        bool isComplete = cellViewList.Count >= Wanted;
        if (isComplete && !isUnsettled || mCellPrefab == null)
            return;
        FitCells();
        for (int left = loadFrameCount; left > 0 && cellViewList.Count < Wanted; left--)
            cellViewList.Add(MakeCell());
        // Before the cells are filled: what that changes gets a pass of its own.
        bool isNews = isComplete && mDirty;
        if (isComplete)
            isUnsettled = mDirty = false;
        RefreshAllCell();
        if (!isNews)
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

    protected override void EachLateFrame() => FollowScrolling();

    // The scroll view may have its turn after this list.
    private protected override void WhenScrolled(Vector2 position)
    {
        base.WhenScrolled(position);
        FollowScrolling();
    }

    /// <summary>
    /// Moves the window no further than needed to cover the view. Cells that are missing for that follow in the next
    /// frames.
    /// </summary>
    private protected void FollowScrolling()
    {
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

    /// <summary>Puts away cells that have no item, and takes back those put away that have one again.</summary>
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
        // Filling a cell may run anything, also what changes the list.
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
        onInit?.Invoke(this, cell, value.data, index);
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
