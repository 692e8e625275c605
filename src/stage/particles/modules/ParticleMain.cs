namespace Stage;

/// <summary>The space in which particles are simulated.</summary>
public enum ParticleSpace
{
    /// <summary>Particles move with their object.</summary>
    Local,

    /// <summary>Particles stay behind when their object moves.</summary>
    World,
}

/// <summary>Which scale applies to a particle system.</summary>
public enum ParticleScaling
{
    /// <summary>The object's scale and that of all its parents.</summary>
    Hierarchy,

    /// <summary>Only the object's own scale.</summary>
    Local,

    /// <summary>The whole hierarchy's scale, but only for where particles are born.</summary>
    Shape,
}

/// <summary>The timing of a particle system and the values with which its particles are born.</summary>
[Serializable]
public sealed class ParticleMain
{
    private const int ParticleLimit = 100_000;

    /// <summary>The seconds for which the system emits, or the length of one cycle if it loops.</summary>
    public float Duration
    {
        get;
        set => field = value > 0.05f ? MathF.Min(value, 100_000f) : 0.05f;
    } = 5f;
    public bool Loop { get; set; } = true;

    /// <summary>Makes a looping system start as if it had already run for one cycle.</summary>
    public bool Prewarm { get; set; }

    /// <summary>Plays the system whenever its object becomes active.</summary>
    public bool PlayOnWake { get; set; } = true;

    /// <summary>The seconds between playing and the start of the first cycle.</summary>
    public ParticleAmount Delay;
    public ParticleAmount Lifetime = 5f;
    public ParticleAmount Speed = 5f;

    /// <summary>The size in world units, or only the width if <see cref="SeparateSizes"/> is true.</summary>
    public ParticleAmount Size = 1f;
    public ParticleAmount SizeY = 1f;
    public ParticleAmount SizeZ = 1f;
    public bool SeparateSizes { get; set; }

    /// <summary>Multiplies the start size on all axes.</summary>
    public float SizeMultiplier { get; set; } = 1f;

    /// <summary>
    /// The rotation around z in degrees, clockwise as seen. The x and y rotations apply to meshes only.
    /// </summary>
    public ParticleAmount Rotation;
    public ParticleAmount RotationX;
    public ParticleAmount RotationY;
    public Color Color { get; set; } = Color.White;

    /// <summary>If set, each particle's colour is multiplied by a random point of this gradient.</summary>
    public Gradient? RandomColor { get; set; }

    /// <summary>
    /// The downward acceleration as a multiple of Earth's gravity. Negative values make particles rise.
    /// </summary>
    public float Gravity { get; set; }

    /// <summary>The fraction of the emitter's velocity that particles born in world space receive.</summary>
    public float InheritVelocity { get; set; }
    public ParticleSpace Space { get; set; }
    public ParticleScaling Scaling { get; set; }

    /// <summary>Multiplies the passage of time; zero freezes the system.</summary>
    public float SimulationSpeed { get; set; } = 1f;
    public bool UseUnscaledTime { get; set; }

    /// <summary>No particle is born while this many are alive. Negative values count as zero.</summary>
    public int MaxParticles
    {
        get;
        set => field = Math.Clamp(value, 0, ParticleLimit);
    } = 1000;
}
