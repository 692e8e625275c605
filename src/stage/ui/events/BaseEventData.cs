namespace Stage.UIEvents;

/// <summary>An event of the UI, with the event system it came from.</summary>
public class BaseEventData(EventSystem? eventSystem) : EventData
{
    public EventSystem? EventSystem { get; } = eventSystem;
    public InputModule? CurrentInputModule => EventSystem == null ? null : EventSystem.CurrentInputModule;

    /// <summary>The event system's selection.</summary>
    public SceneObject? SelectedObject
    {
        get => EventSystem == null ? null : EventSystem.SelectedObject;
        set
        {
            if (EventSystem != null)
                EventSystem.SetSelected(value, this);
        }
    }
}
