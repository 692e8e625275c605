using Float4 = System.Numerics.Vector4;

namespace Stage.Animation;

/// <summary>One animated value of one object in the scene: a slot in every pose of a <see cref="Rig"/>.</summary>
internal struct Channel
{
    public SceneNode Node;
    public TrackKind Kind;

    /// <summary>The node itself, or the owner of the property.</summary>
    public StageObject Target;
    public AnimatedProperty? Property;

    /// <summary>The value from before it was animated.</summary>
    public Float4 Rest;

    /// <summary>Written in every update, even while no clip animates it.</summary>
    public bool IsHeld;
    public bool WasAnimated;

    public readonly bool IsRotation => Kind is TrackKind.Rotation or TrackKind.RootRotation;

    public readonly Float4 Read() =>
        Kind switch
        {
            TrackKind.Position => Node.LocalPosition.ToFloat4(),
            TrackKind.Rotation => Node.LocalRotation.ToFloat4(),
            TrackKind.Scale => Node.LocalScale.ToFloat4(),
            _ => new(Property!.Get(Target), 0, 0, 0),
        };

    public readonly void Write(Float4 value)
    {
        if (Target == null)
            return;
        switch (Kind)
        {
            case TrackKind.Position:
                Node.LocalPosition = value.ToVector();
                break;
            case TrackKind.Rotation:
                Node.LocalRotation = value.ToRotation();
                break;
            case TrackKind.Scale:
                Node.LocalScale = value.ToVector();
                break;
            default:
                Property!.Set(Target, value.X);
                break;
        }
    }
}
