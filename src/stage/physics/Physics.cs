namespace Stage;

/// <summary>A shape that rays and triggers find.</summary>
public abstract class Collider : Component
{
    public bool IsTrigger { get; set; }
}

public static class Physics
{
    /// <summary>Layer masks.</summary>
    public const int IgnoreRaycastLayer = 1 << 2;
    public const int DefaultRaycastLayers = ~IgnoreRaycastLayer;
    public const int AllLayers = -1;
}
