using OrxPostProcess;
using QualityX;

namespace PostProcessingX;

/// <summary>Holds the settings of <see cref="SandStorm"/>. Callers give only the intensity.</summary>
[Serializable]
public sealed class SandStormX() : PostProcessXBase<SandStorm>(EImageEffectType.SandStorm)
{
    public float Intensity;
    public string NoiseTexName = "FpmNoise4chanel";
    public Color ColorValue;
    public float Noise1Weight = 0.235f;
    public float Noise2Weight = 0.072f;
    public float Noise3Weight = 0.133f;
    public float Noise4Weight = 0.057f;
    public float XSpeed = -1.77f;
    public float YSpeed = 0.95f;

    private readonly NamedTexture noise = new();

    public override bool InvalidOnQualityX() => !QualitySettingX.Instance.IsHighOrBetter;

    protected override void SetParams(EffectValues values)
    {
        Intensity = values.Get(0, Intensity);
        noise.RetryIfMissing();
    }

    protected override void Write(SandStorm settings)
    {
        settings.Intensity.Override(Intensity);
        settings.NoiseTex.Override(noise.Get(NoiseTexName));
        settings.ColorValue.Override(ColorValue);
        settings.NoiseWeight.Override(new(Noise1Weight, Noise2Weight, Noise3Weight, Noise4Weight));
        settings.Speed.Override(new(XSpeed, YSpeed));
    }
}
