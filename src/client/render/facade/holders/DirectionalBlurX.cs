using OrxPostProcess;

namespace PostProcessingX;

/// <summary>Holds the settings of <see cref="DirectionalBlur3"/>.</summary>
[Serializable]
public sealed class DirectionalBlurX() : PostProcessXBase<DirectionalBlur3>(EImageEffectType.DirectionalBlurX)
{
    public float Strength = 1f;
    public float Angle;

    protected override void SetParams(EffectValues values)
    {
        Strength = values.Get(0, Strength);
        Angle = values.Get(1, Angle);
    }

    protected override void Write(DirectionalBlur3 settings)
    {
        settings.Strength.Override(Strength);
        settings.Angle.Override(Angle);
    }
}
