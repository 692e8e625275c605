using Stage.Collisions;

namespace Stage;

/// <summary>Simulates rigid bodies and raises triggers, once in each fixed step.</summary>
internal sealed class PhysicsWorld : IDisposable
{
    private readonly TriggerTracker triggers;
    private bool isStepping;
    private float lastPhase;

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

    /// <summary>
    /// Lets nodes follow their bodies one fixed step behind the frame's time, so that they move evenly at any frame rate.
    /// Where each frame ends with a step, they do so anyway, without the delay.
    /// </summary>
    public void ShowBodies(float phase)
    {
        const float None = 1e-3f;
        if (AutoSimulation && (phase > None || lastPhase > None))
            Simulation.ShowBodies(phase);
        lastPhase = phase;
    }

    public void Simulate(float delta)
    {
        if (isStepping)
            throw new InvalidOperationException("Physics cannot be simulated from a trigger hook.");
        if (!(delta >= 1e-5f))
            return;
        isStepping = true;
        Simulation.UnshowBodies();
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
