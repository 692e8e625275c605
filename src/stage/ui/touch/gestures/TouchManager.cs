using System.Reflection;
using Stage;
using Stage.UIEvents;

namespace Touching.Gestures;

/// <summary>
/// The settings and events of gesture recognition. A scene may bring its own manager; otherwise one is made as soon as
/// somebody listens to a gesture. Distances are in pixels, times in unscaled seconds, angles in degrees.
/// </summary>
public sealed partial class TouchManager : ScriptComponent
{
    public enum SwipeDirection
    {
        None,
        Right,
        UpRight,
        Up,
        UpLeft,
        Left,
        DownLeft,
        Down,
        DownRight,
    }

    private static readonly TouchEvent[] AllEvents = Enum.GetValues<TouchEvent>();

    /// <summary>In the order of their creation.</summary>
    [PerHost]
    private static readonly List<TouchManager> Managers = [];

    private readonly List<RaycastResult> hits = [];

    /// <summary>
    /// The manager that was created last. If there is none, one is made and kept across scenes. A scene's own manager
    /// takes its place until the scene ends.
    /// </summary>
    public static TouchManager Instance
    {
        get
        {
            if (Managers.Count > 0)
                return Managers[^1];
            SceneObject owner = new("TouchManager");
            KeepAcrossScenes(owner);
            return owner.AddComponent<TouchManager>();
        }
    }

    /// <summary>The last gesture of this frame, for those who poll. Its type is None in a frame without one.</summary>
    public static Gesture Current => Instance.latest ?? new Gesture();

    /// <summary>If off, two fingers are two one-finger gestures.</summary>
    public bool EnableTwoFingers { get; set; } = true;
    public bool EnablePinch { get; set; } = true;
    public bool EnableTwist { get; set; } = true;

    /// <summary>
    /// Whether a touch picks the collider under it. A finger that moves drags what it picked, and otherwise swipes.
    /// </summary>
    public bool AutoPick { get; set; } = true;

    /// <summary>
    /// Two fingers pick only what lies under both of them. Otherwise they pick what lies between them.
    /// </summary>
    public bool PickUnderBothFingers { get; set; }

    /// <summary>A long tap goes on when its finger moves. Otherwise it ends, and the finger drags or swipes.</summary>
    public bool LongTapFirst { get; set; }

    /// <summary>
    /// While this key is held, the mouse has a second finger opposite the middle of the screen, to pinch and twist with.
    /// </summary>
    public KeyCode SecondFingerKey { get; set; } = KeyCode.LeftAlt;

    /// <summary>Sends the swipe events during a drag too.</summary>
    public bool AlwaysSendSwipe { get; set; }

    /// <summary>How far a finger may wander and still tap.</summary>
    public float StationaryTolerance { get; set; } = 15f;
    public float LongTapTime { get; set; } = 1f;
    public float DoubleTapTime { get; set; } = 0.3f;
    public float MinPinchLength { get; set; } = 10f;
    public float MinTwistAngle { get; set; } = 5f;

    /// <summary>The layer mask of what can be picked.</summary>
    public int PickableLayers { get; set; } = Physics.DefaultRaycastLayers;

    /// <summary>
    /// The cameras that pick, in the order in which they are tried. If there are none, or all were destroyed, the main
    /// camera picks.
    /// </summary>
    public List<Camera?> Cameras { get; set; } = [];

    private Gesture? latest;

    public static void AddCamera(Camera camera) => Instance.Cameras.Add(camera);

    public static void RemoveCamera(Camera camera) => Instance.Cameras.Remove(camera);

    /// <summary>The object of the nearest pickable collider at a point of the screen, or null.</summary>
    public static SceneObject? GetObjectAt(Vector2 position) => Instance.Pick(position).Object;

    /// <summary>The topmost UI object at a point of the screen, or null.</summary>
    public static SceneObject? GetUIElementAt(Vector2 position)
    {
        EventSystem? events = EventSystem.Current;
        if (events == null)
            return null;
        List<RaycastResult> hits = Instance.hits;
        events.RaycastAll(new PointerEventData(events) { Position = position }, hits);
        SceneObject? found = hits.Find(hit => hit.Object != null).Object;
        hits.Clear();
        return found;
    }

    public static bool IsFingerOverUIElement(int fingerIndex) => UIElementUnder(fingerIndex) != null;

    /// <summary>The topmost UI object under a finger. Null if there is none, or if that finger is not down.</summary>
    public static SceneObject? UIElementUnder(int fingerIndex)
    {
        foreach (Touch touch in StageHost.Current.Input.Touches)
            if (touch.FingerId == fingerIndex)
                return GetUIElementAt(touch.Position);
        return null;
    }

    /// <summary>Cancels the gestures in progress. Fingers that are down count again after they were lifted.</summary>
    public static void CancelTouches() => StageHost.Current.Gestures.CancelSoon();

    protected override void WhenCreated() => Managers.Add(this);

    protected override void WhenDestroyed() => Managers.Remove(this);

    protected internal override void WhenStarted() => Call(OnReady, []);

    /// <summary>The manager if it is switched on. It is only made here when a gesture has a listener.</summary>
    internal static TouchManager? Active()
    {
        if (Managers.Count == 0 && !Array.Exists(AllEvents, static kind => ListenersOf(kind) is not null))
            return null;
        return Instance is { IsActiveAndEnabled: true } manager ? manager : null;
    }

    internal void BeginFrame() => latest = null;

    internal (SceneObject? Object, Camera? Camera) Pick(Vector2 position)
    {
        Cameras.RemoveAll(static camera => camera == null);
        foreach (Camera? camera in Cameras.Count > 0 ? Cameras : [Camera.Main])
            if (
                camera != null
                && camera.IsActiveAndEnabled
                && Physics.Raycast(
                    camera.ScreenPointToRay(position),
                    out RaycastHit hit,
                    camera.FarClip,
                    PickableLayers
                )
            )
                return (hit.Collider!.Owner, camera);
        return default;
    }

    /// <summary>Listeners get a copy of the state, so they may keep it.</summary>
    internal void Raise(TouchEvent kind, Gesture state)
    {
        latest = state.Clone();
        latest.Type = kind;
        Call(ListenersOf(kind), [latest]);
    }

    private static void Call(Delegate? listeners, object[] arguments)
    {
        foreach (Delegate listener in Delegate.EnumerateInvocationList(listeners))
            try
            {
                listener.DynamicInvoke(arguments);
            }
            catch (TargetInvocationException error)
            {
                DebugLog.Exception(error.InnerException!);
            }
    }
}
