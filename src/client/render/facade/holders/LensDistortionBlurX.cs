using OrxPostProcess;

namespace PostProcessingX;

/// <summary>Holds the settings of <see cref="LensDistortionBlur3"/>.</summary>
[Serializable]
public sealed class LensDistortionBlurX() : PostProcessXBase<LensDistortionBlur3>(EImageEffectType.LensDistortionBlurX)
{
    public float Distortion = 0.2f;
    public float CubicDistortion = 0.6f;
    public float Scale = 0.8f;
    public Vector2 Center = new(0.5f, 0.5f);

    protected override void SetParams(EffectValues values)
    {
        Scale = values.Get(0, Scale);
        Distortion = values.Get(1, Distortion);
        CubicDistortion = values.Get(2, CubicDistortion);
        Center = values.Get(3, Center);
    }

    protected override void Write(LensDistortionBlur3 settings)
    {
        settings.Distortion.Override(Distortion);
        settings.CubicDistortion.Override(CubicDistortion);
        settings.Scale.Override(Scale);
        settings.Center.Override(Center);
    }
}
