namespace VQ.UI;

/// <summary>The list that screens use: its items can be clicked, selected and scrolled to.</summary>
public class VQ_UIListView : VQ_ListViewBase
{
    public delegate void OnTouchEvent(VQ_UIListView listView, VQ_UIListViewCell? cell, SceneObject? target, int dataIndex, object? data);
    public delegate void OnSelectEvent(VQ_UIListView listView, int dataIndex, object? data);
    public delegate void OnLongPressEvent(VQ_UIListView listView, VQ_UIListViewCell? cell, SceneObject? target, int dataIndex, object? data);
    public delegate void OnValueChangeEvent(VQ_UIListView listView, VQ_UIListViewCell? cell, SceneObject? target, bool selected);

    public OnTouchEvent? onClick;
    public OnTouchEvent? onClickEnd;
    public OnTouchEvent? onDoubleClick;
    public OnSelectEvent? onSelected;
    public OnSelectEvent? onDeselected;
    public OnLongPressEvent? onLongPressEvent;
    public OnValueChangeEvent? onValueChange;
}
