/*
 * Passes the pointer events that reach one item on to its owner through delegates. The three drag
 * handlers first call the same handler of the assigned scroll view and then the matching callback,
 * so a callback runs after the scroll view has handled the event. The other four handlers just
 * invoke their callback. An override that skips the base call also drops the forwarding and the
 * callback.
 */
using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// A draggable list item. It forwards drags to the scroll view and reports every event through a callback.
/// </summary>
public class VQ_UIDragItem
    : ScriptComponent,
        IBeginDragHandler,
        IDragHandler,
        IEndDragHandler,
        IDropHandler,
        IPointerDownHandler,
        IPointerUpHandler,
        IPointerClickHandler
{
    /// <summary>
    /// While this is null, drags are not forwarded, but the callbacks still run.
    /// </summary>
    public ScrollView? scrollRect { get; set; }
    public StageAction<PointerEventData>? OnBeginDragCall { get; set; }
    public StageAction<PointerEventData>? OnDragCall { get; set; }
    public StageAction<PointerEventData>? OnEndDragCall { get; set; }
    public StageAction<PointerEventData>? OnDropCall { get; set; }
    public StageAction<PointerEventData>? OnPointerDownCall { get; set; }
    public StageAction<PointerEventData>? OnPointerUpCall { get; set; }
    public StageAction<PointerEventData>? OnPointerClickCall { get; set; }

    public virtual void OnBeginDrag(PointerEventData eventData)
    {
        // Begin, drag and end are all forwarded, so the scroll view gets a whole gesture as long
        // as scrollRect stays the same throughout.
        if (scrollRect != null)
            scrollRect.OnBeginDrag(eventData);
        OnBeginDragCall?.Invoke(eventData);
    }

    public virtual void OnDrag(PointerEventData eventData)
    {
        if (scrollRect != null)
            scrollRect.OnDrag(eventData);
        OnDragCall?.Invoke(eventData);
    }

    public virtual void OnEndDrag(PointerEventData eventData)
    {
        if (scrollRect != null)
            scrollRect.OnEndDrag(eventData);
        OnEndDragCall?.Invoke(eventData);
    }

    public virtual void OnDrop(PointerEventData eventData) => OnDropCall?.Invoke(eventData);

    public virtual void OnPointerDown(PointerEventData eventData) => OnPointerDownCall?.Invoke(eventData);

    public virtual void OnPointerUp(PointerEventData eventData) => OnPointerUpCall?.Invoke(eventData);

    public virtual void OnPointerClick(PointerEventData eventData) => OnPointerClickCall?.Invoke(eventData);

    /// <summary>
    /// Releases the delegates and whatever their targets hold; the handlers skip null callbacks.
    /// </summary>
    protected override void WhenDestroyed() =>
        OnBeginDragCall =
            OnDragCall =
            OnEndDragCall =
            OnDropCall =
            OnPointerDownCall =
            OnPointerUpCall =
            OnPointerClickCall =
                null;
}
