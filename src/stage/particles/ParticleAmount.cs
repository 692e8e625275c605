using Stage.Particles;

namespace Stage;

/// <summary>
/// A number in a particle module: a constant or a random value from a range, optionally multiplied by a curve. Content
/// writes it as a number, as [least, most], or as a curve.
/// </summary>
public struct ParticleAmount
{
    /// <summary>The lower end of the range. It is used only while <see cref="IsRandom"/> is true.</summary>
    public float Min;

    /// <summary>The upper end of the range, and also the constant.</summary>
    public float Max;
    public bool IsRandom;

    /// <summary>
    /// Runs from 0 to 1 over the system's duration for start values, and over a particle's life otherwise.
    /// </summary>
    public AnimationCurve? Curve;

    public ParticleAmount(float constant) => (Min, Max) = (constant, constant);

    public ParticleAmount(float min, float max)
    {
        (Min, Max) = (min, max);
        IsRandom = true;
    }

    public ParticleAmount(AnimationCurve curve, float scale = 1f)
        : this(scale) => Curve = curve;

    /// <summary>Another name for <see cref="Max"/>.</summary>
    public float Constant
    {
        readonly get => Max;
        set => Max = value;
    }

    public static implicit operator ParticleAmount(float constant) => new(constant);

    /// <param name="random">Picks a value from the range: 0 for the lower end, 1 for the upper.</param>
    public readonly float Evaluate(float time, float random = 1f)
    {
        float value = IsRandom ? Min + (Max - Min) * random : Max;
        return Curve is null ? value : value * Curve.Evaluate(time);
    }

    /// <summary>Evaluates it with a random value that is the same throughout a particle's life.</summary>
    internal readonly float For(float age, uint seed, RandomChannel channel) =>
        Curve is null ? Pick(seed, channel) : Pick(seed, channel) * Curve.Evaluate(age);

    /// <summary>Returns a particle's value from the range, without the curve.</summary>
    internal readonly float Pick(uint seed, RandomChannel channel) =>
        IsRandom ? Min + (Max - Min) * ParticleRandom.Of(seed, channel) : Max;

    internal readonly bool IsZero => Max == 0f && (!IsRandom || Min == 0f);

    /// <summary>An estimate of the largest absolute value, for bounding boxes.</summary>
    internal readonly float Peak
    {
        get
        {
            const int samples = 16;
            float peak = Curve is null ? 1f : 0f;
            for (int i = 0; Curve is not null && i <= samples; i++)
                peak = MathF.Max(peak, MathF.Abs(Curve.Evaluate((float)i / samples)));
            return peak * MathF.Max(MathF.Abs(Max), IsRandom ? MathF.Abs(Min) : 0f);
        }
    }
}
