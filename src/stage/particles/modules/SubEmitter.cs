namespace Stage;

/// <summary>When a particle starts another system.</summary>
public enum SubEmitterStart
{
    /// <summary>
    /// From its birth on, for as long as it lives: the other system emits by its rates and bursts, like a tail of smoke.
    /// </summary>
    Birth,

    /// <summary>When it hits a collider. As on death, the other system emits all its bursts at once.</summary>
    Hit,
    Death,

    /// <summary>Only when <see cref="ParticleSystem.StartSubEmitter"/> is called.</summary>
    Call,
}

/// <summary>What the particles of a sub-emitter take over from the particle that started them.</summary>
[Flags]
public enum SubEmitterInherit
{
    None = 0,

    /// <summary>Their start colour is multiplied by its start colour.</summary>
    Color = 1,

    /// <summary>Their size is multiplied by its start size.</summary>
    Size = 2,
    Rotation = 4,
}

/// <summary>
/// Another particle system, which emits where the particles of this one are. It does not emit by itself as long as it is
/// named here.
/// </summary>
[Serializable]
public sealed class SubEmitter
{
    public ParticleSystem? Emitter { get; set; }
    public SubEmitterStart Start { get; set; }

    /// <summary>The fraction of the particles that start it.</summary>
    public float Chance { get; set; } = 1f;
    public SubEmitterInherit Inherits { get; set; }
}
