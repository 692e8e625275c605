using OrxPostProcess;

namespace PostProcessingX;

/// <summary>Ramps the strength of <see cref="FastDepthOfField"/> to a target, and ends by itself at 0.</summary>
[Serializable]
public sealed class FastDepthOfFieldX() : PostProcessXBase<FastDepthOfField>(EImageEffectType.FastDepthOfFieldX)
{
    public float TargetStrength;

    /// <summary>The change per second. At 0 the strength jumps to the target.</summary>
    private float fadeSpeed;
    private float strength;

    protected override void SetParams(EffectValues values)
    {
        TargetStrength = Maths.Clamp01(values.Number(0, 1f));
        fadeSpeed = values.Number(1, 0f);
    }

    protected override void Animate()
    {
        strength =
            fadeSpeed > 0f ? Maths.MoveTowards(strength, TargetStrength, fadeSpeed * Time.Delta) : TargetStrength;
        if (TargetStrength <= 0f && strength <= 0f)
            Apply = false;
    }

    protected override void DisableSettings()
    {
        strength = 0f;
        ApplySettings();
    }

    protected override void Write(FastDepthOfField settings)
    {
        settings.strength.Override(strength);
        settings.Active = strength > 0f;
    }
}
