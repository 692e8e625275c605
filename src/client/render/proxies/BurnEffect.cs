using OrxPostProcess;
using Stage.Graphics;
using Tweening;

namespace StageStandardAssets.ImageEffects;

/// <summary>Drives <see cref="BurnEffect3"/>, whose parameters explain these fields.</summary>
public class BurnEffect : PostProcessProxyBase
{
    /// <summary>Scripts may set it, but it has no effect.</summary>
    public string BurnShaderName = "BurnEffect";
    public float BurnAmount;
    public float LineWidth;
    public float _Alpha;
    public Color FirstColor = Color.Red;
    public Color SecondColor = Color.Yellow;
    public Texture? BurnTex;
    public float StandingTime = 0.5f;
    public float AnimationDuration = 1f;

    /// <summary>
    /// Burns the screen away, keeps it covered for the standing time and one more duration, and switches off.
    /// </summary>
    /// <param name="callback">Called as soon as the screen is covered.</param>
    public void ShowHide(TweenCallback? callback)
    {
        Burn(0f); // a frame is drawn before the first step
        Enabled = true;
        Notify(callback, AnimationDuration);
        Ramp(0f, 1f, AnimationDuration, Burn)
            .SetEase(Ease.Linear)
            .OnComplete(() =>
                Ramp(0f, 0f, AnimationDuration, alpha => _Alpha = alpha).SetDelay(StandingTime).OnComplete(Hide)
            );
    }

    protected override VolumeComponent? GetSettings() => m_PostProcessVolume.FindEffect<BurnEffect3>();

    protected override void Write(VolumeComponent settings)
    {
        var burn = (BurnEffect3)settings;
        burn.BurnAmount.Override(BurnAmount);
        burn.LineWidth.Override(LineWidth);
        burn.Alpha.Override(_Alpha);
        burn.FirstColor.Override(FirstColor);
        burn.SecondColor.Override(SecondColor);
        burn.BurnTex.Override(BurnTex);
    }

    private void Burn(float amount)
    {
        BurnAmount = amount;
        LineWidth = 0.1f * amount + 0.1f;
    }
}
