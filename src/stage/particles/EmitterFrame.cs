namespace Stage.Particles;

/// <summary>
/// The transforms between a particle system's object, its simulation space and the world, at one moment.
/// </summary>
internal readonly struct EmitterFrame
{
    /// <summary>From the object's space, scaled as the scaling mode says, to the world.</summary>
    public readonly Matrix4x4 ObjectToWorld;
    public readonly Matrix4x4 SimulationToWorld;
    public readonly Matrix4x4 WorldToSimulation;
    public readonly Matrix4x4 ObjectToSimulation;

    /// <summary>Maps the over-life velocities and forces to the simulation space.</summary>
    public readonly Matrix4x4 OverLifeToSimulation;

    /// <summary>Multiplies the particles' sizes.</summary>
    public readonly Vector3 SizeScale;

    /// <summary>
    /// Multiplies the positions at which particles are born, before <see cref="ObjectToSimulation"/>.
    /// </summary>
    public readonly Vector3 ShapeScale;

    public EmitterFrame(ParticleSystem system)
    {
        SceneNode node = system.Node;
        ParticleScaling scaling = system.Main.Scaling;
        SizeScale = scaling switch
        {
            ParticleScaling.Local => node.LocalScale,
            ParticleScaling.Shape => Vector3.One,
            _ => node.WorldScale,
        };
        ShapeScale = scaling == ParticleScaling.Shape ? node.WorldScale : Vector3.One;
        ObjectToWorld = scaling is ParticleScaling.Local or ParticleScaling.Shape
            ? Matrix4x4.Trs(node.Position, node.Rotation, SizeScale)
            : node.LocalToWorld;
        bool isWorld = system.Main.Space == ParticleSpace.World;
        SimulationToWorld = isWorld ? Matrix4x4.Identity : ObjectToWorld;
        WorldToSimulation = isWorld ? Matrix4x4.Identity : ObjectToWorld.Inverse;
        ObjectToSimulation = isWorld ? ObjectToWorld : Matrix4x4.Identity;
        OverLifeToSimulation = system.OverLife.Space == ParticleSpace.World ? WorldToSimulation : ObjectToSimulation;
    }
}
