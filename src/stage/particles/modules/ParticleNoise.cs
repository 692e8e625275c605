using Stage.Particles;

namespace Stage;

/// <summary>Turbulence: a smooth velocity field that carries particles along, as for smoke, embers and snow.</summary>
[Serializable]
public sealed class ParticleNoise
{
    public bool Enabled { get; set; } = true;

    /// <summary>The field's typical speed, in units per second.</summary>
    public ParticleAmount Strength = 1f;

    /// <summary>Roughly the number of eddies per unit.</summary>
    public float Frequency { get; set; } = 0.5f;

    /// <summary>How fast the field changes, in cycles per second.</summary>
    public float ScrollSpeed { get; set; } = 0.3f;

    internal Vector3 VelocityAt(in Particle particle, double time)
    {
        // No component depends on its own axis, so the field has no divergence and particles do not clump.
        Vector3 p = particle.Position * Frequency;
        float phase = (float)(time * ScrollSpeed % 1.0);
        Vector3 field = new(
            Wave(p.Y + phase) + Wave(p.Z * 1.31f - phase + 0.2f),
            Wave(p.Z * 0.87f + phase + 0.4f) + Wave(p.X * 1.43f - phase + 0.7f),
            Wave(p.X * 0.93f + phase + 0.9f) + Wave(p.Y * 1.27f - phase + 0.5f)
        );
        return field * (0.5f * Strength.For(particle.Age, particle.RandomSeed, RandomChannel.Noise));
    }

    /// <summary>A cheap approximation of a sine wave with a period of 1.</summary>
    private static float Wave(float x)
    {
        x -= MathF.Round(x);
        return 8f * x - 16f * x * MathF.Abs(x);
    }
}
