using Stage;
using Stage.Events;
using Stage.UIEvents;

namespace Touching;

/// <summary>
/// The place in its parent where a control is anchored. <see cref="Free"/> leaves the rectangle as it was authored.
/// </summary>
public enum TouchAnchor
{
    Free,
    BottomLeft,
    Bottom,
    BottomRight,
    Left,
    Center,
    Right,
    TopLeft,
    Top,
    TopRight,
}

/// <summary>
/// A rectangle on the screen that turns one finger into a two-dimensional value. Fingers reach it through the graphics
/// on and below its object. One gesture goes: touch start, move start, move (each frame), move end, touch up. A control
/// with <see cref="Inertia"/> goes on moving after touch up.
/// </summary>
[Requires(typeof(RectNode))]
public abstract partial class TouchControl
    : ScriptComponent,
        IPointerDownHandler,
        IPointerUpHandler,
        IPointerEnterHandler,
        IPointerExitHandler,
        IInitializePotentialDragHandler,
        IDragHandler
{
    private PointerEventData? finger;
    private bool activated = true;
    private bool visible = true;

    /// <summary>The alpha to return to, or null while the control is shown.</summary>
    private float? shownAlpha;

    [NotAuthored]
    public StageEvent OnTouchStart { get; set; } = new();

    [NotAuthored]
    public StageEvent OnTouchUp { get; set; } = new();

    [NotAuthored]
    public TouchStick.MoveStartEvent OnMoveStart { get; set; } = new();

    /// <summary>Each frame between the start and the end of a move, with <see cref="Value"/>.</summary>
    [NotAuthored]
    public TouchStick.MoveEvent OnMove { get; set; } = new();

    [NotAuthored]
    public TouchStick.MoveEndEvent OnMoveEnd { get; set; } = new();

    /// <summary>The value has just passed <see cref="DirectionThreshold"/> in this direction.</summary>
    [NotAuthored]
    public StageEvent OnUp { get; set; } = new();

    [NotAuthored]
    public StageEvent OnDown { get; set; } = new();

    [NotAuthored]
    public StageEvent OnLeft { get; set; } = new();

    [NotAuthored]
    public StageEvent OnRight { get; set; } = new();

    /// <summary>The axis names under which <see cref="TouchHub"/> reports the x and y of the value.</summary>
    public string AxisX { get; set; } = "Horizontal";
    public string AxisY { get; set; } = "Vertical";
    public bool InvertX { get; set; }
    public bool InvertY { get; set; }

    /// <summary>An axis that is off always reads 0.</summary>
    public bool EnableX { get; set; } = true;
    public bool EnableY { get; set; } = true;
    public float DirectionThreshold { get; set; } = 0.5f;

    /// <summary>A finger that went down elsewhere takes the control by sliding onto it.</summary>
    public bool SwipeIn { get; set; }

    /// <summary>A finger keeps the control when it slides off.</summary>
    public bool SwipeOut { get; set; } = true;

    public TouchAnchor Anchor { get; set; }

    /// <summary>The offset from the anchor's edges, measured inwards.</summary>
    public Vector2 AnchorOffset { get; set; }

    /// <summary>
    /// Kept at <see cref="FollowOffset"/> from <see cref="FollowTarget"/>, looking at it, when both are set.
    /// </summary>
    public SceneNode? FollowCamera { get; set; }
    public SceneNode? FollowTarget { get; set; }
    public Vector3 FollowOffset { get; set; } = new(0f, 6f, -6f);

    /// <summary>The time constant of the camera's smoothing, in seconds. With 0 it follows without delay.</summary>
    public float FollowLag { get; set; }

    /// <summary>Keeps the following camera in front of the colliders on <see cref="WallLayers"/>.</summary>
    public bool DetectsWalls { get; set; }
    public int WallLayers { get; set; } = Physics.DefaultRaycastLayers;

    /// <summary>Whether the control accepts touches. Switching it off ends the current gesture.</summary>
    public bool Activated
    {
        get => activated;
        set
        {
            activated = value;
            if (!value)
                Release();
        }
    }

    /// <summary>A hidden control still accepts touches.</summary>
    public bool Visible
    {
        get => visible;
        set
        {
            if (visible == value)
                return;
            visible = value;
            if (IsActiveAndEnabled)
                ShowOrHide();
        }
    }

    /// <summary>Zero while nothing moves the control.</summary>
    public Vector2 Value { get; private set; }
    public bool IsTouched => finger is not null;
    public bool IsMoving { get; private set; }

    /// <summary>The value of the frame before.</summary>
    internal Vector2 Previous { get; private set; }
    private protected RectNode Rectangle => (RectNode)Node;

    /// <summary>Puts the rectangle where <see cref="Anchor"/> and <see cref="AnchorOffset"/> say.</summary>
    public void SetAnchorPosition()
    {
        if (Anchor == TouchAnchor.Free)
            return;
        (int row, int column) = Math.DivRem((int)Anchor - 1, 3);
        Vector2 size = Rectangle.Rect.Size;
        Rectangle.AnchorMin = Rectangle.AnchorMax = Rectangle.Pivot = new(column / 2f, row / 2f);
        Rectangle.SizeDelta = size;
        Rectangle.AnchoredPosition = AnchorOffset * new Vector2(column == 2 ? -1f : 1f, row == 2 ? -1f : 1f);
    }

    /// <summary>Releases the current finger and ends the current move, if any.</summary>
    public void Release()
    {
        bool wasTouched = IsTouched;
        finger = null;
        EndMove();
        if (wasTouched)
            OnTouchUp.Invoke();
    }

    public void OnPointerDown(PointerEventData eventData)
    {
        if (!activated || IsTouched)
            return;
        finger = eventData;
        momentum = Vector2.Zero;
        WhenTouched(PlaceOf(eventData));
        OnTouchStart.Invoke();
    }

    public void OnPointerUp(PointerEventData eventData)
    {
        if (finger?.PointerId == eventData.PointerId)
            Lift();
    }

    public void OnPointerEnter(PointerEventData eventData)
    {
        if (SwipeIn && eventData.IsPointerMoving() && !eventData.IsReleased)
            OnPointerDown(eventData);
    }

    public void OnPointerExit(PointerEventData eventData)
    {
        if (!SwipeOut)
            OnPointerUp(eventData);
    }

    public void OnInitializePotentialDrag(PointerEventData eventData) => eventData.UseDragThreshold = false;

    /// <summary>Taking the drag keeps a scroll view around the control from stealing the finger.</summary>
    public void OnDrag(PointerEventData eventData)
    {
        if (finger?.PointerId == eventData.PointerId)
            finger = eventData;
    }

    /// <summary>A finger landed at this place of the rectangle.</summary>
    private protected abstract void WhenTouched(Vector2 place);

    /// <summary>
    /// Returns this frame's value for the finger's position, which is null without a finger. Returns null while the
    /// control is not being moved.
    /// </summary>
    private protected abstract Vector2? Measure(Vector2? place);

    /// <summary>Whether the value is the finger's way in this frame. Otherwise it is like a speed.</summary>
    private protected abstract bool IsWay { get; }

    /// <summary>Whether the control keeps its value when the finger lifts.</summary>
    private protected virtual bool StaysPut => false;

    private protected virtual void WhenAtRest() { }

    /// <summary>The finger may do much of its moving, or all of it, in the frame in which it lifts.</summary>
    private void Lift()
    {
        if (finger is not null && Measure(PlaceOf(finger)) is { } last && IsWay && last != Vector2.Zero)
        {
            Take(last);
            Drive();
        }
        if (!IsMoving || !StaysPut && Inertia == Vector2.Zero)
        {
            Release();
            return;
        }
        finger = null;
        if (!StaysPut)
            WhenAtRest();
        OnTouchUp.Invoke();
    }

    protected override void WhenCreated() => TouchHub.Controls.Add(this);

    protected override void WhenEnabled() => ShowOrHide();

    protected internal override void WhenStarted() => SetAnchorPosition();

    protected override void WhenDisabled() => Release();

    protected override void WhenDestroyed() => TouchHub.Controls.Remove(this);

    protected internal override void EachFrame()
    {
        // A finger that slid in belongs to another object, and only that object receives its pointer-up event.
        if (finger is { IsReleased: true })
            Lift();
        Previous = Value;
        Vector2? measured = activated ? Measure(finger is null ? null : PlaceOf(finger)) : null;
        if (measured is { } value)
            Take(value);
        else if (IsMoving && LoseMomentum() is { } rest)
            Move(rest);
        else
            EndMove();
        Drive();
    }

    private void Take(Vector2 value)
    {
        value *= new Vector2(SignOf(EnableX, InvertX), SignOf(EnableY, InvertY));
        GainMomentum(value);
        Move(value);
    }

    private static float SignOf(bool isOn, bool isInverted) =>
        !isOn ? 0f
        : isInverted ? -1f
        : 1f;

    protected internal override void EachLateFrame()
    {
        if (FollowCamera == null || FollowTarget == null)
            return;
        float share = FollowLag > 0f ? 1f - MathF.Exp(-Time.Delta / FollowLag) : 1f;
        FollowCamera.Position = Vector3.Lerp(FollowCamera.Position, FollowTarget.Position + FollowOffset, share);
        if (DetectsWalls)
            FollowCamera.Position = BeforeWalls(FollowTarget.Position, FollowCamera.Position);
        FollowCamera.LookAt(FollowTarget);
    }

    private Vector3 BeforeWalls(Vector3 target, Vector3 camera)
    {
        // The clearance keeps the camera's near plane out of the wall.
        const float Clearance = 0.3f;
        return Physics.Linecast(target, camera, out RaycastHit wall, WallLayers, TriggerQuery.Ignore)
            ? Vector3.MoveTowards(wall.Point, target, MathF.Min(Clearance, wall.Distance * 0.5f))
            : camera;
    }

    /// <summary>
    /// Whether the value has passed the threshold in this frame; the direction is one of the four unit vectors.
    /// </summary>
    internal bool HasTurned(Vector2 direction) =>
        Points(direction) && Vector2.Dot(Previous, direction) < DirectionThreshold;

    internal bool Points(Vector2 direction) => Vector2.Dot(Value, direction) >= DirectionThreshold;

    private void Move(Vector2 value)
    {
        Value = value;
        if (!IsMoving)
        {
            IsMoving = true;
            OnMoveStart.Invoke();
        }
        // Any listener may have ended the gesture.
        if (IsMoving)
            OnMove.Invoke(value);
        if (HasTurned(Vector2.Up))
            OnUp.Invoke();
        if (HasTurned(-Vector2.Up))
            OnDown.Invoke();
        if (HasTurned(-Vector2.Right))
            OnLeft.Invoke();
        if (HasTurned(Vector2.Right))
            OnRight.Invoke();
    }

    private void EndMove()
    {
        Value = Vector2.Zero;
        if (!IsTouched)
            WhenAtRest();
        if (!IsMoving)
            return;
        IsMoving = false;
        OnMoveEnd.Invoke();
    }

    private Vector2 PlaceOf(PointerEventData pointer)
    {
        Canvas? canvas = Canvas.Above(Node);
        RectNodeUtility.ScreenPointToLocalPoint(
            Rectangle,
            pointer.Position,
            canvas == null ? null : canvas.EventCamera,
            out Vector2 place
        );
        return place;
    }

    private void ShowOrHide()
    {
        if (visible == (shownAlpha is null))
            return;
        CanvasGroup? group = GetComponent<CanvasGroup>();
        if (group == null)
            group = Owner.AddComponent<CanvasGroup>();
        if (shownAlpha is { } alpha)
            (group.Alpha, shownAlpha) = (alpha, null);
        else
            // The clone of a hidden control has an alpha of 0 already.
            (shownAlpha, group.Alpha) = (group.Alpha > 0f ? group.Alpha : 1f, 0f);
    }
}
