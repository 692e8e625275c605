using OrxPostProcess;
using Stage.Graphics;
using Tweening;

namespace StageStandardAssets.ImageEffects;

/// <summary>Drives <see cref="WaterWaveEffect3"/>, whose parameters explain these fields.</summary>
public class WaterWaveEffect : PostProcessProxyBase
{
    public float distanceFactor = 60f;
    public float timeFactor = -30f;
    public float totalFactor = 1f;
    public float waveWidth = 0.3f;
    public float progress;

    /// <summary>Scripts may set it, but it has no effect.</summary>
    public float StandingTime = 0.5f;

    /// <summary>The progress at the start (x) and at the end (y) of <see cref="ShowHide"/>.</summary>
    public Vector2 Minimax = new(0f, 1.5f);
    public float AnimationDuration = 1f;

    /// <param name="callback">Called when the ripples have passed and the effect is off again.</param>
    public void ShowHide(TweenCallback? callback)
    {
        progress = Minimax.X; // a frame is drawn before the first step
        Enabled = true;
        Ramp(Minimax.X, Minimax.Y, AnimationDuration, value => progress = value).OnComplete(Hide);
        Notify(callback, AnimationDuration);
    }

    protected override VolumeComponent? GetSettings() => m_PostProcessVolume.FindEffect<WaterWaveEffect3>();

    protected override void Write(VolumeComponent settings)
    {
        var wave = (WaterWaveEffect3)settings;
        wave.m_DistanceFactor.Override(distanceFactor);
        wave.m_TimeFactor.Override(timeFactor / MathF.Tau);
        wave.m_TotalFactor.Override(totalFactor);
        wave.m_WaveWidth.Override(waveWidth);
        wave.m_Progress.Override(progress);
    }
}
