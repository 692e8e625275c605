using Stage.UI;

namespace Stage.UIEvents;

/// <summary>
/// Tracks the selected object and finds what is under a pointer. The first enabled instance is the current one.
/// </summary>
public class EventSystem : UIBehaviour
{
    private InputModule? module;
    private BaseEventData? updateEvent;

    public static EventSystem? Current
    {
        get => StageHost.IsRunning ? StageHost.Current.Ui.EventSystems.FirstOrDefault() : null;
        set
        {
            if (value == null)
                return;
            List<EventSystem> all = StageHost.Current.Ui.EventSystems;
            if (all.Remove(value))
                all.Insert(0, value);
        }
    }

    /// <summary>Selected when the system starts.</summary>
    public SceneObject? FirstSelected { get; set; }

    /// <summary>Pixels that a pressed pointer may move before it drags.</summary>
    public int PixelDragThreshold { get; set; } = 10;

    /// <summary>Arrow keys move the selection, Return submits it and Escape cancels.</summary>
    public bool SendNavigationEvents { get; set; } = true;

    public SceneObject? SelectedObject { get; private set; }

    /// <summary>
    /// True if the selected control was tapped. Return must not press it again, except that it reopens a text field.
    /// </summary>
    internal bool IsSelectionTapped { get; set; }

    /// <summary>Whether Return presses the selected control.</summary>
    internal bool CanSubmit =>
        SelectedObject != null
        && (!IsSelectionTapped || SelectedObject.GetComponent<TextEntry>() != null)
        && !(SelectedObject.GetComponent<Selectable>() is var control && control != null && IsCovered(control));

    /// <summary>True while the selection is changing. A nested change is rejected.</summary>
    public bool AlreadySelecting { get; private set; }

    /// <summary>Turns input into events. One is made when the object has none.</summary>
    public InputModule? CurrentInputModule => module;

    protected override void WhenEnabled()
    {
        StageHost.Current.Ui.EventSystems.Add(this);
        module = GetComponent<InputModule>();
        if (module == null)
            module = Owner.AddComponent<InputModule>();
    }

    protected internal override void WhenStarted()
    {
        if (FirstSelected != null && SelectedObject == null)
            SetSelected(FirstSelected);
    }

    protected override void WhenDisabled()
    {
        if (module != null)
            module.Deactivate();
        StageHost.Current.Ui.EventSystems.Remove(this);
    }

    public void SetSelected(SceneObject? target) => SetSelected(target, new BaseEventData(this));

    /// <summary>
    /// Deselects the old object, then selects the new one. Both receive the event data, so they can distinguish a press
    /// from a selection made by code.
    /// </summary>
    public void SetSelected(SceneObject? target, BaseEventData eventData)
    {
        if (AlreadySelecting)
        {
            DebugLog.Error($"Selecting {target} while another selection is under way.");
            return;
        }
        // Whoever scrolls a text field by its bar goes on editing it.
        if (
            eventData is PointerEventData press
            && SelectedObject != null
            && SelectedObject.GetComponent<TextEntry>() is var field
            && field != null
            && field.IsScrolledBy(press.PointerPressRaycast.Object)
        )
            return;
        IsSelectionTapped = eventData is PointerEventData;
        if (target == SelectedObject)
            return;
        AlreadySelecting = true;
        try
        {
            Deliver.To(SelectedObject, eventData, Deliver.Deselect);
            SelectedObject = target;
            Deliver.To(target, eventData, Deliver.Select);
        }
        finally
        {
            AlreadySelecting = false;
        }
    }

    /// <summary>Everything under the event's position, topmost first.</summary>
    public void RaycastAll(PointerEventData eventData, List<RaycastResult> into)
    {
        into.Clear();
        foreach (Raycaster raycaster in StageHost.Current.Ui.Raycasters.ToArray())
            if (raycaster != null && raycaster.IsActive())
                raycaster.Raycast(eventData, into);
        // Equal hits keep the order in which their ray-casters found them.
        for (int i = 0; i < into.Count; i++)
            into[i] = into[i] with { Index = i };
        into.Sort(Compare);
    }

    /// <summary>Whether a window or something else is in front of the control, so that no pointer could press it.</summary>
    internal bool IsCovered(Selectable control)
    {
        int order = -1;
        foreach (Graphic graphic in control.GetComponentsInChildren<Graphic>())
            order = Math.Max(order, graphic.Depth);
        if (order < 0)
            return false;
        Canvas? canvas = Canvas.Above(control.Node);
        Vector2 at = RectNodeUtility.WorldToScreenPoint(canvas == null ? null : canvas.EventCamera, control.Middle);
        // A control that has been scrolled off the screen counts as covered if its edge of the screen is.
        at = Vector2.Max(Vector2.One, Vector2.Min(at, new Vector2(Screen.Width, Screen.Height) - Vector2.One));
        List<RaycastResult> hits = [];
        RaycastAll(new PointerEventData(this) { Position = at }, hits);
        return hits.Count > 0 && !hits[0].Object!.Node.IsChildOf(control.Node) && hits[0].Depth > order;
    }

    private static int Compare(RaycastResult a, RaycastResult b)
    {
        if (!ReferenceEquals(a.Module, b.Module))
        {
            Camera? cameraA = a.Module!.EventCamera;
            Camera? cameraB = b.Module!.EventCamera;
            if (cameraA != null && cameraB != null && cameraA.Depth != cameraB.Depth)
                return cameraB.Depth.CompareTo(cameraA.Depth);
            if (a.Module.SortOrderPriority != b.Module.SortOrderPriority)
                return b.Module.SortOrderPriority.CompareTo(a.Module.SortOrderPriority);
            if (a.Module.RenderOrderPriority != b.Module.RenderOrderPriority)
                return b.Module.RenderOrderPriority.CompareTo(a.Module.RenderOrderPriority);
        }
        if (a.SortingLayer != b.SortingLayer)
            return b.SortingLayer.CompareTo(a.SortingLayer);
        if (a.SortingOrder != b.SortingOrder)
            return b.SortingOrder.CompareTo(a.SortingOrder);
        if (a.Depth != b.Depth && a.Module!.RootRaycaster == b.Module!.RootRaycaster)
            return b.Depth.CompareTo(a.Depth);
        return a.Distance != b.Distance ? a.Distance.CompareTo(b.Distance) : a.Index.CompareTo(b.Index);
    }

    /// <summary>Whether a pointer (the left mouse button, or that finger) is over any object of the UI.</summary>
    public bool IsPointerOverObject(int pointerId = -1) => module != null && module.IsPointerOverObject(pointerId);

    /// <summary>Turns this frame's input into events.</summary>
    internal void Process()
    {
        if (module != null)
            module.Process();
        BaseEventData update = updateEvent ??= new(this);
        update.Reset();
        Deliver.To(SelectedObject, update, Deliver.UpdateSelected);
        // A control that handles the keys itself, such as a text field, marks the event as used.
        if (SendNavigationEvents && !update.Used && module != null)
            module.Navigate();
    }
}
