namespace VQ.UI;

/// <summary>
/// A virtualized vertical list with a size per item. The height of line n is that of entry n in the list of sizes.
/// </summary>
public class VQ_UIListViewLoopX : RecyclingListView
{
    /// <summary>The size of each item, by its index.</summary>
    private readonly List<Vector2> dataCellSizeList = [];
    private readonly Spans lines;

    /// <summary>The default size for items without an explicit size.</summary>
    public Vector2 cellSize = new(100f, 100f);

    /// <summary>Lines of cells beyond those that fill the view.</summary>
    public int moreCount { get; set; } = 1;

    public VQ_UIListViewLoopX() => lines = new(line => SizeOf(line).Y + mSpaceSize.Y);

    private protected override Vector2 SizeOf(int index) =>
        index < dataCellSizeList.Count ? dataCellSizeList[index] : cellSize;

    private protected override bool CanPlace => !IsHorizontal;
    private protected override float ContentLength => LineCount == 0 ? 0f : StartOf(LineCount) - mSpaceSize.Y;
    private protected override int SpareLines => Math.Max(0, moreCount);

    private protected override bool CanLookSelected(VQ_UIListViewCell cell) => true;

    private protected override float StartOf(int line) => lines.Start(line);

    private protected override (int First, int Last) LinesIn(float from, float to) =>
        (lines.At(from + MathF.Max(0f, mSpaceSize.Y), LineCount), lines.At(to, LineCount));

    private protected override void InvalidateSizes(int index) => lines.Invalidate(index);

    // If heights vary a lot, the proportional position can leave the line outside the viewport, so clamp it.
    private protected override float ShareOf(int line)
    {
        float view = rectTransform.Rect.Height;
        float hidden = ContentLength - view;
        float share = base.ShareOf(line);
        if (hidden <= 0f)
            return share;
        float least = (StartOf(line) + SizeOf(line).Y - view) / hidden;
        float most = StartOf(line) / hidden;
        return MathF.Min(MathF.Max(share, least), most);
    }

    protected override void WhenStarted()
    {
        base.WhenStarted();
        // Scripts may replace these with SetDataCellSize.
        while (dataCellSizeList.Count < maxCount / mColumnAmount - moreCount)
            dataCellSizeList.Add(cellSize);
    }

    private protected override int LinesToFill(float view)
    {
        int known = 0;
        float sum = 0f;
        float pitch = cellSize.Y + mSpaceSize.Y;
        while (sum <= view && known < dataCellSizeList.Count)
            sum += dataCellSizeList[known++].Y + mSpaceSize.Y;
        if (sum <= view && pitch > 0f)
            known += (int)MathF.Ceiling((view - sum) / pitch) + 1;
        return known + moreCount;
    }

    public void AddDataSize(Vector2 size)
    {
        dataCellSizeList.Add(size);
        WhenMeasuresChanged(dataCellSizeList.Count - 1);
    }

    public void SetDataCellSize(int dataIndex, Vector2 size)
    {
        dataCellSizeList[dataIndex] = size;
        WhenMeasuresChanged(dataIndex);
        if (GetCell(dataIndex) is var cell && cell != null)
            cell.SetCellViewSize(size);
    }

    /// <summary>
    /// Refills an item. A new size affects only its cell; call <see cref="SetDataCellSize"/> to update the layout.
    /// </summary>
    public void UpdateDataX(object? data, Vector2 size, int index)
    {
        if (!Has(index))
            return;
        if (GetCell(index) is var cell && cell != null && !size.Near(SizeOf(index)))
            cell.SetCellViewSize(size);
        UpdateData(data, index);
    }

    private protected override void WhenBound(VQ_UIListViewCell cell, int index) => cell.SetCellViewSize(SizeOf(index));

    /// <summary>The new item has the default size.</summary>
    public override void InsertData(object? data, int index)
    {
        index = Math.Clamp(index, 0, mValues.Count);
        if (index <= dataCellSizeList.Count)
            dataCellSizeList.Insert(index, cellSize);
        InvalidateSizes(index);
        base.InsertData(data, index);
    }

    public override void RemoveData(int index, bool keepCell = false)
    {
        if (!Has(index))
            return;
        if (index < dataCellSizeList.Count)
            dataCellSizeList.RemoveAt(index);
        InvalidateSizes(index);
        base.RemoveData(index, keepCell);
    }

    public override void RecycleAll()
    {
        dataCellSizeList.RemoveRange(0, Math.Min(mValues.Count, dataCellSizeList.Count));
        InvalidateSizes(0);
        base.RecycleAll();
    }

    public override void Clear()
    {
        dataCellSizeList.Clear();
        InvalidateSizes(0);
        base.Clear();
    }

    private protected override void ClearSelectionOf(int index, VQ_UIListViewCell cell) => Deselect(index, cell);
}
