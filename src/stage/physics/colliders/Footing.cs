namespace Stage.Collisions;

/// <summary>Where a character stands on a body that carries it: a kinematic one, or its parent.</summary>
internal readonly record struct Footing
{
    /// <summary>The character's position in the ground's space.</summary>
    private Vector3 OnGround { get; init; }

    /// <summary>Where the character was left, relative to its own parent.</summary>
    private Vector3 LocalPosition { get; init; }
    private int Teleports { get; init; }

    public RigidBody? Ground { get; private init; }

    /// <summary>Puts a character at its simulated position, or to where the ground below is shown, and notes the place.</summary>
    public static Footing Place(SceneNode character, Vector3 position, RigidBody? ground)
    {
        if (ground == null || !(ground.IsKinematic || character.IsChildOf(ground.Node)))
        {
            character.Position = position;
            return default;
        }
        position = ground.ToSimulated.Inverse.MultiplyPoint3x4(position);
        character.Position = position;
        return new()
        {
            Ground = ground,
            OnGround = ground.Node.InverseTransformPoint(position),
            LocalPosition = character.LocalPosition,
            Teleports = ground.CountTeleports(),
        };
    }

    /// <summary>
    /// The character's simulated position, now that the ground has moved. Where code has placed one of the two elsewhere,
    /// that is the node's.
    /// </summary>
    public Vector3 Carry(SceneNode character) =>
        Ground == null || character.LocalPosition != LocalPosition || Ground.CountTeleports() != Teleports
            ? character.Position
            : Ground.ToSimulated.MultiplyPoint3x4(Ground.Node.TransformPoint(OnGround));
}
