namespace Stage.Animation;

/// <summary>
/// Keeps NaN and infinity from scripts out of times and weights, from where they would spread to the scene.
/// </summary>
internal static class Sanitize
{
    /// <summary>Clamps between 0 and 1. NaN gives 0.</summary>
    public static float Weight(float value) => value > 0f ? MathF.Min(value, 1f) : 0f;

    public static float Finite(float value, float fallback = 0f) => float.IsFinite(value) ? value : fallback;

    public static double Finite(double value, double fallback = 0) => double.IsFinite(value) ? value : fallback;
}
