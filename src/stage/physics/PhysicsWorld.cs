using Stage.Collisions;

namespace Stage;

/// <summary>Simulates rigid bodies and raises triggers, once in each fixed step.</summary>
internal sealed class PhysicsWorld : IDisposable
{
    private readonly TriggerTracker triggers;
    private bool isStepping;

    public PhysicsWorld()
    {
        triggers = new(Scene);
        Simulation = new(Scene);
    }

    public CollisionScene Scene { get; } = new();
    public Simulation Simulation { get; }
    public bool AutoSimulation { get; set; } = true;
    public bool QueriesHitTriggers { get; set; } = true;

    public void Step(float delta)
    {
        if (AutoSimulation)
            Simulate(delta);
        else
            Scene.Refresh();
    }

    public void Simulate(float delta)
    {
        if (isStepping)
            throw new InvalidOperationException("Physics cannot be simulated from a trigger hook.");
        if (!(delta >= 1e-5f))
            return;
        isStepping = true;
        try
        {
            Simulation.Step(MathF.Min(delta, 1f));
            triggers.Run();
        }
        finally
        {
            isStepping = false;
        }
    }

    public void Dispose() => Simulation.Dispose();
}
