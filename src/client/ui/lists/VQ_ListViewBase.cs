using Stage.UIEvents;
using VQ.AB;

namespace VQ.UI;

/// <summary>
/// Shows a list of data items, each in a cell of its own, copied from a template over several frames. It never looks
/// into the items: they come back with every event. Its object carries the scroll view; the content hangs under the
/// viewport, the cells under the content.
/// </summary>
[Requires(typeof(RectNode))]
public partial class VQ_ListViewBase : ScriptComponent, IDragHandler, IEndDragHandler
{
    /// <summary>
    /// Where the cells' places come from: the content's own layout component alone, or with heights that follow what is
    /// in them.
    /// </summary>
    public enum LayoutTypeE
    {
        None,
        FiexibleHeight,
    }

    public delegate void OnInit(VQ_ListViewBase listView, VQ_UIListViewCell? cell, object? data, int cellIndex);
    public delegate void OnRefreshCreated(VQ_ListViewBase listView);
    public delegate void OnRefreshContentOffset(Vector2 offset);
    public delegate void OnSelectionChanged(VQ_ListViewBase listView);
    public delegate void OnCellCreated(VQ_ListViewBase listView);
    public delegate void OnDragEnd(VQ_ListViewBase listView);
    public delegate void OnDragHandler(VQ_ListViewBase listView, float x, float y);

    /// <summary>An item, and the cell that shows it now, if one does.</summary>
    public readonly record struct Value(object? data, VQ_UIListViewCell? cell = null);

    /// <summary>The items in the order in which they are shown.</summary>
    protected readonly List<Value> mValues = [];
    private RectNode? content;

    /// <summary>The template of the cells. Without one the list takes items and shows none.</summary>
    public SceneObject? mCellPrefab;
    public SceneObject? mGridContent;
    public LayoutTypeE layoutType { get; set; }

    /// <summary>The sound of a click on a cell; "": the standard one.</summary>
    public string EventSound { get; set; } = "";

    /// <summary>Off: new items get cells inside the call that adds them.</summary>
    public bool mCreateWithUpdate = true;
    public bool CellClickEnable = true;

    // Templates carry these two; nothing reads them.
    public int mCellCount = 1;
    public string mCellPrefabName = "";

    /// <summary>A cell was bound to an item: it is new, used again, or to be filled again.</summary>
    public OnInit? onInit;
    public OnRefreshCreated? onRefreshCreated;
    public OnRefreshContentOffset? onRefreshContentOffset;
    public OnSelectionChanged? onSelectionChanged;

    /// <summary>All items that were added have got their cells.</summary>
    public OnCellCreated? onCellCreated;
    public OnDragEnd? onDragEnd;

    /// <summary>Each step of a drag, with the pointer's place on the screen.</summary>
    public OnDragHandler? onDrag;

    public int cellCount => mValues.Count;
    public RectNode rectTransform => (RectNode)Node;
    protected RectNode? Content =>
        content != null ? content : content = mGridContent == null ? null : mGridContent.Node as RectNode;

    protected override void WhenDestroyed()
    {
        foreach (Value value in mValues)
            Destroy(value.cell);
        foreach (VQ_UIListViewCell cell in PreperReusePool.Concat(CellPool))
            Destroy(cell);
        mValues.Clear();
        PreperReusePool.Clear();
        CellPool.Clear();
    }

    private protected static void Destroy(VQ_UIListViewCell? cell)
    {
        if (cell != null)
            VQ_SceneObject_AB.DestroyLua(cell.Owner);
    }

    private protected bool Has(int index) => index >= 0 && index < mValues.Count;

    private protected void Bind(int index, VQ_UIListViewCell? cell) =>
        mValues[index] = mValues[index] with { cell = cell };

    public object? GetData(int index) => Has(index) ? mValues[index].data : null;

    public object? GetData(VQ_UIListViewCell? cell) => GetData(GetIndex(cell));

    public VQ_UIListViewCell? GetCell(int index) => Has(index) ? mValues[index].cell : null;

    public VQ_UIListViewCell? GetCell(object? data) => GetCell(GetIndex(data));

