/*
 * Turns the pointer's position along a track into a number from 0 to 1 and shows that number by
 * moving the handle's anchors. A press or drag reaches MoveTo, which converts the screen point and
 * passes the result to Set; Set stores it and, when the reading changes, redraws through Show and
 * raises OnValueChanged. The press also records in grip where the handle was caught, and later
 * drags rely on it.
 */
using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Shows the visible part of scrollable content as a handle on a track, and lets the user drag it.</summary>
[Requires(typeof(RectNode))]
public class Scrollbar : Selectable, IDragHandler, IInitializePotentialDragHandler
{
    public enum ScrollDirection
    {
        LeftToRight,
        RightToLeft,
        BottomToTop,
        TopToBottom,
    }

    public class ScrollEvent : StageEvent<float>;

    private RectNode? handleRect;
    private ScrollDirection direction;
    /// <summary>
    /// Kept between 0 and 1 but not snapped; Value rounds on reading. With 5 steps, 0.3 reads as
    /// Round(1.2) / 4 = 0.25.
    /// </summary>
    private float value;
    private float size = 0.2f;
    private int steps;
    private Vector2 grip;

    public RectNode? HandleRect
    {
        get => handleRect;
        set
        {
            handleRect = value;
            Show();
        }
    }
    public ScrollDirection Direction
    {
        get => direction;
        set
        {
            direction = value;
            Show();
        }
    }

    /// <summary>From 0 to 1.</summary>
    public float Value
    {
        get => steps > 1 ? MathF.Round(value * (steps - 1)) / (steps - 1) : value;
        set => Set(value);
    }

    /// <summary>The length of the handle as a fraction of the track.</summary>
    public float Size
    {
        get => size;
        set
        {
            // Here value is the incoming size and hides the field of that name.
            value = Maths.Clamp01(value);
            if (size == value)
                return;
            size = value;
            Show();
        }
    }

    /// <summary>If greater than 1, the value snaps to this many evenly spaced steps.</summary>
    public int NumberOfSteps
    {
        get => steps;
        set
        {
            steps = value;
            Set(this.value);
            Show();
        }
    }

    public ScrollEvent OnValueChanged { get; set; } = new();

    public void SetValueWithoutNotify(float next) => Set(next, false);

    private int Axis => direction is ScrollDirection.LeftToRight or ScrollDirection.RightToLeft ? 0 : 1;
    private bool IsReversed => direction is ScrollDirection.RightToLeft or ScrollDirection.TopToBottom;

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        Show();
    }

    private void Set(float next, bool notify = true)
    {
        // The comparison uses the snapped reading, so moving from 0.26 to 0.3 with 5 steps stores
        // the number but neither redraws nor raises the event.
        float before = Value;
        value = Maths.Clamp01(next);
        if (before == Value)
            return;
        Show();
        if (notify)
            OnValueChanged.Invoke(Value);
    }

    private void Show()
    {
        if (handleRect == null)
            return;
        // The handle travels only over what its size leaves free. Value 0.25 with size 0.2 gives
        // 0.2, so the anchors are 0.2 to 0.4, or 0.6 to 0.8 when reversed.
        float at = Value * (1f - size);
        Vector2 min = Vector2.Zero;
        Vector2 max = Vector2.One;
        min[Axis] = IsReversed ? 1f - at - size : at;
        max[Axis] = min[Axis] + size;
        (handleRect.AnchorMin, handleRect.AnchorMax) = (min, max);
    }

    private bool MayDrag(PointerEventData eventData) =>
        IsActive() && IsInteractable() && eventData.Button == PointerEventData.InputButton.Left;

    public override void OnPointerDown(PointerEventData eventData)
    {
        if (!MayDrag(eventData))
            return;
        base.OnPointerDown(eventData);
        grip = Vector2.Zero;
        // A press on the handle keeps its offset from the handle's centre, so the handle does not
        // jump; a press elsewhere centres it on the pointer.
        if (
            handleRect != null
            && RectNodeUtility.RectangleContainsScreenPoint(handleRect, eventData.Position, eventData.PressEventCamera)
            && RectNodeUtility.ScreenPointToLocalPoint(
                handleRect,
                eventData.Position,
                eventData.PressEventCamera,
                out Vector2 local
            )
        )
            grip = local - handleRect.Rect.Center;
        else
            MoveTo(eventData);
    }

    public virtual void OnDrag(PointerEventData eventData)
    {
        if (MayDrag(eventData))
            MoveTo(eventData);
    }

    public virtual void OnInitializePotentialDrag(PointerEventData eventData) => eventData.UseDragThreshold = false;

    private void MoveTo(PointerEventData eventData)
    {
        if (handleRect == null || handleRect.Parent is not RectNode track)
            return;
        float length = track.Rect.Size[Axis];
        // A handle as long as the track leaves no room, and the check below then avoids dividing
        // by zero.
        float room = length * (1f - size);
        if (
            room <= 0f
            || !RectNodeUtility.ScreenPointToLocalPoint(
                track,
                eventData.Position,
                eventData.PressEventCamera,
                out Vector2 local
            )
        )
            return;
        // With a track 200 long, size 0.2 and no grip, a pointer 100 from the lower edge gives
        // (100 - 20) / 160 = 0.5. Half the handle is taken off because the pointer marks its
        // centre.
        float at = Maths.Clamp01(((local - track.Rect.Min - grip)[Axis] - length * size * 0.5f) / room);
        Set(IsReversed ? 1f - at : at);
    }
}
