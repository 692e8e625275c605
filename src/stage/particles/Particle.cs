namespace Stage;

/// <summary>One live particle. Its position and velocity are in the system's simulation space.</summary>
public struct Particle
{
    public Vector3 Position;

    /// <summary>Does not include what the over-life velocity, orbit and noise add.</summary>
    public Vector3 Velocity;

    /// <summary>In seconds. A particle with none left is removed in the next step.</summary>
    public float RemainingLifetime;
    public float StartLifetime;
    public Vector3 StartSize;

    /// <summary>Euler angles in degrees. Flat particles use only z.</summary>
    public Vector3 Rotation;
    public Color32 StartColor;

    /// <summary>Decides which values this particle takes from the ranges of the over-life modules.</summary>
    public uint RandomSeed;

    /// <summary>The fraction of its life that has passed.</summary>
    public readonly float Age => RemainingLifetime < StartLifetime ? 1f - RemainingLifetime / StartLifetime : 0f;
}
