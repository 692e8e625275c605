namespace VQ.UI;

/// <summary>A list of any length, with items of different sizes, that has only the cells which fill its view.</summary>
public class VQ_UIListViewLoopX : VQ_UIListView;
