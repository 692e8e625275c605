namespace VQ.Chat;

/// <summary>Stores the items of a chat list with their heights, and notifies the list when they change.</summary>
public class VQ_InfiniteScrollHelper : ScriptComponent
{
    private List<object?> _list = [];
    private List<int> _heights = [];

    public VQ_InfiniteScroll? Scroll { get; set; }

    /// <summary>The value passed to the list as the number of new items, regardless of the real number.</summary>
    public int PullCount = 25;

    /// <summary>Unused, but present in templates.</summary>
    public int Count = 100;

    protected override void WhenStarted()
    {
        if (Scroll != null)
            Scroll.Helper = this;
    }

    /// <summary>Keeps references to the two lists; they are not copied.</summary>
    public void InitData(List<object?> objList, List<int> heightList)
    {
        _list = objList;
        _heights = heightList;
        // A view fills its list when it opens, which is before the first frame.
        Scroll!.Helper = this;
        Scroll.InitData(_list.Count);
    }

    public void UpdateItem() => Scroll!.UpdateVisible();

    /// <param name="direction">0 prepends the item; any other value appends it.</param>
    public void AddItem(int direction, object? obj, int height)
    {
        int at = direction == (int)VQ_InfiniteScroll.Direction.Top ? 0 : _list.Count;
        _list.Insert(at, obj);
        _heights.Insert(Math.Min(at, _heights.Count), height);
        Scroll!.ApplyDataTo(_list.Count, PullCount, (VQ_InfiniteScroll.Direction)direction);
    }

    public void RemoveItem(int index)
    {
        if (index < 0 || index >= _list.Count)
            return;
        _list.RemoveAt(index);
        _heights.RemoveAt(index);
        Scroll!.Recycle(index);
    }

    public void ModifyItem(int index, object? obj)
    {
        if (index < 0 || index >= _list.Count)
            return;
        _list[index] = obj;
        UpdateItem();
    }

    public object? GetItem(int index) => index >= 0 && index < _list.Count ? _list[index] : null;

    // Debugging handlers that can be attached to the list's callbacks instead of a view's.
    public void OnFillItem(VQ_InfiniteScrollHelper? helper, int index, SceneObject item) =>
        DebugLog.Info("OnFillItem   index ========> " + index);

    public void OnPullItem(VQ_InfiniteScrollHelper? helper, VQ_InfiniteScroll.Direction direction) =>
        DebugLog.Info("OnPullItem   ");

    public int OnHeightItem(VQ_InfiniteScrollHelper? helper, int index)
    {
        DebugLog.Info($"OnHeightItem   index ========> {index}      _heights[index] =======> {_heights[index]}");
        return _heights[index];
    }
}
