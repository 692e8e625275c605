namespace VQ.Chat;

/// <summary>Keeps the items of a chat list with their heights, and tells the list when they change.</summary>
public class VQ_InfiniteScrollHelper : ScriptComponent
{
    private List<object?> _list = [];
    private List<int> _heights = [];

    public VQ_InfiniteScroll? Scroll { get; set; }

    /// <summary>What the list is told as the number of new items, however many there are.</summary>
    public int PullCount = 25;

    /// <summary>Templates carry it; nothing reads it.</summary>
    public int Count = 100;

    protected override void WhenStarted()
    {
        if (Scroll != null)
            Scroll.Helper = this;
    }

    /// <summary>Takes over the two lists themselves, not copies.</summary>
    public void InitData(List<object?> objList, List<int> heightList)
    {
        _list = objList;
        _heights = heightList;
        // A view fills its list when it opens, which is before the first frame.
        Scroll!.Helper = this;
        Scroll.InitData(_list.Count);
    }

    public void UpdateItem() => Scroll!.UpdateVisible();

    /// <param name="direction">0: before the other items; else behind them.</param>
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

    // To hang on the list's callbacks in place of a view, when looking for a fault.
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
