/*
 * Names the kinds of gesture event and pairs them with static events, so listeners can subscribe
 * without holding a manager. Stroke, FingerPair and GestureWorld pass a kind and a Gesture to the
 * manager's Raise, and ListenersOf finds the subscribers that belong to a kind. A new kind
 * therefore needs an enum member, a delegate type, an event and an arm in ListenersOf. The place
 * of a member in the enum matters too, since Stroke does arithmetic on it.
 */
using Stage;

namespace Touching.Gestures;

// Each gesture has a delegate type of its own, because scripts make their callbacks by the type's name.
public sealed partial class TouchManager
{
    /// <summary>The two-finger gestures repeat the one-finger gestures in the same order.</summary>
    public enum TouchEvent
    {
        None,
        /// <summary>
        /// Stroke turns a one-finger kind into its two-finger twin by adding TwoFingerCancel -
        /// TouchCancel, which is 16 - 1 = 15: Drag is 11, and 11 + 15 = 26 is TwoFingerDrag. A
        /// member inserted or moved in one block alone would make two-finger strokes raise the
        /// wrong events.
        /// </summary>
        TouchCancel,
        TouchStart,
        TouchDown,
        TouchUp,
        SimpleTap,
        DoubleTap,
        LongTapStart,
        LongTap,
        LongTapEnd,
        DragStart,
        Drag,
        DragEnd,
        SwipeStart,
        Swipe,
        SwipeEnd,
        TwoFingerCancel,
        TwoFingerTouchStart,
        TwoFingerTouchDown,
        TwoFingerTouchUp,
        TwoFingerSimpleTap,
        TwoFingerDoubleTap,
        TwoFingerLongTapStart,
        TwoFingerLongTap,
        TwoFingerLongTapEnd,
        TwoFingerDragStart,
        TwoFingerDrag,
        TwoFingerDragEnd,
        TwoFingerSwipeStart,
        TwoFingerSwipe,
        TwoFingerSwipeEnd,
        /// <summary>
        /// From here on the kinds have no one-finger twin and are raised directly, without the
        /// offset.
        /// </summary>
        Twist,
        TwistEnd,
        Pinch,
        PinchIn,
        PinchOut,
        PinchEnd,
        OverUIElement,
        UIElementTouchUp,
        Ready,
    }

    /// <summary>
    /// The signatures match but the types do not convert to one another; a single method can still
    /// be subscribed to several of these events.
    /// </summary>
    public delegate void TouchCancelHandler(Gesture gesture);
    public delegate void TouchStartHandler(Gesture gesture);
    public delegate void TouchDownHandler(Gesture gesture);
    public delegate void TouchUpHandler(Gesture gesture);
    public delegate void SimpleTapHandler(Gesture gesture);
    public delegate void DoubleTapHandler(Gesture gesture);
    public delegate void LongTapStartHandler(Gesture gesture);
    public delegate void LongTapHandler(Gesture gesture);
    public delegate void LongTapEndHandler(Gesture gesture);
    public delegate void DragStartHandler(Gesture gesture);
    public delegate void DragHandler(Gesture gesture);
    public delegate void DragEndHandler(Gesture gesture);
    public delegate void SwipeStartHandler(Gesture gesture);
    public delegate void SwipeHandler(Gesture gesture);
    public delegate void SwipeEndHandler(Gesture gesture);
    public delegate void TwoFingerCancelHandler(Gesture gesture);
    public delegate void TwoFingerTouchStartHandler(Gesture gesture);
    public delegate void TwoFingerTouchDownHandler(Gesture gesture);
    public delegate void TwoFingerTouchUpHandler(Gesture gesture);
    public delegate void TwoFingerSimpleTapHandler(Gesture gesture);
    public delegate void TwoFingerDoubleTapHandler(Gesture gesture);
    public delegate void TwoFingerLongTapStartHandler(Gesture gesture);
    public delegate void TwoFingerLongTapHandler(Gesture gesture);
    public delegate void TwoFingerLongTapEndHandler(Gesture gesture);
    public delegate void TwoFingerDragStartHandler(Gesture gesture);
    public delegate void TwoFingerDragHandler(Gesture gesture);
    public delegate void TwoFingerDragEndHandler(Gesture gesture);
    public delegate void TwoFingerSwipeStartHandler(Gesture gesture);
    public delegate void TwoFingerSwipeHandler(Gesture gesture);
    public delegate void TwoFingerSwipeEndHandler(Gesture gesture);
    public delegate void TwistHandler(Gesture gesture);
    public delegate void TwistEndHandler(Gesture gesture);
    public delegate void PinchHandler(Gesture gesture);
    public delegate void PinchInHandler(Gesture gesture);
    public delegate void PinchOutHandler(Gesture gesture);
    public delegate void PinchEndHandler(Gesture gesture);
    public delegate void OverUIElementHandler(Gesture gesture);
    public delegate void UIElementTouchUpHandler(Gesture gesture);
    /// <summary>
    /// The only handler without a Gesture, so code that invokes listeners by kind must treat it
    /// apart.
    /// </summary>
    public delegate void ReadyHandler();

