/*
 * Keeps a number between two limits and shows it as a fraction of the range, through the fill bar
 * and the handle. A press or drag goes to MoveTo, which sets NormalizedValue; that maps the
 * fraction to the range and passes through Value to Set. Set rounds and clamps, then on a change
 * stores, redraws and raises the event. Clamping and drawing need the control to be in the scene,
 * so WhenEnabled runs both to catch up on earlier assignments.
 */
using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Holds a value within a range, shown by a fill bar and a draggable handle.</summary>
[Requires(typeof(RectNode))]
public class Slider : Selectable, IDragHandler, IInitializePotentialDragHandler
{
    public enum SlideDirection
    {
        LeftToRight,
        RightToLeft,
        BottomToTop,
        TopToBottom,
    }

    public class ValueEvent : StageEvent<float>;

    private RectNode? fillRect;
    private RectNode? handleRect;
    private SlideDirection direction;
    private float minValue;
    private float maxValue = 1f;
    private float value;
    private bool wholeNumbers;
    private Vector2 grip;

    /// <summary>
    /// Its anchors follow the value, or its image's fill amount when that image is of the filled kind.
    /// </summary>
    public RectNode? FillRect
    {
        get => fillRect;
        set
        {
            fillRect = value;
            Show();
        }
    }
    public RectNode? HandleRect
    {
        get => handleRect;
        set
        {
            handleRect = value;
            Show();
        }
    }
    public SlideDirection Direction
    {
        get => direction;
        set
        {
            direction = value;
            Show();
        }
    }

    public float MinValue
    {
        get => minValue;
        set
        {
            minValue = value;
            // Pushes the stored number through Set again so that it obeys the new limit, which can
            // raise the event.
            Set(this.value);
            Show();
        }
    }

    public float MaxValue
    {
        get => maxValue;
        set
        {
            maxValue = value;
            Set(this.value);
            // Set does not redraw an unchanged number, yet its fraction can differ: 2 is half of 0
            // to 4 but a quarter of 0 to 8.
            Show();
        }
    }

    public bool WholeNumbers
    {
        get => wholeNumbers;
        set
        {
            wholeNumbers = value;
            Set(this.value);
            Show();
        }
    }

    /// <summary>The value, clamped to the range. The event is raised only if it changes.</summary>
    public virtual float Value
    {
        // Rounds on reading as well, because a number set outside the scene is stored unrounded.
        get => wholeNumbers ? MathF.Round(value) : value;
        set => Set(value);
    }

    [NotAuthored]
    public float NormalizedValue
    {
        // An empty range has no meaningful fraction, so it reads as 0 and skips the interpolation.
        get => minValue == maxValue ? 0f : Maths.InverseLerp(minValue, maxValue, Value);
        set => Value = Maths.Lerp(minValue, maxValue, value);
    }

    public ValueEvent OnValueChanged { get; set; } = new();

    public virtual void SetValueWithoutNotify(float next) => Set(next, false);

    /// <summary>Changes the direction, and optionally flips the layout of the child rectangles to match.</summary>
    public void SetDirection(SlideDirection next, bool turnRectangles)
    {
        (int axis, bool wasReversed) = (Axis, IsReversed);
        // Axis and IsReversed are computed from direction, so the old pair has to be read before
        // this assignment.
        direction = next;
        // The two flips are independent: going from LeftToRight to TopToBottom changes both axis
        // and reversal, so both run.
        if (turnRectangles && Axis != axis)
            RectNodeUtility.FlipLayoutAxes(RectNode!, true, true);
        if (turnRectangles && IsReversed != wasReversed)
            RectNodeUtility.FlipLayoutOnAxis(RectNode!, Axis, true, true);
        Show();
    }

    private int Axis => direction is SlideDirection.LeftToRight or SlideDirection.RightToLeft ? 0 : 1;
    private bool IsReversed => direction is SlideDirection.RightToLeft or SlideDirection.TopToBottom;

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        // Brings a number stored outside the scene into range without raising the event. Show
        // follows because Set returns early when nothing changes.
        Set(value, false);
        Show();
    }

    protected virtual void Set(float next, bool sendCallback = true)
    {
        // NaN equals nothing, itself included, so once stored it would make each later comparison
        // report a change.
        if (float.IsNaN(next))
            return;
        // Outside the scene the number is kept as given, so Value can be set to 50 before MaxValue
        // is raised to 100 without being cut to the old limit.
        if (IsInScene)
            next = Maths.Clamp(wholeNumbers ? MathF.Round(next) : next, minValue, maxValue);
        if (value == next)
            return;
        // Stored and drawn before the event, so listeners that read Value get the new number.
        value = next;
        Show();
        if (sendCallback)
            OnValueChanged.Invoke(next);
    }

    private void Show()
    {
        if (!IsInScene)
            return;
        float at = NormalizedValue;
        if (fillRect != null)
        {
            if (
                fillRect.Owner.GetComponent<Image>() is var image
                && image != null
                && image.Type == Image.ImageType.Filled
            )
                image.FillAmount = at;
            else
            {
                Vector2 min = Vector2.Zero;
                Vector2 max = Vector2.One;
                // The bar grows from the end where the range starts: at 0.3 it spans 0 to 0.3, or
                // 0.7 to 1 when reversed.
                if (IsReversed)
                    min[Axis] = 1f - at;
                else
                    max[Axis] = at;
                (fillRect.AnchorMin, fillRect.AnchorMax) = (min, max);
            }
        }
        if (handleRect == null)
            return;
        Vector2 low = Vector2.Zero;
        Vector2 high = Vector2.One;
        // Equal anchors pin the handle to one point along the axis, so its length there does not
        // depend on the track; across the axis it is anchored to both edges.
        low[Axis] = high[Axis] = IsReversed ? 1f - at : at;
        (handleRect.AnchorMin, handleRect.AnchorMax) = (low, high);
    }

    private bool MayDrag(PointerEventData eventData) =>
        IsActive() && IsInteractable() && eventData.Button == PointerEventData.InputButton.Left;

    public override void OnPointerDown(PointerEventData eventData)
    {
        if (!MayDrag(eventData))
            return;
        base.OnPointerDown(eventData);
        grip = Vector2.Zero;
        Camera? camera = eventData.PressEventCamera;
        // Catching the handle only records the offset from its centre and leaves the value alone
        // until a drag; a press elsewhere moves the value at once.
        if (handleRect != null && RectNodeUtility.RectangleContainsScreenPoint(handleRect, eventData.Position, camera))
        {
            if (RectNodeUtility.ScreenPointToLocalPoint(handleRect, eventData.Position, camera, out Vector2 local))
                grip = local - handleRect.Rect.Center;
        }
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
        // The handle's parent serves as the track, and the fill's parent is used only when there
        // is no handle.
        RectNode? track =
            (
                handleRect != null ? handleRect.Parent
                : fillRect != null ? fillRect.Parent
                : null
            ) as RectNode;
        if (track == null || track.Rect.Size[Axis] <= 0f)
            return;
        if (
            !RectNodeUtility.ScreenPointToLocalPoint(
                track,
                eventData.Position,
                eventData.PressEventCamera,
                out Vector2 local
            )
        )
            return;
        // On a track 200 long with no grip, a pointer 50 from the lower edge gives 0.25. Over a
        // range of 0 to 10 that is 2.5, which WholeNumbers rounds to 2, since MathF.Round takes
        // halves to the even number.
        float at = Maths.Clamp01((local - track.Rect.Min - grip)[Axis] / track.Rect.Size[Axis]);
        NormalizedValue = IsReversed ? 1f - at : at;
    }
}
