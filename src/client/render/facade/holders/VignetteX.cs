using QualityX;
using Stage.Graphics;

namespace PostProcessingX;

/// <summary>Sets the intensity of the camera's vignette. A vignette of the profile's own returns afterwards.</summary>
[Serializable]
public sealed class VignetteX() : PostProcessXBase<Vignette>(EImageEffectType.VignetteX)
{
    public float Intensity;

    /// <summary>The component that was changed, as it was before.</summary>
    private (Vignette Settings, float Intensity, bool IsOverridden, bool Active)? backup;

    /// <summary>The tier when the component was backed up. Each tier has or has not a vignette.</summary>
    private QualityXLevel backupTier;

    protected override void SetParams(EffectValues values) => Intensity = values.Number(0, Intensity);

    protected override void ApplySettings()
    {
        Vignette? settings = GetSettings();
        if (settings != null && backup?.Settings != settings)
        {
            backup = (settings, settings.Intensity, settings.Intensity.IsOverridden, settings.Active);
            backupTier = QualitySettingX.Instance.Quality;
        }
        base.ApplySettings();
    }

    protected override void DisableSettings()
    {
        if (backup is var (settings, intensity, isOverridden, active) && settings != null)
        {
            settings.Intensity.Override(intensity);
            settings.Intensity.IsOverridden = isOverridden;
            bool isFromTier = backupTier != QualitySettingX.Instance.Quality && m_TargetCam == Camera.Main;
            settings.Active = (isFromTier ? QualitySettingX.Instance.HasVignette : active) && isOverridden;
        }
        backup = null;
    }

    protected override void Write(Vignette settings) => settings.Intensity.Override(Intensity);
}
