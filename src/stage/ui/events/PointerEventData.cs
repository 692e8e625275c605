namespace Stage.UIEvents;

/// <summary>
/// One pointer, from its press to its release: a finger, or a mouse button. Positions are pixels from the lower left
/// corner.
/// </summary>
public class PointerEventData(EventSystem? eventSystem) : BaseEventData(eventSystem)
{
    public enum InputButton
    {
        Left,
        Right,
        Middle,
    }

    /// <summary>The finger's number; -1, -2 and -3 are the left, right and middle mouse button.</summary>
    public int PointerId { get; set; } = -1;
    public InputButton Button { get; set; }
    public Vector2 Position { get; set; }

    /// <summary>The movement since the last event of this pointer.</summary>
    public Vector2 Delta { get; set; }
    public Vector2 PressPosition { get; set; }
    public Vector2 ScrollDelta { get; set; }

    /// <summary>The object under the pointer whose enter handlers have run last.</summary>
    public SceneObject? PointerEnter { get; set; }

    /// <summary>The object that took the press.</summary>
    public SceneObject? PointerPress
    {
        get => press;
        set
        {
            if (press == value)
                return;
            LastPress = press;
            press = value;
        }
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

    /// <summary>True after the release, for code that keeps this object to track a finger.</summary>
    internal bool IsReleased { get; set; }

    /// <summary>The components that were enabled when they took the current press or drag.</summary>
    internal List<Component> Engaged { get; } = [];

    internal void Engage(SceneObject? target)
    {
        if (target != null && target.ActiveInHierarchy)
            Engaged.AddRange(target.ComponentList.Where(Deliver.IsOn));
    }

    public Camera? EnterEventCamera => CameraOf(PointerCurrentRaycast);
    public Camera? PressEventCamera => CameraOf(PointerPressRaycast);

    private static Camera? CameraOf(RaycastResult hit) => hit.Module == null ? null : hit.Module.EventCamera;

    public bool IsPointerMoving() => Delta.SqrLength > 0f;

    public bool IsScrolling() => ScrollDelta.SqrLength > 0f;
}
