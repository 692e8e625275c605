namespace Stage.UIEvents;

/// <summary>What a handler is told. A handler that has dealt with an event may mark it as used.</summary>
public abstract class EventData
{
    public bool Used { get; private set; }
    public virtual void Reset() => Used = false;
    public virtual void Use() => Used = true;
}

/// <summary>An event of the UI, with the event system it came from.</summary>
public class BaseEventData(EventSystem? eventSystem) : EventData
{
    public EventSystem? EventSystem { get; } = eventSystem;
    public InputModule? CurrentInputModule => EventSystem == null ? null : EventSystem.CurrentInputModule;

    /// <summary>The event system's selection.</summary>
    public SceneObject? SelectedObject
    {
        get => EventSystem == null ? null : EventSystem.SelectedObject;
        set { if (EventSystem != null) EventSystem.SetSelected(value, this); }
    }
}

public enum MoveDirection { Left, Up, Right, Down, None }

/// <summary>A step of the selection.</summary>
public class AxisEventData(EventSystem? eventSystem) : BaseEventData(eventSystem)
{
    public Vector2 MoveVector { get; set; }
    public MoveDirection MoveDir { get; set; } = MoveDirection.None;
}

/// <summary>One pointer, from its press to its release: a finger, or a mouse button. Positions are pixels from the lower left corner.</summary>
public class PointerEventData(EventSystem? eventSystem) : BaseEventData(eventSystem)
{
    public enum InputButton { Left, Right, Middle }

    /// <summary>The finger's number; -1, -2 and -3 are the left, right and middle mouse button.</summary>
    public int PointerId { get; set; } = -1;
    public InputButton Button { get; set; }
    public Vector2 Position { get; set; }
    /// <summary>The way since the last event of this pointer.</summary>
    public Vector2 Delta { get; set; }
    public Vector2 PressPosition { get; set; }
    public Vector2 ScrollDelta { get; set; }

    /// <summary>The object under the pointer whose enter handlers have run last.</summary>
    public SceneObject? PointerEnter { get; set; }
    /// <summary>The object that took the press.</summary>
    public SceneObject? PointerPress
    {
        get => press;
        set { if (press == value) return; LastPress = press; press = value; }
    }
    private SceneObject? press;
    public SceneObject? LastPress { get; private set; }
    /// <summary>The object that was under the press, whether or not it handles one.</summary>
    public SceneObject? RawPointerPress { get; set; }
    /// <summary>The object that gets the click, should the pointer be released over it.</summary>
    public SceneObject? PointerClick { get; set; }
    public SceneObject? PointerDrag { get; set; }

    public RaycastResult PointerCurrentRaycast { get; set; }
    public RaycastResult PointerPressRaycast { get; set; }
    /// <summary>Every object the pointer has entered, from the innermost up.</summary>
    public List<SceneObject> Hovered { get; } = [];

    public bool EligibleForClick { get; set; }
    public int ClickCount { get; set; }
    /// <summary>Real time of the last click.</summary>
    public float ClickTime { get; set; }
    /// <summary>A drag begins only after the event system's threshold.</summary>
    public bool UseDragThreshold { get; set; } = true;
    public bool Dragging { get; set; }
    /// <summary>The press is over, for those who keep the event to follow a finger.</summary>
    internal bool IsReleased { get; set; }

    public Camera? EnterEventCamera => CameraOf(PointerCurrentRaycast);
    public Camera? PressEventCamera => CameraOf(PointerPressRaycast);
    private static Camera? CameraOf(RaycastResult hit) => hit.Module == null ? null : hit.Module.EventCamera;

    public bool IsPointerMoving() => Delta.SqrLength > 0f;
    public bool IsScrolling() => ScrollDelta.SqrLength > 0f;
}

/// <summary>One object that a ray cast found.</summary>
public struct RaycastResult
{
    public SceneObject? Object;
    public Raycaster? Module;
    public float Distance;
    /// <summary>Place in the list of hits.</summary>
    public float Index;
    /// <summary>Place in the drawing order of its canvas.</summary>
    public int Depth;
    public int SortingLayer;
    public int SortingOrder;
    public Vector2 ScreenPosition;
    public Vector3 WorldPosition;
    public Vector3 WorldNormal;

    public readonly bool IsValid => Module != null && Object != null;
}
