using Stage.Particles;

namespace Stage;

/// <summary>How particles change while they live. Its curves run from 0 at birth to 1 at death.</summary>
[Serializable]
public sealed class ParticleOverLife
{
    public bool Enabled { get; set; } = true;

    /// <summary>Multiplies the start size.</summary>
    public ParticleAmount Size = 1f;

    /// <summary>Multiplies the start colour.</summary>
    public Gradient? Color { get; set; }

    /// <summary>Degrees per second around z. The x and y spins apply to meshes only.</summary>
    public ParticleAmount Spin;
    public ParticleAmount SpinX;
    public ParticleAmount SpinY;

    /// <summary>A velocity that is added to the particle's own, along the axes of <see cref="Space"/>.</summary>
    public ParticleAmount VelocityX;
    public ParticleAmount VelocityY;
    public ParticleAmount VelocityZ;

    /// <summary>An acceleration along the axes of <see cref="Space"/>.</summary>
    public ParticleAmount ForceX;
    public ParticleAmount ForceY;
    public ParticleAmount ForceZ;
    public ParticleSpace Space { get; set; }

    /// <summary>Degrees per second at which particles circle the object's y axis.</summary>
    public ParticleAmount Orbit;

    /// <summary>Air resistance: a drag of d leaves e^-d of the velocity after one second.</summary>
    public ParticleAmount Drag;

    /// <summary>
    /// How quickly the winds of <see cref="WindField"/>s carry particles along: after one second, a wind of w leaves e^-w
    /// of the difference between its velocity and the particle's.
    /// </summary>
    public ParticleAmount Wind;

    /// <summary>The fraction of the object's own velocity with which it drags particles in world space along.</summary>
    public ParticleAmount EmitterVelocity;

    internal bool HasVelocity => Enabled && !(VelocityX.IsZero && VelocityY.IsZero && VelocityZ.IsZero);
    internal bool HasForce => Enabled && !(ForceX.IsZero && ForceY.IsZero && ForceZ.IsZero);
    internal bool HasSpin => Enabled && !(SpinX.IsZero && SpinY.IsZero && Spin.IsZero);

    internal Vector3 VelocityAt(float age, uint seed) =>
        new(
            VelocityX.For(age, seed, RandomChannel.VelocityX),
            VelocityY.For(age, seed, RandomChannel.VelocityY),
            VelocityZ.For(age, seed, RandomChannel.VelocityZ)
        );

    internal Vector3 ForceAt(float age, uint seed) =>
        new(
            ForceX.For(age, seed, RandomChannel.ForceX),
            ForceY.For(age, seed, RandomChannel.ForceY),
            ForceZ.For(age, seed, RandomChannel.ForceZ)
        );

    internal Vector3 SpinAt(float age, uint seed) =>
        new(
            SpinX.For(age, seed, RandomChannel.SpinX),
            SpinY.For(age, seed, RandomChannel.SpinY),
            Spin.For(age, seed, RandomChannel.SpinZ)
        );
}
