/*
 * Carries a navigation move, as a vector and a direction, to the handlers that Deliver.Move calls.
 */
namespace Stage.UIEvents;

/// <summary>The data of a navigation event.</summary>
public class AxisEventData(EventSystem? eventSystem) : BaseEventData(eventSystem)
{
    public Vector2 MoveVector { get; set; }
    public MoveDirection MoveDir { get; set; } = MoveDirection.None;
}

public enum MoveDirection
{
    Left,
    Up,
    Right,
    Down,
    None,
}
