using Stage;
using static Touching.Gestures.TouchManager;

namespace Touching.Gestures;

/// <summary>
/// Recognises gestures, after the UI has had the frame's pointer events. Every gesture that began also ends: with its
/// lifting, or with a cancel event when a second finger joins it, the system takes the touch or the manager goes off.
/// </summary>
internal sealed class GestureWorld
{
    private const int MirroredFinger = int.MaxValue;
    private readonly OrderedDictionary<int, Stroke> strokes = [];

    /// <summary>Touches that began on the UI. They raise only the two UI events.</summary>
    private readonly OrderedDictionary<int, Stroke> onUi = [];
    private FingerPair? pair;
    private Tap? lastTap;
    private bool mustCancel;

    /// <summary>The finger that a key adds to the mouse, while it is down.</summary>
    private Touch? mirrored;

    /// <summary>Listeners may ask for this, so it waits for the next frame.</summary>
    public void CancelSoon() => mustCancel = true;

    internal void Run()
    {
        TouchManager? manager = Active();
        if (manager != null)
            manager.BeginFrame();
        if (mustCancel || manager == null)
            CancelAll();
        if (manager == null)
            return;
        IReadOnlyList<Touch> touches = WithMirrored(manager, StageHost.Current.Input);
        FollowPair(touches);
        for (int i = 0; i < touches.Count; i++)
            if (touches[i].Phase != TouchPhase.Began)
                Follow(manager, touches[i]);
        for (int i = 0; i < touches.Count; i++)
            if (touches[i].Phase == TouchPhase.Began)
                Begin(manager, touches[i], touches);
    }

    /// <summary>The fingers and, while its key is held, the mouse's second one.</summary>
    private IReadOnlyList<Touch> WithMirrored(TouchManager manager, InputState input)
    {
        Touch mouse = Find(input.Touches, input.MouseTouch ?? -1);
        bool isDown =
            mouse.Phase is not (TouchPhase.Ended or TouchPhase.Canceled) && input.IsHeld(manager.SecondFingerKey);
        if (!isDown && mirrored is null)
            return input.Touches;
        bool isCanceled = mouse.Phase == TouchPhase.Canceled;
        Touch second = new(
            MirroredFinger,
            isCanceled ? mirrored!.Value.Position : Screen.Resolution - mouse.Position,
            default,
            isCanceled ? TouchPhase.Canceled
                : !isDown ? TouchPhase.Ended
                : mirrored is null ? TouchPhase.Began
                : TouchPhase.Moved,
            1
        );
        mirrored = isDown ? second : null;
        return [.. input.Touches, second];
    }

    private void CancelAll()
    {
        mustCancel = false;
        foreach (Stroke stroke in strokes.Values)
            stroke.Cancel();
        strokes.Clear();
        onUi.Clear();
        pair?.Cancel();
        pair = null;
    }

    private void Begin(TouchManager manager, Touch touch, IReadOnlyList<Touch> touches)
    {
        SceneObject? element = GetUIElementAt(touch.Position);
        if (element != null && TouchHub.Instance.UICompatibility)
        {
            onUi[touch.FingerId] = new(manager, touch.FingerId, 1, touch.Position, element);
            manager.Raise(TouchEvent.OverUIElement, onUi[touch.FingerId].State);
        }
        else if (manager.EnableTwoFingers && pair is null && strokes.Count == 1)
        {
            var (id, first) = strokes.GetAt(0);
            strokes.Clear();
            first.Cancel();
            pair = new(manager, Find(touches, id), touch);
            pair.Begin();
        }
        else
            (strokes[touch.FingerId] = new(manager, touch.FingerId, 1, touch.Position, element)).Begin();
    }

    private void Follow(TouchManager manager, Touch touch)
    {
        bool isOver = touch.Phase is TouchPhase.Ended or TouchPhase.Canceled;
        if (onUi.TryGetValue(touch.FingerId, out Stroke? stroke))
        {
            stroke.MoveTo(touch.Position);
            if (isOver)
                onUi.Remove(touch.FingerId);
            manager.Raise(isOver ? TouchEvent.UIElementTouchUp : TouchEvent.OverUIElement, stroke.State);
        }
        else if (strokes.TryGetValue(touch.FingerId, out stroke))
        {
            stroke.MoveTo(touch.Position);
            if (isOver)
                strokes.Remove(touch.FingerId);
            if (touch.Phase == TouchPhase.Canceled)
                stroke.Cancel();
            else if (isOver)
                stroke.Lift(ref lastTap);
            else
                stroke.Hold();
        }
    }

    /// <summary>The finger that stays down when the pair ends makes no gesture of its own.</summary>
    private void FollowPair(IReadOnlyList<Touch> touches)
    {
        if (pair is not { } fingers)
            return;
        Touch first = Find(touches, fingers.First);
        Touch second = Find(touches, fingers.Second);
        bool isCanceled = first.Phase == TouchPhase.Canceled || second.Phase == TouchPhase.Canceled;
        if (!isCanceled && first.Phase != TouchPhase.Ended && second.Phase != TouchPhase.Ended)
        {
            fingers.Hold(first.Position, second.Position);
            return;
        }
        pair = null;
        if (isCanceled)
            fingers.Cancel();
        else
            fingers.Lift(first.Position, second.Position, ref lastTap);
    }

    private static Touch Find(IReadOnlyList<Touch> touches, int id)
    {
        for (int i = 0; i < touches.Count; i++)
            if (touches[i].FingerId == id)
                return touches[i];
        return new(id, default, default, TouchPhase.Canceled, 0);
    }
}
