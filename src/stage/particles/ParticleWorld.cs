namespace Stage.Particles;

/// <summary>Simulates particles and trails, after the late-frame hooks have moved their objects.</summary>
internal sealed class ParticleWorld
{
    /// <summary>Bound the work for systems whose particles start each other in a circle.</summary>
    private const int MaxStarts = 10_000;
    private const int MaxStartedParticles = 50_000;

    /// <summary>Every host hands out the same sequence of seeds, so a run with a stepped clock is repeatable.</summary>
    private ParticleRandom seeds = new(1);

    private readonly List<ParticleStart> starts = [];
    private readonly List<ParticleSystem> reporting = [];

    // Neither runs any game code in its step, so these sets cannot change while they are walked.
    public HashSet<ParticleSystem> Systems { get; } = new(ReferenceEqualityComparer.Instance);
    public HashSet<TrailRenderer> Trails { get; } = new(ReferenceEqualityComparer.Instance);
    public HashSet<WindField> Winds { get; } = new(ReferenceEqualityComparer.Instance);

    /// <summary>Shared by all renderers, which build their geometry one after the other.</summary>
    public LifeTable LifeTable { get; } = new();

    private Particle[] scratch = [];

    /// <summary>Returns memory that is shared by all systems.</summary>
    public Span<Particle> TakeScratch(int count)
    {
        if (scratch.Length < count)
            scratch = new Particle[count * 2];
        return scratch.AsSpan(0, count);
    }

    public uint NextSeed() => seeds.NextSeed();

    /// <summary>Keeps a start of a sub-emitter until <see cref="RunStarts"/>, because it may be moving now.</summary>
    public void Start(in ParticleStart start)
    {
        ParticleSystem? emitter = start.SubEmitter.Emitter;
        if (starts.Count < MaxStarts && emitter != null && emitter.IsWorthStarting(start.Age))
            starts.Add(start);
    }

    /// <summary>Emits from the sub-emitters that were started, and from those that their particles start in turn.</summary>
    /// <param name="alsoPaused">Paused systems are left as they are, except when they have been fast-forwarded.</param>
    public void RunStarts(bool alsoPaused = false)
    {
        for (int i = 0, left = MaxStartedParticles; i < starts.Count && left > 0; i++)
            if (starts[i].SubEmitter.Emitter is var emitter && emitter != null && (alsoPaused || !emitter.IsPaused))
                left -= emitter.Emit(starts[i]);
        starts.Clear();
    }

    internal void Run()
    {
        foreach (ParticleSystem system in Systems)
            system.RunFrame();
        foreach (TrailRenderer trail in Trails)
            trail.RunFrame();
        RunStarts();
        foreach (ParticleSystem system in Systems)
            system.PlaceLights();
    }

    /// <summary>Tells listeners what particles have met in this frame. Returns false if there was nothing to tell.</summary>
    internal bool RaiseContacts()
    {
        foreach (ParticleSystem system in Systems)
            if (system.HasContacts)
                reporting.Add(system);
        foreach (ParticleSystem system in reporting)
            if (system != null)
                system.RaiseContacts();
        bool hadAny = reporting.Count > 0;
        reporting.Clear();
        return hadAny;
    }
}
