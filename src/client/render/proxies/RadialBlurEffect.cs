using OrxPostProcess;
using Stage.Graphics;
using Tweening;

namespace StageStandardAssets.ImageEffects;

/// <summary>Drives <see cref="RadialBlur3"/>, and plays a slow-motion impact with it.</summary>
public class RadialBlurEffect : PostProcessProxyBase
{
    private const float SlowMotion = 0.2f;

    public float blurFactor = 0.1f;
    public Vector2 blurCenter = new(0.5f, 0.5f);

    // Scripts may read and set these three, but they have no effect on the picture.
    public float lerpFactor = 0.5f;
    public int downSampleFactor = 2;
    public string radialBlurShaderName = "RadialBlurEffect";

    /// <summary>
    /// Blurs the screen, shakes the main camera and slows the game down. The time scale returns to 1 when the shake
    /// ends, or at the latest after <paramref name="df"/> seconds of game time.
    /// </summary>
    public void Run(float df)
    {
        Enabled = true;
        lerpFactor = 0f;
        // The kill callback also runs if this component is destroyed first, which must not leave the game slow.
        Tween impact = Ramp(0f, 2f, df, value => lerpFactor = value)
            .OnKill(ResumeTime)
            .OnComplete(() =>
            {
                ResumeTime();
                Ramp(2f, 0f, 0.7f * df, value => lerpFactor = value).OnComplete(Hide);
            });
        ActionProcess.CameraShake(30f, 1, 0f, 0f, 10f, () => EndSlowMotion(impact));
        Time.Scale = SlowMotion;
    }

    protected override VolumeComponent? GetSettings() => m_PostProcessVolume.FindEffect<RadialBlur3>();

    protected override void Write(VolumeComponent settings)
    {
        var blur = (RadialBlur3)settings;
        blur.Center.Override(blurCenter);
        blur.Strength.Override(blurFactor);
        blur.Vignette.Override(false);
    }

    /// <summary>The shake of an earlier impact may end while a newer one slows the game down.</summary>
    private static void EndSlowMotion(Tween impact)
    {
        if (impact.IsActive)
            ResumeTime();
    }

    private static void ResumeTime() => Time.Scale = 1f;
}
