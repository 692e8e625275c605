namespace Stage;

/// <summary>A number of particles that are born at once, at a time within each cycle.</summary>
public struct ParticleBurst(float time, ParticleAmount count, int repeats = 0, float interval = 0f)
{
    public float Time = time;
    public ParticleAmount Count = count;

    /// <summary>How many more times the burst fires after the first, <see cref="Interval"/> seconds apart.</summary>
    public int Repeats = repeats;
    public float Interval = interval;

    /// <summary>Finds the burst's next firing from one time up to, but not including, another.</summary>
    /// <param name="index">The number of the last one that was found. Begin with -1.</param>
    internal readonly bool FindNext(float from, float to, ref int index, out float at)
    {
        const float minInterval = 0.01f;
        float interval = MathF.Max(Interval, minInterval);
        index = Math.Max(index + 1, (int)MathF.Max(0f, MathF.Floor((from - Time) / interval)));
        at = Time + index * interval;
        if (at < from)
            at = Time + ++index * interval;
        return at >= from && at < to && index <= Math.Max(0, Repeats);
    }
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
