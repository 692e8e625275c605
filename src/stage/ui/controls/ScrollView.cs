using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>A viewport onto larger content, which is scrolled by dragging, by the mouse wheel or by code.</summary>
[Requires(typeof(RectNode))]
public class ScrollView
    : UIBehaviour,
        IInitializePotentialDragHandler,
        IBeginDragHandler,
        IDragHandler,
        IEndDragHandler,
        IScrollHandler
{
    public enum MovementType
    {
        Unrestricted,
        Elastic,
        Clamped,
    }

    public enum BarVisibility
    {
        Permanent,
        AutoHide,

        /// <summary>While the bar is hidden, the viewport has its room too.</summary>
        AutoHideAndExpand,
    }

    public class ScrollEvent : StageEvent<Vector2>;

    private Scrollbar? horizontalBar;
    private Scrollbar? verticalBar;
    private Vector2 velocity;
    private Vector2 pressedAt;
    private Vector2 startedAt;
    private Vector2 previous;
    private Rect previousContent;
    private Rect previousView;
    private bool dragging;
    private bool scrolled;
    private int finger;

    /// <summary>
    /// The normalized position that code set before the first layout, which changes the sizes it depends on. NaN if none.
    /// </summary>
    private Vector2 wanted = new(float.NaN, float.NaN);
    private Vector2 placedAt;
    private bool isLaidOut;

    public RectNode? Content { get; set; }

    /// <summary>The rectangle through which the content is seen. If null, this object's rectangle is used.</summary>
    public RectNode? Viewport { get; set; }
    public bool Horizontal { get; set; } = true;
    public bool Vertical { get; set; } = true;

    /// <summary>The behaviour at the ends of the content: no limit, spring back, or a hard stop.</summary>
    public MovementType Movement { get; set; } = MovementType.Elastic;

    /// <summary>The approximate time that springing back takes, in seconds.</summary>
    public float Elasticity { get; set; } = 0.1f;

    /// <summary>Whether the content keeps moving after a drag ends.</summary>
    public bool Inertia { get; set; } = true;

    /// <summary>The fraction of the velocity that remains after one second.</summary>
    public float DecelerationRate { get; set; } = 0.135f;

    /// <summary>Units for one notch of the wheel.</summary>
    public float ScrollSensitivity { get; set; } = 40f;
    public BarVisibility HorizontalScrollbarVisibility
    {
        get;
        set => SetVisibility(ref field, value, horizontalBar);
    }
    public BarVisibility VerticalScrollbarVisibility
    {
        get;
        set => SetVisibility(ref field, value, verticalBar);
    }

    /// <summary>The space between the viewport and the bar, for a viewport that expands when the bar hides.</summary>
    public float HorizontalScrollbarSpacing { get; set; }
    public float VerticalScrollbarSpacing { get; set; }

    public Scrollbar? HorizontalScrollbar
    {
        get => horizontalBar;
        set
        {
            Listen(horizontalBar, SetHorizontal, false);
            horizontalBar = value;
            Listen(value, SetHorizontal, IsActiveAndEnabled);
            ShowBars();
        }
    }

    public Scrollbar? VerticalScrollbar
    {
        get => verticalBar;
        set
        {
            Listen(verticalBar, SetVertical, false);
            verticalBar = value;
            Listen(value, SetVertical, IsActiveAndEnabled);
            ShowBars();
        }
    }

    /// <summary>Raised with the normalized position when it changes.</summary>
    public ScrollEvent OnValueChanged { get; set; } = new();

    /// <summary>The velocity in units per second.</summary>
    [NotAuthored]
    public Vector2 Velocity
    {
        get => velocity;
        set => velocity = value;
    }

    /// <summary>Left and bottom are 0, right and top 1.</summary>
    [NotAuthored]
    public Vector2 NormalizedPosition
    {
        get => new(HorizontalNormalizedPosition, VerticalNormalizedPosition);
        set
        {
            SetNormalized(0, value.X);
            SetNormalized(1, value.Y);
        }
    }

    [NotAuthored]
    public float HorizontalNormalizedPosition
    {
        get => GetNormalized(0);
        set => SetNormalized(0, value);
    }

    [NotAuthored]
    public float VerticalNormalizedPosition
    {
        get => GetNormalized(1);
        set => SetNormalized(1, value);
    }

    protected RectNode View => Viewport != null ? Viewport : RectNode!;
    public bool IsDragging => dragging;

    private void SetVisibility(ref BarVisibility visibility, BarVisibility value, Scrollbar? bar)
    {
        if (visibility == value)
            return;
        bool wasShared = visibility == BarVisibility.AutoHideAndExpand;
        visibility = value;
        if (bar != null && HasStarted)
        {
            bar.Owner.SetActive(true); // the old setting may have hidden it
            int axis = bar == verticalBar ? 0 : 1;
            if (wasShared && HasOwnViewport)
                Stretch(axis, RoomOf(bar, axis));
        }
        ShowBars();
    }

    private static void Listen(Scrollbar? bar, StageAction<float> listener, bool on)
    {
        if (bar == null)
            return;
        bar.OnValueChanged.RemoveListener(listener);
        if (on)
            bar.OnValueChanged.AddListener(listener);
    }

    private void SetHorizontal(float value) => SetNormalized(0, value);

    private void SetVertical(float value) => SetNormalized(1, value);

    protected override void WhenEnabled()
    {
        Listen(horizontalBar, SetHorizontal, true);
        Listen(verticalBar, SetVertical, true);
    }

    /// <summary>Lets already the first picture show only the bars that are needed.</summary>
    protected internal override void WhenStarted()
    {
        if (Content == null || horizontalBar == null && verticalBar == null)
            return;
        StageHost.Current.Ui.Layouts.Run();
        ExpandViewport(ContentRect().Size);
        ShowBars();
    }

    protected override void WhenDisabled()
    {
        Listen(horizontalBar, SetHorizontal, false);
        Listen(verticalBar, SetVertical, false);
        dragging = scrolled = isLaidOut = false;
        velocity = Vector2.Zero;
    }

    public virtual void StopMovement() => velocity = Vector2.Zero;

    /// <summary>
    /// Moves the content to compensate for inserted or removed items, without affecting the current drag or velocity.
    /// </summary>
    public void ShiftContent(Vector2 by)
    {
        if (Content == null)
            return;
        Content.AnchoredPosition += by;
        startedAt += by;
        previous += by;
    }

    /// <summary>Scrolls just so far that a part of the content can be seen, for players who use keys.</summary>
    internal void Reveal(RectNode? part)
    {
        if (Content == null || part == null || !part.IsChildOf(Content))
            return;
        Rect view = View.Rect;
        Rect shown = Rects.Around(part.Rect, RectNodeUtility.Between(part, View));
        Vector2 beyond = Vector2.Max(Vector2.Zero, shown.Max - view.Max);
        Vector2 before = Vector2.Max(Vector2.Zero, view.Min - shown.Min);
        velocity = Vector2.Zero;
        SetContentAnchoredPosition(Content.AnchoredPosition + before - beyond);
    }

    public virtual void OnInitializePotentialDrag(PointerEventData eventData)
    {
        if (eventData.Button == PointerEventData.InputButton.Left)
            velocity = Vector2.Zero;
    }

    public virtual void OnBeginDrag(PointerEventData eventData)
    {
        if (eventData.Button != PointerEventData.InputButton.Left || !IsActive() || Content == null)
            return;
        RectNodeUtility.ScreenPointToLocalPoint(View, eventData.Position, eventData.PressEventCamera, out pressedAt);
        startedAt = Content.AnchoredPosition;
        (dragging, finger) = (true, eventData.PointerId);
    }

    /// <summary>With several fingers down, only the one that began dragging last moves the content.</summary>
    private bool IsDragPointer(PointerEventData pointer) =>
        pointer.Button == PointerEventData.InputButton.Left
        && (pointer.PointerId == finger || pointer.PointerId < 0 || finger < 0);

    public virtual void OnDrag(PointerEventData eventData)
    {
        if (!dragging || !IsDragPointer(eventData) || !IsActive() || Content == null)
            return;
        if (
            !RectNodeUtility.ScreenPointToLocalPoint(
                View,
                eventData.Position,
                eventData.PressEventCamera,
                out Vector2 local
            )
        )
            return;
        Vector2 position = startedAt + local - pressedAt;
        Vector2 beyond = Beyond(position - Content.AnchoredPosition);
        position += beyond;
        if (Movement == MovementType.Elastic)
        {
            Vector2 view = View.Rect.Size;
            for (int axis = 0; axis < 2; axis++)
                if (beyond[axis] != 0f)
                    position[axis] -= Rubber(beyond[axis], view[axis]);
        }
        SetContentAnchoredPosition(position);
    }

    public virtual void OnEndDrag(PointerEventData eventData)
    {
        if (IsDragPointer(eventData))
            dragging = false;
    }

    public virtual void OnScroll(PointerEventData eventData)
    {
        if (!IsActive() || Content == null)
            return;
        Vector2 delta = -eventData.ScrollDelta;
        // In a horizontal view, scrolling the wheel down moves to the right.
        if (Horizontal && !Vertical)
            delta.X -= delta.Y;
        scrolled = delta.SqrLength > 0f;
        Vector2 position = Content.AnchoredPosition + delta * ScrollSensitivity;
        if (Movement == MovementType.Clamped)
            position += Beyond(position - Content.AnchoredPosition);
        SetContentAnchoredPosition(position);
    }

    /// <summary>Moves the content on the axes that may scroll.</summary>
    protected virtual void SetContentAnchoredPosition(Vector2 position)
    {
        if (!Horizontal)
            position.X = Content!.AnchoredPosition.X;
        if (!Vertical)
            position.Y = Content!.AnchoredPosition.Y;
        Content!.AnchoredPosition = position;
    }

    /// <summary>
    /// The rubber-band effect: resistance grows with the overscroll, which never exceeds the length of the view.
    /// </summary>
    private static float Rubber(float beyond, float view) =>
        (1f - 1f / (MathF.Abs(beyond) * 0.55f / view + 1f)) * view * MathF.Sign(beyond);

    protected internal override void EachLateFrame()
    {
        if (Content == null)
            return;
        if (!isLaidOut)
            GoWhereWanted();
        float delta = Time.UnscaledDelta;
        if (delta > 0f)
        {
            Vector2 beyond = Beyond(Vector2.Zero);
            if (!dragging && (beyond != Vector2.Zero || velocity != Vector2.Zero))
            {
                Vector2 position = Content.AnchoredPosition;
                for (int axis = 0; axis < 2; axis++)
                    position[axis] = Glide(position[axis], beyond[axis], axis, delta);
                if (Movement == MovementType.Clamped)
                    position += Beyond(position - Content.AnchoredPosition);
                SetContentAnchoredPosition(position);
            }
            if (dragging && Inertia)
            {
                Vector2 now = (Content.AnchoredPosition - previous) / delta;
                velocity += (now - velocity) * Maths.Clamp01(delta * 10f);
            }
        }
        scrolled = false;
        ExpandViewport(ContentRect().Size);
        Rect content = ContentRect();
        Rect view = View.Rect;
        if (content != previousContent || view != previousView || Content.AnchoredPosition != previous)
        {
            ShowBars();
            previousContent = content;
            previousView = view;
            previous = Content.AnchoredPosition;
            OnValueChanged.Invoke(NormalizedPosition);
        }
    }

    private float Glide(float position, float beyond, int axis, float delta)
    {
        if (Movement == MovementType.Elastic && beyond != 0f)
        {
            float speed = velocity[axis];
            position = SmoothDamp(
                position,
                position + beyond,
                ref speed,
                scrolled ? Elasticity * 3f : Elasticity,
                delta
            );
            velocity[axis] = MathF.Abs(speed) < 1f ? 0f : speed;
            return position;
        }
        if (!Inertia)
        {
            velocity[axis] = 0f;
            return position;
        }
        velocity[axis] *= MathF.Pow(DecelerationRate, delta);
        if (MathF.Abs(velocity[axis]) < 1f)
            velocity[axis] = 0f;
        return position + velocity[axis] * delta;
    }

    /// <summary>A critically damped spring that approximately reaches its target in the given time.</summary>
    private static float SmoothDamp(float from, float to, ref float speed, float time, float delta)
    {
        float omega = 2f / MathF.Max(0.0001f, time);
        float x = omega * delta;
        float decay = 1f / (1f + x + 0.48f * x * x + 0.235f * x * x * x);
        float change = from - to;
        float step = (speed + omega * change) * delta;
        speed = (speed - omega * step) * decay;
        float result = to + (change + step) * decay;
        if (to - from > 0f != result > to)
            return result;
        speed = 0f;
        return to;
    }

    /// <summary>The content's rectangle in the space of the view.</summary>
    private Rect ContentRect() =>
        Content == null ? default : Rects.Around(Content.Rect, RectNodeUtility.Between(Content, View));

    /// <summary>Returns the correction that keeps the content within its bounds after a move.</summary>
    private Vector2 Beyond(Vector2 move)
    {
        if (Movement == MovementType.Unrestricted || Content == null)
            return Vector2.Zero;
        Rect content = ContentRect();
        Rect view = View.Rect;
        Vector2 back = Vector2.Zero;
        Vector2 pivot = Content.Pivot;
        for (int axis = 0; axis < 2; axis++)
        {
            if (!(axis == 0 ? Horizontal : Vertical))
                continue;
            float length = content.Size[axis];
            float low = content.Min[axis] + move[axis];
            float high = low + length;
            // Content that is smaller than the view rests on the side of its pivot.
            if (length < view.Size[axis])
            {
                float spare = view.Size[axis] - length;
                low -= spare * pivot[axis];
                high += spare * (1f - pivot[axis]);
            }
            if (view.Max[axis] - high > 0.001f)
                back[axis] = view.Max[axis] - high;
            else if (view.Min[axis] - low < -0.001f)
                back[axis] = view.Min[axis] - low;
        }
        return back;
    }

    private float GetNormalized(int axis)
    {
        Rect content = ContentRect();
        Rect view = View.Rect;
        float hidden = content.Size[axis] - view.Size[axis];
        return hidden <= 0.001f
            ? view.Min[axis] > content.Min[axis]
                ? 1f
                : 0f
            : (view.Min[axis] - content.Min[axis]) / hidden;
    }

    private void GoWhereWanted()
    {
        isLaidOut = true;
        Vector2 place = wanted;
        wanted = new(float.NaN, float.NaN);
        // Code may have moved the content elsewhere since.
        if (float.IsNaN(place.X) && float.IsNaN(place.Y) || Content!.AnchoredPosition != placedAt)
            return;
        Canvas.ForceUpdateCanvases();
        for (int axis = 0; axis < 2; axis++)
            if (!float.IsNaN(place[axis]))
                SetNormalized(axis, place[axis]);
    }

    private void SetNormalized(int axis, float value)
    {
        if (Content == null)
            return;
        Place(axis, value);
        if (isLaidOut)
            return;
        wanted[axis] = value;
        placedAt = Content.AnchoredPosition;
    }

    private void Place(int axis, float value)
    {
        // Run pending layouts first, because the caller may just have filled the content.
        if (IsActive())
            StageHost.Current.Ui.Layouts.Run();
        Rect content = ContentRect();
        Rect view = View.Rect;
        float hidden = content.Size[axis] - view.Size[axis];
        // Content that is smaller than the view has only one valid position.
        if (hidden < 0f)
            value = Content!.Pivot[axis];
        float move = view.Min[axis] - value * hidden - content.Min[axis];
        if (MathF.Abs(move) < 0.001f)
            return;
        Vector2 position = Content!.AnchoredPosition;
        position[axis] += move;
        Content.AnchoredPosition = position;
        velocity[axis] = 0f;
    }

    private bool HasOwnViewport => Viewport != null && Viewport != RectNode;

    /// <summary>Leaves room for the bars that the content needs, if the viewport shares its room with them.</summary>
    private void ExpandViewport(Vector2 content)
    {
        bool sharesWidth = Shares(verticalBar, VerticalScrollbarVisibility);
        bool sharesHeight = Shares(horizontalBar, HorizontalScrollbarVisibility);
        if (!HasOwnViewport || !sharesWidth && !sharesHeight)
            return;
        // A bar that does not share its room leaves the viewport the size that it has on that axis.
        bool keepsWidth = verticalBar != null && !sharesWidth;
        bool keepsHeight = horizontalBar != null && !sharesHeight;
        Vector2 taken = new(sharesWidth ? RoomOf(verticalBar!, 0) : 0f, sharesHeight ? RoomOf(horizontalBar!, 1) : 0f);
        Vector2 whole = RectNode!.Rect.Size;
        Vector2 room = new(
            (keepsWidth ? Viewport!.Rect.Width : whole.X) + 0.01f,
            (keepsHeight ? Viewport!.Rect.Height : whole.Y) + 0.01f
        );
        bool isTall = content.Y > room.Y;
        bool isWide = content.X > room.X - (isTall ? taken.X : 0f);
        // The horizontal bar can take the room that would have sufficed without it.
        isTall |= isWide && content.Y > room.Y - taken.Y;
        if (!keepsWidth)
            Stretch(0, isTall ? taken.X : 0f);
        if (!keepsHeight)
            Stretch(1, isWide ? taken.Y : 0f);

        static bool Shares(Scrollbar? bar, BarVisibility visibility) =>
            bar != null && visibility == BarVisibility.AutoHideAndExpand;
    }

    private float RoomOf(Scrollbar bar, int axis) =>
        bar.RectNode!.Rect.Size[axis] + (axis == 0 ? VerticalScrollbarSpacing : HorizontalScrollbarSpacing);

    /// <summary>Lets the viewport fill an axis except for the room of a bar, which is on the right or at the bottom.</summary>
    private void Stretch(int axis, float taken)
    {
        Vector2 anchorMin = Viewport!.AnchorMin;
        Vector2 anchorMax = Viewport.AnchorMax;
        Vector2 offsetMin = Viewport.OffsetMin;
        Vector2 offsetMax = Viewport.OffsetMax;
        (anchorMin[axis], anchorMax[axis]) = (0f, 1f);
        (offsetMin[axis], offsetMax[axis]) = axis == 0 ? (0f, -taken) : (taken, 0f);
        (Viewport.AnchorMin, Viewport.AnchorMax) = (anchorMin, anchorMax);
        (Viewport.OffsetMin, Viewport.OffsetMax) = (offsetMin, offsetMax);
    }

    private void ShowBars()
    {
        if (!HasStarted || Content == null)
            return;
        Vector2 lengths = ContentRect().Size;
        Vector2 view = View.Rect.Size;
        Show(horizontalBar, HorizontalScrollbarVisibility, 0);
        Show(verticalBar, VerticalScrollbarVisibility, 1);

        void Show(Scrollbar? bar, BarVisibility visibility, int axis)
        {
            if (bar == null)
                return;
            float length = lengths[axis];
            bar.Size = length > 0f ? view[axis] / length : 1f;
            bar.SetValueWithoutNotify(GetNormalized(axis));
            if (visibility != BarVisibility.Permanent)
                bar.Owner.SetActive(length > view[axis] + 0.01f);
        }
    }
}