    /// <summary>
    /// Follows the end event of any long tap, drag or swipe under way, and takes the place of
    /// OnTouchUp. A second finger that forms a pair also causes it for the first.
    /// </summary>
    [PerHost]
    public static event TouchCancelHandler? OnTouchCancel;

    [PerHost]
    public static event TouchStartHandler? OnTouchStart;

    /// <summary>
    /// Raised in each frame that the finger stays down, even when still, but not in the frame in
    /// which it lands or lifts.
    /// </summary>
    [PerHost]
    public static event TouchDownHandler? OnTouchDown;

    [PerHost]
    public static event TouchUpHandler? OnTouchUp;

    /// <summary>
    /// Needs a lift before the long tap time and within the stationary tolerance. It does not wait
    /// to see whether a second tap follows.
    /// </summary>
    [PerHost]
    public static event SimpleTapHandler? OnSimpleTap;

    /// <summary>
    /// Replaces the simple tap of the second touch. The remembered tap is then cleared, so a quick
    /// third tap is simple again.
    /// </summary>
    [PerHost]
    public static event DoubleTapHandler? OnDoubleTap;

    [PerHost]
    public static event LongTapStartHandler? OnLongTapStart;

    /// <summary>
    /// Repeats in the frames after OnLongTapStart while the finger rests.
    /// </summary>
    [PerHost]
    public static event LongTapHandler? OnLongTap;

    /// <summary>
    /// Comes on lifting or cancelling, and also when the finger moves off, unless LongTapFirst
    /// keeps the long tap going.
    /// </summary>
    [PerHost]
    public static event LongTapEndHandler? OnLongTapEnd;

    /// <summary>
    /// Needs a picked object; without one the same movement starts a swipe. SwipeVector holds the
    /// whole way since the touch began, and OnDrag waits for the next frame.
    /// </summary>
    [PerHost]
    public static event DragStartHandler? OnDragStart;

    [PerHost]
    public static event DragHandler? OnDrag;

    [PerHost]
    public static event DragEndHandler? OnDragEnd;

    [PerHost]
    public static event SwipeStartHandler? OnSwipeStart;

    /// <summary>
    /// Raised for drags as well when AlwaysSendSwipe is set. It repeats while the finger is down,
    /// so SwipeVector may be zero.
    /// </summary>
    [PerHost]
    public static event SwipeHandler? OnSwipe;

    [PerHost]
    public static event SwipeEndHandler? OnSwipeEnd;

    [PerHost]
    public static event TwoFingerCancelHandler? OnTwoFingerCancel;

    [PerHost]
    public static event TwoFingerTouchStartHandler? OnTwoFingerTouchStart;

    [PerHost]
    public static event TwoFingerTouchDownHandler? OnTwoFingerTouchDown;

    /// <summary>
    /// Raised as soon as either finger lifts, since that ends the pair.
    /// </summary>
    [PerHost]
    public static event TwoFingerTouchUpHandler? OnTwoFingerTouchUp;

    [PerHost]
    public static event TwoFingerSimpleTapHandler? OnTwoFingerSimpleTap;

    /// <summary>
    /// Both taps must be made with two fingers: the touch counts are compared, so a one-finger tap
    /// before does not count.
    /// </summary>
    [PerHost]
    public static event TwoFingerDoubleTapHandler? OnTwoFingerDoubleTap;

    [PerHost]
    public static event TwoFingerLongTapStartHandler? OnTwoFingerLongTapStart;

    [PerHost]
    public static event TwoFingerLongTapHandler? OnTwoFingerLongTap;

    [PerHost]
    public static event TwoFingerLongTapEndHandler? OnTwoFingerLongTapEnd;

    [PerHost]
    public static event TwoFingerDragStartHandler? OnTwoFingerDragStart;

    [PerHost]
    public static event TwoFingerDragHandler? OnTwoFingerDrag;

    [PerHost]
    public static event TwoFingerDragEndHandler? OnTwoFingerDragEnd;

    [PerHost]
    public static event TwoFingerSwipeStartHandler? OnTwoFingerSwipeStart;

