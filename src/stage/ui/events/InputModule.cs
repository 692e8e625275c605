using Stage.UI;

namespace Stage.UIEvents;

/// <summary>
/// Converts touches and mouse input into pointer events. Tests and replays can call the pointer methods directly. The
/// order is: down; begin drag and drag once past the threshold; then up, click or drop, and end drag.
/// </summary>
public class InputModule : UIBehaviour
{
    private const float DoubleClickTime = 0.3f;

    /// <summary>The pointer of a mouse without a pressed button. A press has the number of its touch.</summary>
    private const int Mouse = -1;
    private readonly Dictionary<int, PointerEventData> pointers = [];
    private readonly List<RaycastResult> hits = [];

    /// <summary>The pointers that went down or up over an object in this frame.</summary>
    private readonly HashSet<int> tapping = [];

    /// <summary>Stored separately from the pointers, because a finger's entry is removed when it lifts.</summary>
    private (SceneObject? On, float At, int Count) lastPress;
    private int deliveries;
    private bool deactivationPending;

    private EventSystem System => GetComponent<EventSystem>()!;

    /// <summary>Returns the state of a pointer, or null before its first event.</summary>
    public PointerEventData? GetPointer(int id) => pointers.GetValueOrDefault(id);

    /// <summary>
    /// A negative id tests the current mouse position. A tap counts as over the object that it hit for its whole frame,
    /// even if that object has closed.
    /// </summary>
    public bool IsPointerOverObject(int id)
    {
        IReadOnlyList<Touch> pressed = StageHost.Current.Input.Pointers;
        if (tapping.Contains(id < 0 && pressed.Count > 0 ? pressed[0].FingerId : id))
            return true;
        if (id >= 0)
            return pointers.TryGetValue(id, out var pointer) && pointer.PointerEnter != null;
        System.RaycastAll(new PointerEventData(System) { Position = Input.MousePosition }, hits);
        return hits.Count > 0;
    }

    /// <summary>Reads this frame's input. Called by the event system once a frame.</summary>
    public virtual void Process()
    {
        tapping.Clear();
        // The left mouse button is treated as a touch.
        foreach (Touch touch in StageHost.Current.Input.Pointers.ToArray())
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
        HoverMouse();
    }

    /// <summary>Moves the unpressed mouse each frame, because controls also appear and move below it.</summary>
    private void HoverMouse()
    {
        InputState input = StageHost.Current.Input;
        if (input.MouseTouch is not null || !IsActive() || !System.IsActive())
            return;
        if (input.IsMouseHovering)
            Move(Mouse, input.MousePosition);
        else if (pointers.TryGetValue(Mouse, out PointerEventData? pointer))
            Hover(pointer, null);
    }

    /// <summary>
    /// Pressing or releasing the mouse button over a control neither leaves nor enters it, although the pointer changes.
    /// </summary>
    private static void HandOver(PointerEventData from, PointerEventData to)
    {
        to.Hovered.AddRange(from.Hovered);
        to.PointerEnter = from.PointerEnter;
        from.Hovered.Clear();
        from.PointerEnter = null;
    }

