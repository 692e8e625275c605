namespace VQ.UI;

/// <summary>A list of any length that has only the cells which fill its view.</summary>
public class VQ_UIListViewLoop : VQ_UIListView;
