using Stage;

namespace Tweening;

/// <summary>The easing functions. Each maps normalized time, from 0 to 1, to progress.</summary>
public static class Easing
{
    public const float UsualOvershoot = 1.70158f;

    /// <param name="overshoot">
    /// The overshoot of back eases, the amplitude of elastic ones, or the number of flashes.
    /// </param>
    /// <param name="period">The period of an elastic ease, or 0 for the default.</param>
    public static float Evaluate(Ease ease, float time, float overshoot = UsualOvershoot, float period = 0f)
    {
        if (ease is Ease.Unset)
            ease = Tweens.DefaultEase;
        if (time <= 0f)
            return 0f;
        if (time >= 1f)
            return ease is >= Ease.Flash and <= Ease.InOutFlash ? Flash(Ease.Flash, 1f, overshoot) : 1f;
        if (ease is Ease.Linear or Ease.Unset or Ease.Custom)
            return time;
        if (ease is Ease.Step)
            return 0f;
        if (ease >= Ease.Flash)
            return Flash(ease, time, overshoot);

        // Each family has three consecutive values (in, out, in-out), all derived from its "in" curve.
        var (family, side) = Math.DivRem((int)ease - 2, 3);
        return side switch
        {
            0 => In(family, time, overshoot, period, 0.3f),
            1 => 1f - In(family, 1f - time, overshoot, period, 0.3f),
            _ when time < 0.5f => In(family, time * 2f, overshoot * 1.525f, period, 0.45f) / 2f,
            _ => 1f - In(family, 2f - time * 2f, overshoot * 1.525f, period, 0.45f) / 2f,
        };
    }

    private static float In(int family, float t, float overshoot, float period, float usualPeriod) =>
        family switch
        {
            0 => 1f - MathF.Cos(t * Maths.Pi / 2f),
            <= 4 => MathF.Pow(t, family + 1),
            5 => t <= 0f ? 0f : MathF.Pow(2f, 10f * (t - 1f)),
            6 => 1f - MathF.Sqrt(MathF.Max(0f, 1f - t * t)),
            7 => Elastic(t, overshoot, period > 0f ? period : usualPeriod),
            8 => t * t * ((overshoot + 1f) * t - overshoot),
            _ => 1f - Bounce(1f - t),
        };

    private static float Elastic(float t, float amplitude, float period)
    {
        if (t is <= 0f or >= 1f)
            return t;
        amplitude = MathF.Max(1f, amplitude);
        float shift = period / (2f * Maths.Pi) * MathF.Asin(1f / amplitude);
        return -amplitude * MathF.Pow(2f, 10f * (t - 1f)) * MathF.Sin((t - 1f - shift) * 2f * Maths.Pi / period);
    }

    private static float Bounce(float t) =>
        t switch
        {
            < 1f / 2.75f => 7.5625f * t * t,
            < 2f / 2.75f => 7.5625f * (t - 1.5f / 2.75f) * (t - 1.5f / 2.75f) + 0.75f,
            < 2.5f / 2.75f => 7.5625f * (t - 2.25f / 2.75f) * (t - 2.25f / 2.75f) + 0.9375f,
            _ => 7.5625f * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f,
        };

    /// <summary>
    /// Oscillates between start and end, with an amplitude that grows (in), fades (out) or both. It ends at the start
    /// only if the number of turns is even.
    /// </summary>
    private static float Flash(Ease ease, float t, float turns)
    {
        float count = MathF.Max(1f, turns % 1f == 0f ? turns : (int)MathF.Ceiling(turns) | 1);
        float at = t * count;
        float part = at - MathF.Floor(at);
        bool back = (int)MathF.Floor(at) % 2 == 1;
        float value =
            t >= 1f ? count % 2f
            : back ? 1f - part
            : part;
        float last = count % 2f;
        return ease switch
        {
            Ease.InFlash => value * t,
            Ease.OutFlash => Maths.Lerp(value, last, t),
            Ease.InOutFlash => t < 0.5f ? value * t * 2f : Maths.Lerp(value, last, t * 2f - 1f),
            _ => value,
        };
    }
}
