/*
 * Receives UI events through the handler interfaces and passes each to Run with its kind, which
 * invokes the callbacks of the matching entries. When Deliver.Handles looks for a target, it asks
 * LetsPass whether to skip this component, so that the search goes on to the parents. Deliver.To
 * does not ask, so an event sent straight to the object still arrives here.
 */
using Stage.Events;

namespace Stage.UIEvents;

/// <summary>
/// Forwards UI events to listeners, so that no custom component is needed. The list of entries can be replaced. Drags,
/// drops and the wheel go on to the objects above, such as a list, unless an entry wants them.
/// </summary>
public class EventTrigger
    : ScriptComponent,
        IPointerEnterHandler,
        IPointerExitHandler,
        IPointerDownHandler,
        IPointerUpHandler,
        IPointerClickHandler,
        IInitializePotentialDragHandler,
        IBeginDragHandler,
        IDragHandler,
        IEndDragHandler,
        IDropHandler,
        IScrollHandler,
        ISelectHandler,
        IDeselectHandler,
        IUpdateSelectedHandler,
        IMoveHandler,
        ISubmitHandler,
        ICancelHandler
{
    /// <summary>
    /// Listeners get the base type and must cast it to read more: to PointerEventData for pointer,
    /// drag, drop and scroll events, or to AxisEventData for Move.
    /// </summary>
    public class TriggerEvent : StageEvent<BaseEventData>;

    public class Entry
    {
        public EventKind Kind = EventKind.PointerClick;
        public TriggerEvent Callback = new();
    }

    /// <summary>
    /// Must not be null, since both Wants and Run read it.
    /// </summary>
    public List<Entry> Triggers { get; set; } = [];

    /// <summary>Whether events of this kind of handler bubble on, because no entry wants them.</summary>
    internal bool LetsPass<T>()
        where T : class, IEventHandler =>
        typeof(T) == typeof(IScrollHandler) ? !Wants(EventKind.Scroll)
        : typeof(T) == typeof(IDropHandler) ? !Wants(EventKind.Drop)
        // The object that takes the drag gets all events of a drag.
        : typeof(T) == typeof(IDragHandler)
            && !Wants(EventKind.InitializePotentialDrag)
            && !Wants(EventKind.BeginDrag)
            && !Wants(EventKind.Drag)
            && !Wants(EventKind.EndDrag);

    /// <summary>
    /// An entry counts even if its callback has no listeners. A lone EndDrag entry is enough for
    /// LetsPass to claim the whole drag, while a click is claimed even with no entries, because
    /// LetsPass is false for other handler types.
    /// </summary>
    private bool Wants(EventKind kind) => Triggers.Exists(entry => entry.Kind == kind);

    private void Run(EventKind kind, BaseEventData eventData)
    {
        // The copy lets a callback add or remove entries during the loop. An entry removed that
        // way is still run this time, and an added one waits for the next event. Several entries
        // of one kind run in list order.
        foreach (Entry entry in Triggers.ToArray())
            if (entry.Kind == kind)
                entry.Callback.Invoke(eventData);
    }

    /// <summary>
    /// An override of this or a method below must call the base method, or the entries of that kind
    /// are not run.
    /// </summary>
    public virtual void OnPointerEnter(PointerEventData eventData) => Run(EventKind.PointerEnter, eventData);

    public virtual void OnPointerExit(PointerEventData eventData) => Run(EventKind.PointerExit, eventData);

    public virtual void OnPointerDown(PointerEventData eventData) => Run(EventKind.PointerDown, eventData);

    public virtual void OnPointerUp(PointerEventData eventData) => Run(EventKind.PointerUp, eventData);

    public virtual void OnPointerClick(PointerEventData eventData) => Run(EventKind.PointerClick, eventData);

    public virtual void OnInitializePotentialDrag(PointerEventData eventData) =>
        Run(EventKind.InitializePotentialDrag, eventData);

    public virtual void OnBeginDrag(PointerEventData eventData) => Run(EventKind.BeginDrag, eventData);

    public virtual void OnDrag(PointerEventData eventData) => Run(EventKind.Drag, eventData);

    public virtual void OnEndDrag(PointerEventData eventData) => Run(EventKind.EndDrag, eventData);

    public virtual void OnDrop(PointerEventData eventData) => Run(EventKind.Drop, eventData);

    public virtual void OnScroll(PointerEventData eventData) => Run(EventKind.Scroll, eventData);

    public virtual void OnSelect(BaseEventData eventData) => Run(EventKind.Select, eventData);

    public virtual void OnDeselect(BaseEventData eventData) => Run(EventKind.Deselect, eventData);

    /// <summary>
    /// EventSystem.Process sends this to the selected object before navigation, so a listener that
    /// calls Use on the event stops navigation for that frame.
    /// </summary>
    public virtual void OnUpdateSelected(BaseEventData eventData) => Run(EventKind.UpdateSelected, eventData);

    public virtual void OnMove(AxisEventData eventData) => Run(EventKind.Move, eventData);

    public virtual void OnSubmit(BaseEventData eventData) => Run(EventKind.Submit, eventData);

    public virtual void OnCancel(BaseEventData eventData) => Run(EventKind.Cancel, eventData);
}
