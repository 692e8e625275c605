namespace Stage;

public enum ParticleContactKind
{
    /// <summary>The particle has hit a collider.</summary>
    Hit,

    /// <summary>The particle has entered a trigger.</summary>
    Entered,

    /// <summary>The particle has left a trigger.</summary>
    Left,
}

/// <summary>A particle's hit on a collider, or its way into or out of a trigger.</summary>
/// <param name="Particle">
/// The particle just after it. To find it among the live particles, compare the random seed.
/// </param>
/// <param name="Point">In world space.</param>
/// <param name="Normal">The direction away from the surface that was hit. It is zero for triggers.</param>
public readonly record struct ParticleContact(
    ParticleContactKind Kind,
    Collider? Collider,
    Particle Particle,
    Vector3 Point,
    Vector3 Normal
);
