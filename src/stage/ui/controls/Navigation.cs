namespace Stage.UI;

/// <summary>Defines which control an arrow key selects next.</summary>
public record struct Navigation()
{
    /// <summary>Automatic finds the nearest control in the direction. Explicit uses the SelectOn fields.</summary>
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
