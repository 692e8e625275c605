namespace Stage.Particles;

/// <summary>Names the independent random values that are derived from one particle's seed.</summary>
internal enum RandomChannel : uint
{
    Size = 1,
    VelocityX,
    VelocityY,
    VelocityZ,
    ForceX,
    ForceY,
    ForceZ,
    SpinX,
    SpinY,
    SpinZ,
    Orbit,
    Drag,
    Noise,
    Frame,

    /// <summary>The first of eight, one for each component of the two custom data streams.</summary>
    CustomData,
    Bounce = CustomData + 8,
    Friction,
    LifetimeLoss,
    Rate,
    RateOverDistance,
    Wind,
    EmitterVelocity,
    SpeedSize,
    SpeedSpin,
    Trail,
    TrailLifetime,
    Light,

    /// <summary>The first of as many as the system has sub-emitters.</summary>
    SubEmitter,
}

/// <summary>A small seeded random number generator, whose sequence is the same on every machine.</summary>
internal struct ParticleRandom(uint seed)
{
    private const uint GoldenRatio = 0x9E3779B9;

    private uint state = Hash(seed);

    public uint NextSeed() => Hash(state += GoldenRatio);

    /// <summary>Returns a value from 0 up to, but not including, 1.</summary>
    public float Next() => Fraction(NextSeed());

    public int Next(int count) => (int)((ulong)NextSeed() * (uint)count >> 32);

    public Vector3 OnSphere()
    {
        float z = Next() * 2f - 1f;
        float radius = MathF.Sqrt(1f - z * z);
        var (sin, cos) = MathF.SinCos(Next() * MathF.Tau);
        return new(cos * radius, sin * radius, z);
    }

    public static float Of(uint seed, RandomChannel channel) => Fraction(Hash(seed + (uint)channel * GoldenRatio));

    private static float Fraction(uint bits) => (bits >> 8) * (1f / (1 << 24));

    private static uint Hash(uint x)
    {
        x = (x ^ x >> 16) * 0x7FEB352D;
        x = (x ^ x >> 15) * 0x846CA68B;
        return x ^ x >> 16;
    }
}
