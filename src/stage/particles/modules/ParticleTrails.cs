namespace Stage;

/// <summary>
/// A ribbon behind each particle. Curves and the gradient run from 0 at the particle to 1 at the ribbon's end. The
/// renderer's second material draws them, or its only one.
/// </summary>
[Serializable]
public sealed class ParticleTrails
{
    public bool Enabled { get; set; } = true;

    /// <summary>The fraction of the particles that have a trail.</summary>
    public float Chance { get; set; } = 1f;

    /// <summary>The seconds after which a point of the trail disappears.</summary>
    public ParticleAmount Lifetime = 0.5f;

    /// <summary>How far a particle must fly before another point is recorded.</summary>
    public float MinDistance { get; set; } = 0.1f;

    /// <summary>A multiple of the particle's start size.</summary>
    public ParticleAmount Width = 1f;

    /// <summary>Multiplies the particle's colour.</summary>
    public Gradient? Color { get; set; }

    /// <summary>If true, the trail vanishes with its particle instead of fading.</summary>
    public bool DiesWithParticle { get; set; }
}
