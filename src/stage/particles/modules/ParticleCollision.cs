namespace Stage;

/// <summary>Lets particles bounce off the colliders of the scene, or end there. Triggers do not stop them.</summary>
[Serializable]
public sealed class ParticleCollision
{
    public bool Enabled { get; set; } = true;

    /// <summary>The mask of the layers whose colliders the particles hit.</summary>
    public int Layers { get; set; } = Physics.DefaultRaycastLayers;

    /// <summary>The fraction of its speed towards the surface with which a particle bounces off.</summary>
    public ParticleAmount Bounce = 0.5f;

    /// <summary>The fraction of its speed along the surface that a particle loses in a hit.</summary>
    public ParticleAmount Friction;

    /// <summary>The fraction of its lifetime that a hit takes. With 1, a particle dies where it hits.</summary>
    public ParticleAmount LifetimeLoss;

    /// <summary>A particle that leaves a hit slower than this dies, in units per second.</summary>
    public float MinSpeed { get; set; }

    /// <summary>The radius with which a particle hits, as a multiple of half its size.</summary>
    public float RadiusScale { get; set; } = 1f;
}
