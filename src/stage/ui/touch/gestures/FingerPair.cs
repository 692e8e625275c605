/*
 * Turns two touches into one set of gestures: a Stroke follows their midpoint, while the vector
 * between them is measured for pinch and twist. GestureWorld calls Begin once, then Hold in later
 * frames, and finally either Lift or Cancel. Both kinds of event share the Stroke's Gesture, so
 * MoveTo refreshes it before pinch and twist are raised.
 */
using Stage;
using static Touching.Gestures.TouchManager;

namespace Touching.Gestures;

/// <summary>
/// Two fingers that act together: their midpoint taps and swipes, and the line between them pinches and twists.
/// </summary>
internal sealed class FingerPair
{
    private readonly TouchManager manager;
    private readonly Stroke middle;
    /// <summary>
    /// The thresholds compare against this span rather than the last frame's, so a slow pinch or
    /// twist adds up until it counts.
    /// </summary>
    private readonly Vector2 firstSpan;
    private Vector2 span;
    /// <summary>
    /// Once its threshold is passed, a flag stays set for the pair's life; both may be set
    /// together.
    /// </summary>
    private bool isPinching;
    private bool isTwisting;

    public FingerPair(TouchManager manager, Touch first, Touch second)
    {
        this.manager = manager;
        First = first.FingerId;
        Second = second.FingerId;
        firstSpan = span = second.Position - first.Position;
        middle = new(manager, -1, 2, (first.Position + second.Position) / 2, null);
        middle.State.TwoFingerDistance = span.Length;
        if (!manager.AutoPick || !manager.PickUnderBothFingers)
            return;
        // The Stroke has already picked at the midpoint; an object under both fingers replaces
        // that pick, or null does.
        var (picked, camera) = manager.Pick(first.Position);
        bool isShared = picked != null && picked == manager.Pick(second.Position).Object;
        (middle.State.PickedObject, middle.State.PickedCamera) = isShared ? (picked, camera) : default;
    }

    public int First { get; }
    public int Second { get; }

    public void Begin() => middle.Begin();

    public void Hold(Vector2 first, Vector2 second)
    {
        MoveTo(first, second);
        middle.Hold();
        RaisePinchAndTwist();
    }

    /// <summary>The fingers may do all of their moving in the frame in which they lift.</summary>
    public void Lift(Vector2 first, Vector2 second, ref Tap? lastTap)
    {
        MoveTo(first, second);
        RaisePinchAndTwist();
        // The end events go out before the Stroke's TwoFingerTouchUp.
        EndPinchAndTwist();
        middle.Lift(ref lastTap);
    }

    public void Cancel()
    {
        EndPinchAndTwist();
        middle.Cancel();
    }

    private void MoveTo(Vector2 first, Vector2 second)
    {
        Gesture state = middle.State;
        Vector2 before = span;
        span = second - first;
        middle.MoveTo((first + second) / 2);
        state.TwoFingerDistance = span.Length;
        state.DeltaPinch = span.Length - before.Length;
        state.TwistAngle = Angle(before, span);
        isPinching |= manager.EnablePinch && MathF.Abs(span.Length - firstSpan.Length) > manager.MinPinchLength;
        isTwisting |= manager.EnableTwist && MathF.Abs(Angle(firstSpan, span)) > manager.MinTwistAngle;
        // Repeating the claim in later frames raises nothing, because a claimed stroke is neither
        // a long tap nor moving.
        if (isPinching || isTwisting)
            middle.Claim();
    }

    private void RaisePinchAndTwist()
    {
        Gesture state = middle.State;
        if (isPinching && state.DeltaPinch != 0)
        {
            manager.Raise(TouchEvent.Pinch, state);
            manager.Raise(state.DeltaPinch < 0 ? TouchEvent.PinchIn : TouchEvent.PinchOut, state);
        }
        if (isTwisting && state.TwistAngle != 0)
            manager.Raise(TouchEvent.Twist, state);
    }

    private void EndPinchAndTwist()
    {
        middle.State.DeltaPinch = 0;
        middle.State.TwistAngle = 0;
        if (isPinching)
            manager.Raise(TouchEvent.PinchEnd, middle.State);
        if (isTwisting)
            manager.Raise(TouchEvent.TwistEnd, middle.State);
    }

    /// <summary>
    /// Signed degrees, from the cross and dot products: (1, 0) to (0, 1) gives Atan2(1, 0), which
    /// is 90, counterclockwise.
    /// </summary>
    private static float Angle(Vector2 from, Vector2 to) =>
        float.RadiansToDegrees(MathF.Atan2(from.X * to.Y - from.Y * to.X, Vector2.Dot(from, to)));
}
