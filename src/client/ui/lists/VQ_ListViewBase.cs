using Stage.UIEvents;
using VQ.AB;

namespace VQ.UI;

/// <summary>
/// Shows a list of data items, each in a cell cloned from a template over several frames. Items are opaque and are
/// passed back with every event. The expected hierarchy is scroll view (this object), viewport, content, cells.
/// </summary>
[Requires(typeof(RectNode))]
public partial class VQ_ListViewBase : ScriptComponent, IDragHandler, IEndDragHandler
{
    /// <summary>
    /// Whether cells are positioned only by the content's layout component, or also sized to their children.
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

    /// <summary>An item and its current cell, which can be null.</summary>
    public readonly record struct Value(object? data, VQ_UIListViewCell? cell = null);

    /// <summary>The items in the order in which they are shown.</summary>
    protected readonly List<Value> mValues = [];
    private RectNode? content;

    /// <summary>The template of the cells. Without one the list takes items and shows none.</summary>
    public SceneObject? mCellPrefab;
    public SceneObject? mGridContent;
    public LayoutTypeE layoutType { get; set; }

    /// <summary>The click sound of the cells. Empty means the default sound.</summary>
    public string EventSound { get; set; } = "";

    /// <summary>If false, cells are created synchronously when items are added.</summary>
    public bool mCreateWithUpdate = true;
    public bool CellClickEnable = true;

    // These two fields are unused, but present in templates.
    public int mCellCount = 1;
    public string mCellPrefabName = "";

    /// <summary>Called when a cell must be filled with an item, because it is new, reused or refreshed.</summary>
    public OnInit? onInit;
    public OnRefreshCreated? onRefreshCreated;
    public OnRefreshContentOffset? onRefreshContentOffset;
    public OnSelectionChanged? onSelectionChanged;

    /// <summary>Called when all added items have cells.</summary>
    public OnCellCreated? onCellCreated;
    public OnDragEnd? onDragEnd;

    /// <summary>Called on each drag event with the pointer's screen position.</summary>
    public OnDragHandler? onDrag;

    /// <summary>The cell that each running callback is about, or null.</summary>
    private protected readonly Stack<VQ_UIListViewCell?> reported = [];

    /// <summary>
    /// True while the list calls back. A toggle that changes then does not click its cell, because the script has set it, or
    /// has set another one of its group.
    /// </summary>
    internal bool IsCallingBack => reported.Count > 0;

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

    private protected void Call(VQ_UIListViewCell? about, Action callback)
    {
        reported.Push(about);
        try
        {
            callback();
        }
        finally
        {
            reported.Pop();
        }
    }

    private protected void CallInit(VQ_UIListViewCell? cell, object? data, int index) =>
        Call(cell, () => onInit?.Invoke(this, cell, data, index));

    private protected bool Has(int index) => index >= 0 && index < mValues.Count;

    private protected void Bind(int index, VQ_UIListViewCell? cell) =>
        mValues[index] = mValues[index] with { cell = cell };

    public object? GetData(int index) => Has(index) ? mValues[index].data : null;

    public object? GetData(VQ_UIListViewCell? cell) => GetData(GetIndex(cell));

    public VQ_UIListViewCell? GetCell(int index) => Has(index) ? mValues[index].cell : null;

    public VQ_UIListViewCell? GetCell(object? data) => GetCell(GetIndex(data));

    /// <summary>
    /// Returns the index of the first matching item, or -1. Objects and Lua tables match by identity; numbers, strings
    /// and booleans match by value.
    /// </summary>
    public int GetIndex(object? data)
    {
        for (int i = 0; i < mValues.Count; i++)
            if (IsSame(mValues[i].data, data))
                return i;
        return -1;
    }

    // Lua creates a new wrapper each time it passes a table, but wrappers of the same table compare equal.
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

    /// <summary>Inserts an item and creates its cell immediately.</summary>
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
            CallInit(value.cell, data, index);
    }

    /// <summary>Replaces the items with those of the array. A null or empty array is ignored.</summary>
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

    /// <summary>
    /// Appends items, and raises the per-frame limit so that nearly all of them get cells in one frame.
    /// </summary>
    private protected virtual void AddAll(ReadOnlySpan<object?> datas)
    {
        foreach (object? data in datas)
            AddData(data, mValues.Count);
    }

    /// <summary>Calls the fill callback for every item, including those that have no cell.</summary>
    public void Refresh()
    {
        for (int i = 0; i < mValues.Count; i++)
            CallInit(mValues[i].cell, mValues[i].data, i);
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
