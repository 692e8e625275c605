namespace Stage.UIEvents;

/// <summary>
/// Dispatches events to scene objects. An exception in one handler is logged and does not stop the others.
/// </summary>
public static class Deliver
{
    public static readonly Action<IPointerEnterHandler, BaseEventData> PointerEnter = static (h, e) =>
        h.OnPointerEnter((PointerEventData)e);
    public static readonly Action<IPointerExitHandler, BaseEventData> PointerExit = static (h, e) =>
        h.OnPointerExit((PointerEventData)e);
    public static readonly Action<IPointerDownHandler, BaseEventData> PointerDown = static (h, e) =>
        h.OnPointerDown((PointerEventData)e);
    public static readonly Action<IPointerUpHandler, BaseEventData> PointerUp = static (h, e) =>
        h.OnPointerUp((PointerEventData)e);
    public static readonly Action<IPointerClickHandler, BaseEventData> PointerClick = static (h, e) =>
        h.OnPointerClick((PointerEventData)e);
    public static readonly Action<IInitializePotentialDragHandler, BaseEventData> InitializePotentialDrag = static (
        h,
        e
    ) => h.OnInitializePotentialDrag((PointerEventData)e);
    public static readonly Action<IBeginDragHandler, BaseEventData> BeginDrag = static (h, e) =>
        h.OnBeginDrag((PointerEventData)e);
    public static readonly Action<IDragHandler, BaseEventData> Drag = static (h, e) => h.OnDrag((PointerEventData)e);
    public static readonly Action<IEndDragHandler, BaseEventData> EndDrag = static (h, e) =>
        h.OnEndDrag((PointerEventData)e);
    public static readonly Action<IDropHandler, BaseEventData> Drop = static (h, e) => h.OnDrop((PointerEventData)e);
    public static readonly Action<IScrollHandler, BaseEventData> Scroll = static (h, e) =>
        h.OnScroll((PointerEventData)e);
    public static readonly Action<ISelectHandler, BaseEventData> Select = static (h, e) => h.OnSelect(e);
    public static readonly Action<IDeselectHandler, BaseEventData> Deselect = static (h, e) => h.OnDeselect(e);
    public static readonly Action<IUpdateSelectedHandler, BaseEventData> UpdateSelected = static (h, e) =>
        h.OnUpdateSelected(e);
    public static readonly Action<IMoveHandler, BaseEventData> Move = static (h, e) => h.OnMove((AxisEventData)e);
    public static readonly Action<ISubmitHandler, BaseEventData> Submit = static (h, e) => h.OnSubmit(e);
    public static readonly Action<ICancelHandler, BaseEventData> Cancel = static (h, e) => h.OnCancel(e);

    /// <summary>
    /// Calls every enabled handler of this type on the object, without bubbling. Returns false if there is none.
    /// </summary>
    public static bool To<T>(SceneObject? target, BaseEventData eventData, Action<T, BaseEventData> call)
        where T : class, IEventHandler
    {
        if (target == null || !target.ActiveInHierarchy)
            return false;
        List<T> handlers = HandlersOf<T>(target);
        Call(handlers, eventData, call);
        return handlers.Count > 0;
    }

    /// <summary>
    /// Dispatches the event that ends a press or a drag. Handlers that were enabled when it began are called even if
    /// they have been hidden or switched off since, because they would act as if held forever.
    /// </summary>
    internal static void End<T>(SceneObject? target, PointerEventData eventData, Action<T, BaseEventData> call)
        where T : class, IEventHandler
    {
        if (target != null)
            Call(HandlersOf<T>(target, eventData.Engaged), eventData, call);
    }

    private static void Call<T>(List<T> handlers, BaseEventData eventData, Action<T, BaseEventData> call)
        where T : class, IEventHandler
    {
        foreach (T handler in handlers)
            try
            {
                call(handler, eventData);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error, handler as StageObject);
            }
    }

    /// <summary>Bubbles the event up to the nearest object that has a handler, and returns that object.</summary>
    public static SceneObject? Upwards<T>(SceneObject? from, BaseEventData eventData, Action<T, BaseEventData> call)
        where T : class, IEventHandler
    {
        SceneObject? target = FindHandler<T>(from);
        if (target != null)
            To(target, eventData, call);
        return target;
    }

    /// <summary>The nearest object upwards with an active handler of this kind.</summary>
    public static SceneObject? FindHandler<T>(SceneObject? from)
        where T : class, IEventHandler
    {
        for (SceneNode? node = from == null ? null : from.Node; node != null; node = node.Parent)
            if (Handles<T>(node.Owner))
                return node.Owner;
        return null;
    }

    public static bool Handles<T>(SceneObject? target)
        where T : class, IEventHandler
    {
        if (target == null || !target.ActiveInHierarchy)
            return false;
        foreach (Component component in target.ComponentList)
            if (component is T && IsOn(component) && !(component is EventTrigger trigger && trigger.LetsPass<T>()))
                return true;
        return false;
    }

    private static List<T> HandlersOf<T>(SceneObject target, List<Component>? engaged = null)
        where T : class
    {
        List<T> found = [];
        foreach (Component component in target.ComponentList)
            if (component is T handler && (IsOn(component) || engaged?.Contains(component) == true))
                found.Add(handler);
        return found;
    }

    internal static bool IsOn(Component component) =>
        component is not Behaviour behaviour || behaviour.IsActiveAndEnabled;
}
