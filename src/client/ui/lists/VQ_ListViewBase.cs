using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>Shows a list of data items, each in a cell of its own. It never looks into the items.</summary>
[Requires(typeof(RectNode))]
public class VQ_ListViewBase : ScriptComponent, IDragHandler, IEndDragHandler
{
    public delegate void OnInit(VQ_ListViewBase listView, VQ_UIListViewCell? cell, object? data, int cellIndex);
    public delegate void OnRefreshCreated(VQ_ListViewBase listView);
    public delegate void OnRefreshContentOffset(Vector2 offset);
    public delegate void OnSelectionChanged(VQ_ListViewBase listView);
    public delegate void OnCellCreated(VQ_ListViewBase listView);
    public delegate void OnDragEnd(VQ_ListViewBase listView);
    public delegate void OnDragHandler(VQ_ListViewBase listView, float x, float y);

    public OnInit? onInit;
    public OnRefreshCreated? onRefreshCreated;
    public OnRefreshContentOffset? onRefreshContentOffset;
    public OnSelectionChanged? onSelectionChanged;
    public OnCellCreated? onCellCreated;
    public OnDragEnd? onDragEnd;
    public OnDragHandler? onDrag;

    public virtual void OnDrag(PointerEventData eventData) { }
    public virtual void OnEndDrag(PointerEventData eventData) { }
}
