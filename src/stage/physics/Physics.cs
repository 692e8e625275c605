using Stage.Collisions;

namespace Stage;

/// <summary>
/// Queries on the enabled colliders, and the settings of the simulation. Casts pass through colliders that they start
/// inside. A query with NaN, without a direction or with a negative length finds nothing.
/// </summary>
public static partial class Physics
{
    /// <summary>Layer masks.</summary>
    public const int IgnoreRaycastLayer = 1 << 2;
    public const int DefaultRaycastLayers = ~IgnoreRaycastLayer;
    public const int AllLayers = -1;

    /// <summary>In metres per second squared.</summary>
    public static Vector3 Gravity
    {
        get => World.Simulation.Gravity;
        set => World.Simulation.Gravity = PhysicsMaths.Checked(value);
    }

    /// <summary>Whether each fixed step simulates. If not, call <see cref="Simulate"/>.</summary>
    public static bool AutoSimulation
    {
        get => World.AutoSimulation;
        set => World.AutoSimulation = value;
    }

    public static bool QueriesHitTriggers
    {
        get => World.QueriesHitTriggers;
        set => World.QueriesHitTriggers = value;
    }

    /// <summary>Whether casts hit the back of a mesh's or terrain's triangles.</summary>
    public static bool QueriesHitBackfaces
    {
        get => World.Scene.HitsBackfaces;
        set => World.Scene.HitsBackfaces = value;
    }

    /// <summary>How often contacts and joints are solved in each of a step's three substeps.</summary>
    public static int SolverIterations
    {
        get => World.Simulation.Iterations;
        set => World.Simulation.Iterations = Math.Clamp(value, 1, 255);
    }

    /// <summary>Further iterations that remove the velocity which pushing bodies apart has added.</summary>
    public static int SolverVelocityIterations
    {
        get => World.Simulation.VelocityIterations;
        set => World.Simulation.VelocityIterations = Math.Clamp(value, 0, 255);
    }

    /// <summary>Bodies fall asleep after staying below this speed for a second, in metres per second.</summary>
    public static float SleepThreshold
    {
        get => World.Simulation.SleepThreshold;
        set => World.Simulation.SleepThreshold = PhysicsMaths.Clamped(value);
    }

    /// <summary>Bodies that meet more slowly than this do not bounce, in metres per second. It is at least 1.</summary>
    public static float BounceThreshold
    {
        get => World.Simulation.BounceThreshold;
        set => World.Simulation.BounceThreshold = PhysicsMaths.Clamped(value, ContactFinder.SlowestBounce);
    }

    /// <summary>Advances the bodies by a time in seconds, of at most 1, and raises triggers.</summary>
    public static void Simulate(float step) => World.Simulate(step);

    /// <summary>Stops two colliders from touching or triggering each other, until one of them is disabled.</summary>
    public static void IgnoreCollision(Collider a, Collider b, bool ignore = true)
    {
        if (a == null || b == null || a == b || a.Proxy is not { } first || b.Proxy is not { } second)
            return;
        foreach (var (own, other) in (ReadOnlySpan<(ColliderProxy, ColliderProxy)>)[(first, second), (second, first)])
        {
            if (ignore)
                (own.Ignored ??= []).Add(other);
            else
                own.Ignored?.Remove(other);
            if (own.Body != null)
                own.Body.ResetContacts();
        }
    }

    public static bool GetIgnoreCollision(Collider a, Collider b) =>
        a != null && b != null && b.Proxy is { } other && a.Proxy?.Ignored?.Contains(other) == true;

    /// <summary>
    /// Stops the colliders of two layers from touching or triggering each other. Queries still find them.
    /// </summary>
    public static void IgnoreLayerCollision(int layerA, int layerB, bool ignore = true)
    {
        if (GetIgnoreLayerCollision(layerA, layerB) == ignore)
            return;
        World.Scene.IgnoredLayers[layerA] ^= 1 << layerB;
        if (layerA != layerB)
            World.Scene.IgnoredLayers[layerB] ^= 1 << layerA;
        World.Simulation.ResetContacts();
    }

    public static bool GetIgnoreLayerCollision(int layerA, int layerB) =>
        (uint)(layerA | layerB) < 32
            ? (World.Scene.IgnoredLayers[layerA] & (1 << layerB)) != 0
            : throw new ArgumentException("Layers are numbered from 0 to 31.");

    private static PhysicsWorld World => StageHost.Current.Physics;
}