    /// <summary>
    /// The first item that is this very object or script table, or an equal number, text or truth value; else -1.
    /// </summary>
    public int GetIndex(object? data)
    {
        for (int i = 0; i < mValues.Count; i++)
            if (IsSame(mValues[i].data, data))
                return i;
        return -1;
    }

    // Each time a script hands over a table it comes in another wrapper; those of one table are equal.
    private static bool IsSame(object? a, object? b) =>
        ReferenceEquals(a, b) || a is ValueType or string or LuaRuntime.LuaReference && a.Equals(b);

    public virtual int GetIndex(VQ_UIListViewCell? cell)
    {
        if (cell == null)
            return -1;
        for (int i = 0; i < mValues.Count; i++)
            if (ReferenceEquals(mValues[i].cell, cell))
                return i;
        return -1;
    }

    /// <param name="loadByFrame">How many cells a frame may make from now on.</param>
    public virtual void AddData(object? data, int loadByFrame = 1)
    {
        mValues.Add(new(data));
        loadFrameCount = Math.Max(1, loadByFrame);
        mDirty = true;
        isCellCreateOver = false;
        if (mCreateWithUpdate || mCellPrefab == null)
            return;
        MakeCells();
        mDirty = true;
    }

    /// <summary>The item gets its cell at once.</summary>
    public virtual void InsertData(object? data, int index)
    {
        if (index < 0 || index > mValues.Count)
            return;
        mValues.Insert(index, new(data));
        if (mCellPrefab == null)
            return;
        if (index <= mKeepIndex)
            mKeepIndex++;
        else
            cellsAhead++;
        MakeCell(index);
        if (layoutType == LayoutTypeE.FiexibleHeight)
            LayOutHeight();
    }

    /// <param name="keepCell">The cell is kept for later items instead of being destroyed.</param>
    public virtual void RemoveData(int index, bool keepCell = false)
    {
        if (!Has(index))
            return;
        VQ_UIListViewCell? cell = mValues[index].cell;
        if (index < mKeepIndex)
            mKeepIndex--;
        else if (cell != null)
            cellsAhead--;
        if (cell != null)
            Release(cell, keepCell);
        mValues.RemoveAt(index);
    }

    public void RemoveData(object? data) => RemoveData(GetIndex(data), false);

    public virtual void UpdateData(object? data, int index)
    {
        if (!Has(index))
            return;
        Value value = mValues[index] = mValues[index] with { data = data };
        if (value.cell != null)
            onInit?.Invoke(this, value.cell, data, index);
    }

    /// <summary>Makes the list equal to the array. An empty array changes nothing.</summary>
    public virtual void UpdateAllDatas(object?[]? datas, bool keepCell = false)
    {
        if (datas is not { Length: > 0 })
            return;
        int known = Math.Min(mValues.Count, datas.Length);
        for (int i = 0; i < known; i++)
            UpdateData(datas[i], i);
        if (known < datas.Length)
            AddAll(new ReadOnlySpan<object?>(datas)[known..]);
        while (mValues.Count > datas.Length)
            RemoveData(mValues.Count - 1, keepCell);
    }

    /// <summary>Nearly all of them get their cells in one frame.</summary>
    private protected virtual void AddAll(ReadOnlySpan<object?> datas)
    {
        foreach (object? data in datas)
            AddData(data, mValues.Count);
    }

    /// <summary>Has every item filled in again, also those that have no cell now.</summary>
    public void Refresh()
    {
        for (int i = 0; i < mValues.Count; i++)
            onInit?.Invoke(this, mValues[i].cell, mValues[i].data, i);
        onRefreshContentOffset?.Invoke(Content == null ? Vector2.Zero : Content.AnchoredPosition);
        onRefreshCreated?.Invoke(this);
    }

    /// <summary>Empties the list and keeps its cells for later items.</summary>
    public virtual void RecycleAll() => RemoveAll(true);

    public virtual void Clear() => RemoveAll(false);

    private void RemoveAll(bool keepCells)
    {
        while (mValues.Count > 0)
            RemoveData(0, keepCells);
        mKeepIndex = 0;
    }
}
