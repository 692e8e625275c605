namespace Stage.UIEvents;

/// <summary>
/// Turns touches and the mouse into pointer events. Whoever replays input, or tests, may call the pointer methods
/// directly. A press goes: down, then past the threshold begin drag and drag; on release up, click or drop, end drag.
/// </summary>
public class InputModule : UIBehaviour
{
    private const float DoubleClickTime = 0.3f;
    private readonly Dictionary<int, PointerEventData> pointers = [];
    private readonly List<RaycastResult> hits = [];

    /// <summary>Kept apart from the pointers: a finger is forgotten when it lifts.</summary>
    private (SceneObject? On, float At, int Count) lastPress;
    private int deliveries;
    private bool owesDeactivation;

    private EventSystem System => GetComponent<EventSystem>()!;

    /// <summary>The pointer as it stands; none before its first event.</summary>
    public PointerEventData? GetPointer(int id) => pointers.GetValueOrDefault(id);

    /// <summary>For -1, the place of the mouse.</summary>
    public bool IsPointerOverObject(int id)
    {
        if (id >= 0)
            return pointers.TryGetValue(id, out var pointer) && pointer.PointerEnter != null;
        System.RaycastAll(new PointerEventData(System) { Position = Input.MousePosition }, hits);
        return hits.Count > 0;
    }

    /// <summary>Reads this frame's input. Called by the event system once a frame.</summary>
    public virtual void Process()
    {
        // The left mouse button counts as a touch. Nothing hovers: this is the UI of a phone.
        foreach (Touch touch in Input.Touches)
        {
            if (!IsActive() || !System.IsActive())
                return; // by a handler of the touch before
            switch (touch.Phase)
            {
                case TouchPhase.Began:
                    Press(touch.FingerId, touch.Position);
                    break;
                case TouchPhase.Moved:
                    Move(touch.FingerId, touch.Position);
                    break;
                case TouchPhase.Ended:
                    Release(touch.FingerId, touch.Position);
                    break;
                case TouchPhase.Canceled:
                    CancelPointer(touch.FingerId);
                    break;
            }
        }
        if (Input.MouseScrollDelta is { SqrLength: > 0f } wheel)
            Scroll(Input.MousePosition, wheel);
    }

    /// <summary>The pointer goes down.</summary>
    public void Press(int id, Vector2 position)
    {
        using Delivery whole = new(this);
        PointerEventData pointer = Update(id, position);
        SceneObject? over = pointer.PointerCurrentRaycast.Object;
        pointer.IsReleased = false;
        pointer.EligibleForClick = true;
        pointer.Delta = Vector2.Zero;
        pointer.Dragging = false;
        pointer.UseDragThreshold = true;
        pointer.PressPosition = position;
        pointer.PointerPressRaycast = pointer.PointerCurrentRaycast;
        Hover(pointer, over);
        if (Deliver.FindHandler<ISelectHandler>(over) != System.SelectedObject)
            System.SetSelected(null, pointer);

        SceneObject? pressed = Deliver.Upwards(over, pointer, Deliver.PointerDown);
        SceneObject? clicked = Deliver.FindHandler<IPointerClickHandler>(over);
        if (pressed == null)
            pressed = clicked;
        float now = Time.SinceStart;
        bool again = pressed != null && pressed == lastPress.On && now - lastPress.At < DoubleClickTime;
        lastPress = (pressed, now, again ? lastPress.Count + 1 : 1);
        (pointer.ClickTime, pointer.ClickCount) = (now, lastPress.Count);
        pointer.PointerPress = pressed;
        pointer.PointerClick = clicked;
        pointer.RawPointerPress = over;
        pointer.PointerDrag = Deliver.FindHandler<IDragHandler>(over);
        if (pointer.PointerDrag != null)
            Deliver.To(pointer.PointerDrag, pointer, Deliver.InitializePotentialDrag);
    }

    /// <summary>The pointer moves, pressed or not.</summary>
    public void Move(int id, Vector2 position)
    {
        using Delivery whole = new(this);
        PointerEventData pointer = Update(id, position);
        Hover(pointer, pointer.PointerCurrentRaycast.Object);
        if (!pointer.IsPointerMoving() || pointer.PointerDrag == null)
            return;
        if (!pointer.Dragging)
        {
            float threshold = System.PixelDragThreshold;
            if (pointer.UseDragThreshold && (position - pointer.PressPosition).SqrLength < threshold * threshold)
                return;
            Deliver.To(pointer.PointerDrag, pointer, Deliver.BeginDrag);
            pointer.Dragging = true;
            pointer.EligibleForClick = false;
            // The pressed control lets go when something else is dragged, like the list around a button.
            if (pointer.PointerPress != pointer.PointerDrag)
            {
                Deliver.To(pointer.PointerPress, pointer, Deliver.PointerUp);
                pointer.PointerPress = null;
                pointer.RawPointerPress = null;
            }
        }
        Deliver.To(pointer.PointerDrag, pointer, Deliver.Drag);
    }

