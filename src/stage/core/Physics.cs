namespace Stage;

/// <summary>A shape that rays and triggers find.</summary>
public abstract class Collider : Component
{
    public bool IsTrigger { get; set; }
}

public static class Physics
{
    internal static void Step(float delta) { }
}
