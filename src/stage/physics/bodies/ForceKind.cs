namespace Stage;

/// <summary>How the vector that is given to a rigid body is applied.</summary>
public enum ForceKind
{
    /// <summary>In newtons, for the length of the next step.</summary>
    Force = 0,

    /// <summary>In newton seconds, at once.</summary>
    Impulse = 1,

    /// <summary>In metres per second, at once and whatever the mass.</summary>
    VelocityChange = 2,

    /// <summary>In metres per second squared, for the length of the next step and whatever the mass.</summary>
    Acceleration = 5,
}
