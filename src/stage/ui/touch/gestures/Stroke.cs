using Stage;
using static Touching.Gestures.TouchManager;

namespace Touching.Gestures;

/// <summary>When and where the last simple tap ended, so that the next one can be a double tap.</summary>
internal readonly record struct Tap(float Time, Vector2 Position, int TouchCount);

/// <summary>
/// Follows one finger, or the midpoint of two, from touching to lifting, and raises its taps, drags and swipes.
/// </summary>
internal sealed class Stroke
{
    private enum Phase
    {
        /// <summary>It has not moved yet and may become a tap.</summary>
        Resting,
        LongTap,
        Drag,
        Swipe,

        /// <summary>A pinch or twist has taken the fingers over.</summary>
        Claimed,
    }

    /// <summary>The second tap of a double tap may land this many stationary tolerances from the first.</summary>
    private const float DoubleTapReach = 3f;

    private readonly TouchManager manager;
    private Phase phase;

    public Stroke(TouchManager manager, int fingerIndex, int touchCount, Vector2 position, SceneObject? uiElement)
    {
        this.manager = manager;
        var (picked, camera) = manager.AutoPick ? manager.Pick(position) : default;
        State = new()
        {
            FingerIndex = fingerIndex,
            TouchCount = touchCount,
            StartPosition = position,
            Position = position,
            PickedObject = picked,
            PickedCamera = camera,
            PickedUIElement = uiElement,
        };
    }

    public Gesture State { get; }
    private bool IsMoving => phase is Phase.Drag or Phase.Swipe;

    public void Begin() => Raise(TouchEvent.TouchStart);

    /// <summary>Takes this frame's position without raising anything.</summary>
    public void MoveTo(Vector2 position)
    {
        State.DeltaPosition = position - State.Position;
        State.Position = position;
        State.DeltaTime = Time.UnscaledDelta;
        State.ActionTime += State.DeltaTime;
    }

    /// <summary>Raises the events of a frame in which the touch is still down.</summary>
    public void Hold()
    {
        Raise(TouchEvent.TouchDown);
        if (BeginMoving())
            return;
        State.SwipeVector = State.DeltaPosition;
        if (IsMoving)
            RaiseMove(TouchEvent.Drag, TouchEvent.Swipe);
        else if (phase == Phase.LongTap)
            Raise(TouchEvent.LongTap);
        else if (phase == Phase.Resting && State.ActionTime >= manager.LongTapTime)
        {
            phase = Phase.LongTap;
            Raise(TouchEvent.LongTapStart);
        }
    }

    /// <summary>Ends a long tap, drag or swipe, and lets the stroke become no other.</summary>
    public void Claim()
    {
        if (phase == Phase.LongTap)
            Raise(TouchEvent.LongTapEnd);
        if (IsMoving)
        {
            State.SwipeVector = State.Position - State.StartPosition;
            RaiseMove(TouchEvent.DragEnd, TouchEvent.SwipeEnd);
        }
        phase = Phase.Claimed;
    }

    public void Lift(ref Tap? lastTap)
    {
        // A flick may do all of its moving in the frame in which it lifts.
        BeginMoving();
        if (phase == Phase.Resting)
        {
            bool isDouble =
                lastTap is { } last
                && last.TouchCount == State.TouchCount
                && Time.Unscaled - State.ActionTime - last.Time <= manager.DoubleTapTime
                && Vector2.Distance(last.Position, State.Position) <= manager.StationaryTolerance * DoubleTapReach;
            lastTap = isDouble ? null : new Tap(Time.Unscaled, State.Position, State.TouchCount);
            Raise(isDouble ? TouchEvent.DoubleTap : TouchEvent.SimpleTap);
        }
        Claim();
        Raise(TouchEvent.TouchUp);
    }

    public void Cancel()
    {
        Claim();
        Raise(TouchEvent.TouchCancel);
    }

    private bool BeginMoving()
    {
        Vector2 way = State.Position - State.StartPosition;
        bool mayMove = phase == Phase.Resting || phase == Phase.LongTap && !manager.LongTapFirst;
        if (!mayMove || way.Length <= manager.StationaryTolerance)
            return false;
        Claim();
        phase = State.PickedObject != null ? Phase.Drag : Phase.Swipe;
        State.SwipeVector = way;
        RaiseMove(TouchEvent.DragStart, TouchEvent.SwipeStart);
        return true;
    }

    private void RaiseMove(TouchEvent drag, TouchEvent swipe)
    {
        if (phase == Phase.Drag)
            Raise(drag);
        if (phase == Phase.Swipe || manager.AlwaysSendSwipe)
            Raise(swipe);
    }

    private void Raise(TouchEvent oneFinger) =>
        manager.Raise(
            State.TouchCount == 1 ? oneFinger : oneFinger + (TouchEvent.TwoFingerCancel - TouchEvent.TouchCancel),
            State
        );
}
