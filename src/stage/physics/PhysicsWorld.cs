namespace Stage;

/// <summary>Simulates rigid bodies and raises triggers, once in each fixed step.</summary>
internal sealed class PhysicsWorld
{
    internal void Step(float delta) { }
}