    [PerHost]
    public static event TwoFingerSwipeHandler? OnTwoFingerSwipe;

    [PerHost]
    public static event TwoFingerSwipeEndHandler? OnTwoFingerSwipeEnd;

    /// <summary>
    /// TwistAngle covers this frame alone, so the turn made before the threshold was passed is not
    /// included.
    /// </summary>
    [PerHost]
    public static event TwistHandler? OnTwist;

    [PerHost]
    public static event TwistEndHandler? OnTwistEnd;

    [PerHost]
    public static event PinchHandler? OnPinch;

    /// <summary>
    /// Follows OnPinch in the same frame when DeltaPinch is negative; OnPinchOut does so when it is
    /// positive.
    /// </summary>
    [PerHost]
    public static event PinchInHandler? OnPinchIn;

    [PerHost]
    public static event PinchOutHandler? OnPinchOut;

    [PerHost]
    public static event PinchEndHandler? OnPinchEnd;

    /// <summary>
    /// Raised when a touch lands on the UI while UICompatibility is on, and again in each frame
    /// until it ends.
    /// </summary>
    [PerHost]
    public static event OverUIElementHandler? OnOverUIElement;

    /// <summary>
    /// Comes for a touch that the system cancels as well as for one that lifts, but not when
    /// GestureWorld cancels everything at once.
    /// </summary>
    [PerHost]
    public static event UIElementTouchUpHandler? OnUIElementTouchUp;

    /// <summary>Raised once, in the manager's first frame.</summary>
    [PerHost]
    public static event ReadyHandler? OnReady;

    /// <summary>
    /// Gives null both for a kind without subscribers and for None or an undefined value. The
    /// result is a plain Delegate because the events differ in type, so the caller must cast it or
    /// invoke it dynamically.
    /// </summary>
    private static Delegate? ListenersOf(TouchEvent kind) =>
        kind switch
        {
            TouchEvent.TouchCancel => OnTouchCancel,
            TouchEvent.TouchStart => OnTouchStart,
            TouchEvent.TouchDown => OnTouchDown,
            TouchEvent.TouchUp => OnTouchUp,
            TouchEvent.SimpleTap => OnSimpleTap,
            TouchEvent.DoubleTap => OnDoubleTap,
            TouchEvent.LongTapStart => OnLongTapStart,
            TouchEvent.LongTap => OnLongTap,
            TouchEvent.LongTapEnd => OnLongTapEnd,
            TouchEvent.DragStart => OnDragStart,
            TouchEvent.Drag => OnDrag,
            TouchEvent.DragEnd => OnDragEnd,
            TouchEvent.SwipeStart => OnSwipeStart,
            TouchEvent.Swipe => OnSwipe,
            TouchEvent.SwipeEnd => OnSwipeEnd,
            TouchEvent.TwoFingerCancel => OnTwoFingerCancel,
            TouchEvent.TwoFingerTouchStart => OnTwoFingerTouchStart,
            TouchEvent.TwoFingerTouchDown => OnTwoFingerTouchDown,
            TouchEvent.TwoFingerTouchUp => OnTwoFingerTouchUp,
            TouchEvent.TwoFingerSimpleTap => OnTwoFingerSimpleTap,
            TouchEvent.TwoFingerDoubleTap => OnTwoFingerDoubleTap,
            TouchEvent.TwoFingerLongTapStart => OnTwoFingerLongTapStart,
            TouchEvent.TwoFingerLongTap => OnTwoFingerLongTap,
            TouchEvent.TwoFingerLongTapEnd => OnTwoFingerLongTapEnd,
            TouchEvent.TwoFingerDragStart => OnTwoFingerDragStart,
            TouchEvent.TwoFingerDrag => OnTwoFingerDrag,
            TouchEvent.TwoFingerDragEnd => OnTwoFingerDragEnd,
            TouchEvent.TwoFingerSwipeStart => OnTwoFingerSwipeStart,
            TouchEvent.TwoFingerSwipe => OnTwoFingerSwipe,
            TouchEvent.TwoFingerSwipeEnd => OnTwoFingerSwipeEnd,
            TouchEvent.Twist => OnTwist,
            TouchEvent.TwistEnd => OnTwistEnd,
            TouchEvent.Pinch => OnPinch,
            TouchEvent.PinchIn => OnPinchIn,
            TouchEvent.PinchOut => OnPinchOut,
            TouchEvent.PinchEnd => OnPinchEnd,
            TouchEvent.OverUIElement => OnOverUIElement,
            TouchEvent.UIElementTouchUp => OnUIElementTouchUp,
            TouchEvent.Ready => OnReady,
            _ => null,
        };
}
