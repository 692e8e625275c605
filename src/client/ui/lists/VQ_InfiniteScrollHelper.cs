namespace VQ.Chat;

/// <summary>Keeps the items of a chat list and tells the list when they change.</summary>
public class VQ_InfiniteScrollHelper : ScriptComponent
{
    public VQ_InfiniteScroll? Scroll { get; set; }
}
