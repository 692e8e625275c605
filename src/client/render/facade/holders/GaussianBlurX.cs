using OrxPostProcess;

namespace PostProcessingX;

/// <summary>Holds the settings of <see cref="GaussianBlur3"/>.</summary>
[Serializable]
public sealed class GaussianBlurX() : PostProcessXBase<GaussianBlur3>(EImageEffectType.GaussianBlurX)
{
    public int Passes = 2;
    public float Downscaling = 8f;
    public float Amount = 1f;

    /// <summary>Callers may set it, but it has no effect.</summary>
    public bool UIMode;

    /// <summary>Unlike in most holders, a value that is left out goes back to a default.</summary>
    protected override void SetParams(EffectValues values)
    {
        Passes = values.Get(0, 2);
        Downscaling = values.Get(1, 16f);
        Amount = values.Get(2, 1f);
        UIMode = values.Get(3, false);
    }

    protected override void Write(GaussianBlur3 settings)
    {
        settings.Strength.Override(1f);
        settings.Passes.Override(Passes);
        settings.Downscaling.Override(Downscaling);
        settings.Amount.Override(Amount);
    }
}
