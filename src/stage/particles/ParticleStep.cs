namespace Stage.Particles;

/// <summary>The particles of a system that have just moved, and how they did.</summary>
/// <param name="first">The number of the first of them in the system's buffer.</param>
/// <param name="from">Where they were before, in the simulation space.</param>
/// <param name="seconds">How long they moved.</param>
/// <param name="later">The seconds by which the whole advance goes on beyond this step.</param>
internal readonly ref struct ParticleStep(
    Span<Particle> particles,
    int first,
    Span<Vector3> from,
    in EmitterFrame frame,
    float seconds,
    float later
)
{
    public readonly Span<Particle> Particles = particles;
    public readonly int First = first;
    public readonly Span<Vector3> From = from;
    public readonly ref readonly EmitterFrame Frame = ref frame;
    public readonly float Seconds = seconds;
    public readonly float Later = later;

    /// <summary>The box in world space through which the particles have moved, with a border around it.</summary>
    public Bounds Reach(float border)
    {
        var (min, max) = (From[0], From[0]);
        for (int i = 0; i < Particles.Length; i++)
        {
            min = Vector3.Min(min, Vector3.Min(From[i], Particles[i].Position));
            max = Vector3.Max(max, Vector3.Max(From[i], Particles[i].Position));
        }
        Bounds reach = Bounds.MinMax(min, max).Transformed(Frame.SimulationToWorld);
        reach.Extents += Vector3.One * border;
        return reach;
    }
}
