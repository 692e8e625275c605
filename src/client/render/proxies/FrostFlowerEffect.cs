using OrxPostProcess;
using Stage.Graphics;
using Tweening;
using VQ.Manager;

namespace StageStandardAssets.ImageEffects;

/// <summary>Drives <see cref="FrostFlowerEffect3"/>, whose parameters explain these fields.</summary>
public class FrostFlowerEffect : PostProcessProxyBase
{
    public string BumpMapName = "FrostFlower_Normal";
    public string AddtionTexName = "FrostFlower_Texture";

    /// <summary>Templates may set it, but it has no effect.</summary>
    public string FFShaderName = "FrostFlowerEffect";
    public float LightIntensity;
    public float NormalIntensity;
    public float AddtionIntensity = 1f;
    public float Range = 1f;
    public float StandingTime = 0.5f;
    public float AnimationDuration = 1f;

    private Texture2D? bumpMap;
    private Texture2D? additionTexture;

    /// <summary>Freezes the screen over, and after the standing time thaws it, beginning with a flash.</summary>
    /// <param name="callback">Called when the frost is full.</param>
    public void ShowHide(TweenCallback? callback)
    {
        Freeze(0f); // a frame is drawn before the first step
        Enabled = true;
        Notify(callback, AnimationDuration);
        Ramp(0f, 1f, AnimationDuration, Freeze)
            .SetEase(Ease.OutCirc)
            .OnComplete(() => Ramp(1f, 0f, AnimationDuration, Thaw).SetDelay(StandingTime).OnComplete(Hide));
    }

    protected override void WhenEnabled()
    {
        if (bumpMap == null)
            bumpMap = VQ_ResourceManager.LoadAsset<Texture2D>(BumpMapName);
        if (additionTexture == null)
            additionTexture = VQ_ResourceManager.LoadAsset<Texture2D>(AddtionTexName);
        base.WhenEnabled();
    }

    protected override VolumeComponent? GetSettings() => m_PostProcessVolume.FindEffect<FrostFlowerEffect3>();

    protected override void Write(VolumeComponent settings)
    {
        var frost = (FrostFlowerEffect3)settings;
        frost.LightIntensity.Override(LightIntensity);
        frost.NormalIntensity.Override(NormalIntensity);
        frost.AddtionIntensity.Override(AddtionIntensity);
        frost.Range.Override(Range);
        frost.BumpMapTex.Override(bumpMap);
        frost.AddtionTex.Override(additionTexture);
    }

    private void Freeze(float amount)
    {
        LightIntensity = -0.5f * amount;
        NormalIntensity = 0.5f * amount;
        AddtionIntensity = Range = amount;
    }

    private void Thaw(float left) => LightIntensity = NormalIntensity = AddtionIntensity = left;
}
