namespace Stage.Particles;

/// <summary>A place and moment at which a particle starts another system.</summary>
/// <param name="Count">How many particles to emit. A negative number stands for the system's bursts.</param>
/// <param name="Position">In world space, like the velocity.</param>
/// <param name="Age">How many seconds ago that was.</param>
internal readonly record struct ParticleStart(
    SubEmitter SubEmitter,
    int Count,
    Vector3 Position,
    Vector3 Velocity,
    float Age,
    Particle Parent
)
{
    /// <summary>Gives a new particle what it inherits from the one that started it.</summary>
    public void PassOn(ref Particle particle)
    {
        SubEmitterInherit inherits = SubEmitter.Inherits;
        if ((inherits & SubEmitterInherit.Color) != 0)
            particle.StartColor = ParticleMesher.Multiply(particle.StartColor, Parent.StartColor);
        if ((inherits & SubEmitterInherit.Size) != 0)
            particle.StartSize = Vector3.Scale(particle.StartSize, Parent.StartSize);
        if ((inherits & SubEmitterInherit.Rotation) != 0)
            particle.Rotation += Parent.Rotation;
    }
}
