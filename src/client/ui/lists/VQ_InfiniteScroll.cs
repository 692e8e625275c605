namespace VQ.Chat;

/// <summary>A list of items of different heights, or widths, that can be pulled past its ends for more.</summary>
public class VQ_InfiniteScroll : ScriptComponent
{
    public enum Direction { Top, Bottom, Left, Right }
    public delegate int HeightItem(VQ_InfiniteScrollHelper? helper, int index);

    /// <summary>Fills the object of an item that comes into view.</summary>
    public Action<VQ_InfiniteScrollHelper?, int, SceneObject>? OnFill;
    /// <summary>The list was pulled past an end and let go.</summary>
    public Action<VQ_InfiniteScrollHelper?, Direction>? OnPull;
    public event HeightItem? OnHeight;
    public event HeightItem? OnWidth;

    private protected int SizeOf(int index, bool vertical) => (vertical ? OnHeight : OnWidth)?.Invoke(null, index) ?? 0;
}
