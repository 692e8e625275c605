using Stage.Particles;

namespace Stage;

/// <summary>
/// How particles change with their speed. Its curves and its gradient run from 0 at <see cref="MinSpeed"/> to 1 at
/// <see cref="MaxSpeed"/>. Only a particle's own velocity counts, not what the over-life settings add.
/// </summary>
[Serializable]
public sealed class ParticleBySpeed
{
    public bool Enabled { get; set; } = true;
    public float MinSpeed { get; set; }
    public float MaxSpeed { get; set; } = 1f;

    /// <summary>Multiplies the size.</summary>
    public ParticleAmount Size = 1f;

    /// <summary>Multiplies the colour.</summary>
    public Gradient? Color { get; set; }

    /// <summary>Degrees per second around z.</summary>
    public ParticleAmount Spin;

    internal float Share(in Particle particle) =>
        Maths.Clamp01((particle.Velocity.Length - MinSpeed) / MathF.Max(MaxSpeed - MinSpeed, 1e-6f));

    /// <summary>Returns copies of the particles with the sizes and colours of their speeds, until the next call.</summary>
    internal ReadOnlySpan<Particle> Apply(ReadOnlySpan<Particle> particles)
    {
        Span<Particle> changed = StageHost.Current.Particles.TakeScratch(particles.Length);
        particles.CopyTo(changed);
        foreach (ref Particle particle in changed)
        {
            float share = Share(particle);
            particle.StartSize *= Size.For(share, particle.RandomSeed, RandomChannel.SpeedSize);
            if (Color is { } gradient)
                particle.StartColor = ParticleMesher.Multiply(particle.StartColor, gradient.Evaluate(share));
        }
        return changed;
    }
}
