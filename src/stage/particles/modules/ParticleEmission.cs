namespace Stage;

/// <summary>A number of particles that are born at once, at a time within each cycle.</summary>
public struct ParticleBurst(float time, ParticleAmount count, int repeats = 0, float interval = 0f)
{
    public float Time = time;
    public ParticleAmount Count = count;

    /// <summary>How many more times the burst fires after the first, <see cref="Interval"/> seconds apart.</summary>
    public int Repeats = repeats;
    public float Interval = interval;
}

/// <summary>When particles are born.</summary>
[Serializable]
public sealed class ParticleEmission
{
    public bool Enabled { get; set; } = true;

    /// <summary>Particles per second.</summary>
    public ParticleAmount Rate;

    /// <summary>Particles per world unit that the emitter travels.</summary>
    public ParticleAmount RateOverDistance;
    public ParticleBurst[] Bursts
    {
        get;
        set => field = value ?? [];
    } = [];
}
