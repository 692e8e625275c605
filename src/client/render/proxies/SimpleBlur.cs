using OrxPostProcess;
using Stage.Graphics;
using Tweening;

/// <summary>Blurs the screen in and out around a script's callback, to hide a change of the scene.</summary>
public class SimpleBlur : PostProcessProxyBase
{
    /// <summary>Scripts may set it, but it has no effect.</summary>
    public string BlurBoxShaderName = "SimpleBlur";
    public float BlurSize = 0.5f;
    public int Iteration = 2;

    /// <summary>The seconds at full blur.</summary>
    public float StandingTime = 0.5f;

    /// <summary>The blur size when hidden (x) and when fully shown (y).</summary>
    public Vector2 Minimax = new(0f, 2.5f);

    /// <summary>The seconds of each of the two ramps.</summary>
    public float AnimationDuration = 1f;

    /// <summary>
    /// How much of the blur lies over the sharp frame. Even the weakest blur is far softer than none, so it sets in with
    /// the ramps.
    /// </summary>
    private float amount = 1f;

    /// <param name="callback">Called when the blur is full.</param>
    public void ShowHide(TweenCallback? callback)
    {
        SetProgress(0f); // a frame is drawn before the first step
        Enabled = true;
        Notify(callback, AnimationDuration);
        Ramp(0f, 1f, AnimationDuration, SetProgress)
            .OnComplete(() => Ramp(1f, 0f, AnimationDuration, SetProgress).SetDelay(StandingTime).OnComplete(Hide));
    }

    private void SetProgress(float progress)
    {
        BlurSize = Maths.Lerp(Minimax.X, Minimax.Y, progress);
        amount = Maths.Clamp01(progress * 2f);
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        amount = 1f;
    }

    protected override VolumeComponent? GetSettings() => m_PostProcessVolume.FindEffect<GaussianBlur3>();

    protected override void Write(VolumeComponent settings)
    {
        var blur = (GaussianBlur3)settings;
        blur.Strength.Override(BlurSize / 2.5f);
        blur.Amount.Override(amount);
        blur.Passes.Override(Iteration);
        blur.Downscaling.Override(8f);
    }
}