    /// <summary>The pointer goes up.</summary>
    public void Release(int id, Vector2 position)
    {
        using Delivery whole = new(this);
        PointerEventData pointer = Update(id, position);
        SceneObject? over = pointer.PointerCurrentRaycast.Object;
        Deliver.To(pointer.PointerPress, pointer, Deliver.PointerUp);
        if (
            pointer.EligibleForClick
            && pointer.PointerClick != null
            && Deliver.FindHandler<IPointerClickHandler>(over) == pointer.PointerClick
        )
            Deliver.To(pointer.PointerClick, pointer, Deliver.PointerClick);
        else if (pointer.Dragging)
            Deliver.Upwards(over, pointer, Deliver.Drop);
        LetGo(pointer);
        if (id < 0)
            Hover(pointer, over);
        else
        {
            Hover(pointer, null);
            pointers.Remove(id);
        }
    }

    /// <summary>The system took the pointer away: nothing is clicked, nothing dropped.</summary>
    public void CancelPointer(int id)
    {
        if (!pointers.Remove(id, out PointerEventData? pointer))
            return;
        Deliver.To(pointer.PointerPress, pointer, Deliver.PointerUp);
        LetGo(pointer);
        Hover(pointer, null);
    }

    /// <summary>The wheel turns over a place.</summary>
    public void Scroll(Vector2 position, Vector2 delta)
    {
        PointerEventData pointer = Update(-1, position);
        pointer.ScrollDelta = delta;
        Deliver.Upwards(pointer.PointerCurrentRaycast.Object, pointer, Deliver.Scroll);
        pointer.ScrollDelta = Vector2.Zero;
    }

    /// <summary>Turns this frame's keys into steps of the selection.</summary>
    internal void Navigate()
    {
        foreach (TypedEvent typed in StageHost.Current.Input.Typed.ToArray())
            switch (typed.Key)
            {
                case KeyCode.LeftArrow:
                    Step(MoveDirection.Left, -Vector2.Right);
                    break;
                case KeyCode.RightArrow:
                    Step(MoveDirection.Right, Vector2.Right);
                    break;
                case KeyCode.UpArrow:
                    Step(MoveDirection.Up, Vector2.Up);
                    break;
                case KeyCode.DownArrow:
                    Step(MoveDirection.Down, -Vector2.Up);
                    break;
                case KeyCode.Return or KeyCode.KeypadEnter:
                    Deliver.To(System.SelectedObject, new BaseEventData(System), Deliver.Submit);
                    break;
                case KeyCode.Escape:
                    Deliver.To(System.SelectedObject, new BaseEventData(System), Deliver.Cancel);
                    break;
            }
    }

    private void Step(MoveDirection direction, Vector2 by) =>
        Deliver.To(
            System.SelectedObject,
            new AxisEventData(System) { MoveDir = direction, MoveVector = by },
            Deliver.Move
        );

    /// <summary>Lets go of every pointer, as when the event system is switched off.</summary>
    internal void Deactivate()
    {
        owesDeactivation = deliveries > 0;
        if (owesDeactivation)
            return;
        foreach (int id in pointers.Keys.ToArray())
            CancelPointer(id);
    }

    /// <summary>
    /// One step of a pointer. When a handler switches the event system off, the step is finished before the pointers
    /// are let go, so that each down gets its one up and each begun drag its end.
    /// </summary>
    private readonly ref struct Delivery
    {
        private readonly InputModule module;

        public Delivery(InputModule module)
        {
            this.module = module;
            module.deliveries++;
        }

        public void Dispose()
        {
            if (--module.deliveries == 0 && module.owesDeactivation)
                module.Deactivate();
        }
    }

    private static void LetGo(PointerEventData pointer)
    {
        pointer.IsReleased = true;
        pointer.EligibleForClick = false;
        pointer.PointerPress = null;
        pointer.RawPointerPress = null;
        pointer.PointerClick = null;
        if (pointer.Dragging)
            Deliver.To(pointer.PointerDrag, pointer, Deliver.EndDrag);
        pointer.Dragging = false;
        pointer.PointerDrag = null;
    }

    private PointerEventData Update(int id, Vector2 position)
    {
        if (!pointers.TryGetValue(id, out PointerEventData? pointer))
        {
            pointer = new PointerEventData(System) { PointerId = id, Position = position };
            if (id is -2 or -3)
                pointer.Button = id == -2 ? PointerEventData.InputButton.Right : PointerEventData.InputButton.Middle;
            pointers[id] = pointer;
        }
        pointer.Reset();
        pointer.Delta = position - pointer.Position;
        pointer.Position = position;
        System.RaycastAll(pointer, hits);
        pointer.PointerCurrentRaycast = hits.Count > 0 ? hits[0] : default;
        return pointer;
    }

    /// <summary>Exit runs from the old object up to what both share, enter from the new one.</summary>
    private static void Hover(PointerEventData pointer, SceneObject? over)
    {
        pointer.Hovered.RemoveAll(o => o == null);
        if (pointer.PointerEnter == over && over != null)
            return;
        foreach (SceneObject left in pointer.Hovered.ToArray())
        {
            if (over != null && over.Node.IsChildOf(left.Node))
                break;
            pointer.Hovered.Remove(left);
            Deliver.To(left, pointer, Deliver.PointerExit);
        }
        pointer.PointerEnter = over;
        int place = 0;
        for (
            SceneNode? node = over == null ? null : over.Node;
            node != null && !pointer.Hovered.Contains(node.Owner);
            node = node.Parent
        )
        {
            pointer.Hovered.Insert(place++, node.Owner);
            Deliver.To(node.Owner, pointer, Deliver.PointerEnter);
        }
    }
}