    /// <summary>The pointer goes down.</summary>
    public void Press(int id, Vector2 position)
    {
        using Delivery whole = new(this);
        PointerEventData pointer = Update(id, position);
        SceneObject? over = pointer.PointerCurrentRaycast.Object;
        if (over != null)
            tapping.Add(id);
        GraphicRaycaster.ReportUnreachable(pointer);
        if (id == StageHost.Current.Input.MouseTouch && pointers.TryGetValue(Mouse, out PointerEventData? mouse))
            HandOver(mouse, pointer);
        pointer.Engaged.Clear();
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

        SceneObject? pressed = Deliver.FindHandler<IPointerDownHandler>(over);
        if (pressed == null)
            pressed = Deliver.FindHandler<IPointerClickHandler>(over);
        pointer.Engage(pressed);
        float now = Time.SinceStart;
        bool again = pressed != null && pressed == lastPress.On && now - lastPress.At < DoubleClickTime;
        lastPress = (pressed, now, again ? lastPress.Count + 1 : 1);
        (pointer.ClickTime, pointer.ClickCount) = (now, lastPress.Count);
        Deliver.To(pressed, pointer, Deliver.PointerDown);
        SceneObject? clicked = Deliver.FindHandler<IPointerClickHandler>(over);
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
            if (!Deliver.Handles<IDragHandler>(pointer.PointerDrag))
                return; // it was hidden or switched off since the press
            float threshold = System.PixelDragThreshold;
            if (pointer.UseDragThreshold && (position - pointer.PressPosition).SqrLength < threshold * threshold)
                return;
            pointer.Engage(pointer.PointerDrag);
            Deliver.To(pointer.PointerDrag, pointer, Deliver.BeginDrag);
            pointer.Dragging = true;
            pointer.EligibleForClick = false;
            // Release the pressed control if another object takes the drag, such as the list around a button.
            if (pointer.PointerPress != pointer.PointerDrag)
            {
                Deliver.End(pointer.PointerPress, pointer, Deliver.PointerUp);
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
        if (over != null)
            tapping.Add(id);
        Deliver.End(pointer.PointerPress, pointer, Deliver.PointerUp);
        if (
            pointer.EligibleForClick
            && pointer.PointerClick != null
            && Deliver.FindHandler<IPointerClickHandler>(over) == pointer.PointerClick
        )
            Deliver.To(pointer.PointerClick, pointer, Deliver.PointerClick);
        else if (pointer.Dragging)
            Deliver.Upwards(over, pointer, Deliver.Drop);
        EndPress(pointer);
        if (id < 0)
        {
            Hover(pointer, over);
            return;
        }
        if (id == StageHost.Current.Input.MouseTouch)
            HandOver(pointer, Pointer(Mouse, position));
        Hover(pointer, null);
        pointers.Remove(id);
    }

    /// <summary>Cancels the pointer without a click or a drop.</summary>
    public void CancelPointer(int id)
    {
        if (!pointers.Remove(id, out PointerEventData? pointer))
            return;
        Deliver.End(pointer.PointerPress, pointer, Deliver.PointerUp);
        EndPress(pointer);
        Hover(pointer, null);
    }

    /// <summary>Dispatches a mouse wheel event at a screen position.</summary>
    public void Scroll(Vector2 position, Vector2 delta)
    {
        PointerEventData pointer = Update(-1, position);
        pointer.ScrollDelta = delta;
        Deliver.Upwards(pointer.PointerCurrentRaycast.Object, pointer, Deliver.Scroll);
        pointer.ScrollDelta = Vector2.Zero;
    }

    /// <summary>Converts this frame's key presses into move, submit and cancel events.</summary>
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
                case KeyCode.Return or KeyCode.KeypadEnter when System.CanSubmit:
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

    /// <summary>Cancels all pointers. Called when the event system is disabled.</summary>
    internal void Deactivate()
    {
        deactivationPending = deliveries > 0;
        if (deactivationPending)
            return;
        foreach (int id in pointers.Keys.ToArray())
            CancelPointer(id);
    }

    /// <summary>
    /// A scope around one pointer operation. If a handler disables the event system, cancelling the pointers is
    /// deferred to the end of the scope, so that every down gets one up and every begun drag gets its end.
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
            if (--module.deliveries == 0 && module.deactivationPending)
                module.Deactivate();
        }
    }

    private static void EndPress(PointerEventData pointer)
    {
        pointer.IsReleased = true;
        pointer.EligibleForClick = false;
        pointer.PointerPress = null;
        pointer.RawPointerPress = null;
        pointer.PointerClick = null;
        if (pointer.Dragging)
            Deliver.End(pointer.PointerDrag, pointer, Deliver.EndDrag);
        pointer.Dragging = false;
        pointer.PointerDrag = null;
        pointer.Engaged.Clear();
    }

    private PointerEventData Pointer(int id, Vector2 position)
    {
        if (pointers.TryGetValue(id, out PointerEventData? pointer))
            return pointer;
        pointer = new PointerEventData(System)
        {
            PointerId = id,
            Position = position,
            IsReleased = true,
        };
        if (id is -2 or -3)
            pointer.Button = id == -2 ? PointerEventData.InputButton.Right : PointerEventData.InputButton.Middle;
        return pointers[id] = pointer;
    }

    private PointerEventData Update(int id, Vector2 position)
    {
        PointerEventData pointer = Pointer(id, position);
        pointer.Reset();
        pointer.Delta = position - pointer.Position;
        pointer.Position = position;
        System.RaycastAll(pointer, hits);
        pointer.PointerCurrentRaycast = hits.Count > 0 ? hits[0] : default;
        return pointer;
    }

    /// <summary>
    /// Sends exit events from the old object up to the common ancestor, then enter events from the new object.
    /// </summary>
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
