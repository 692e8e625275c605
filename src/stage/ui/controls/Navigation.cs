namespace Stage.UI;

/// <summary>Where the selection goes from a control when an arrow key asks.</summary>
public record struct Navigation()
{
    /// <summary>Automatic finds the nearest control that way; Explicit takes those below.</summary>
    public enum NavigationMode
    {
        None = 0,
        Horizontal = 1,
        Vertical = 2,
        Automatic = 3,
        Explicit = 4,
    }

    public NavigationMode Mode = NavigationMode.Automatic;
    public Selectable? SelectOnUp;
    public Selectable? SelectOnDown;
    public Selectable? SelectOnLeft;
    public Selectable? SelectOnRight;
}
