namespace Stage.Particles;

/// <summary>Simulates particles and trails, after the late-frame hooks have moved their objects.</summary>
internal sealed class ParticleWorld
{
    /// <summary>Every host hands out the same sequence of seeds, so a run with a stepped clock is repeatable.</summary>
    private ParticleRandom seeds = new(1);

    // Neither runs any game code in its step, so these sets cannot change while they are walked.
    public HashSet<ParticleSystem> Systems { get; } = new(ReferenceEqualityComparer.Instance);
    public HashSet<TrailRenderer> Trails { get; } = new(ReferenceEqualityComparer.Instance);

    /// <summary>Shared by all renderers, which build their geometry one after the other.</summary>
    public LifeTable LifeTable { get; } = new();

    public uint NextSeed() => seeds.NextSeed();

    internal void Run()
    {
        foreach (ParticleSystem system in Systems)
            system.RunFrame();
        foreach (TrailRenderer trail in Trails)
            trail.RunFrame();
    }
}
