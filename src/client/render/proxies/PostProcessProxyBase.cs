using Stage.Graphics;
using Tweening;

/// <summary>
/// A component that stands for one screen effect of the scene's first volume. While it is enabled it keeps the effect
/// on and writes its own fields into it every frame.
/// </summary>
public class PostProcessProxyBase : ScriptComponent, IImageEffect
{
    protected Volume? m_PostProcessVolume;

    /// <summary>Returns null if there is no volume, or its profile lacks the effect.</summary>
    protected virtual VolumeComponent? GetSettings() => null;

    /// <summary>Writes this component's fields into the effect that <see cref="GetSettings"/> returned.</summary>
    protected virtual void Write(VolumeComponent settings) { }

    protected override void WhenEnabled()
    {
        InitVolume();
        ApplySettings();
    }

    protected override void WhenDisabled() => DisableSettings();

    protected override void EachFrame() => ApplySettings();

    /// <summary>Starts a tween that ends with this component, should that be destroyed first.</summary>
    protected Tween Ramp(float from, float to, float seconds, TweenSetter<float> set) =>
        Tweens.To(set, from, to, seconds).SetTarget(this);

    /// <summary>
    /// Calls a script's callback, if there is one. An error in it must not leave the effect on the screen.
    /// </summary>
    protected static void Notify(TweenCallback? callback) => DebugLog.Guard(() => callback?.Invoke());

    protected void Hide() => Enabled = false;

    private void InitVolume() => m_PostProcessVolume = FindOne<Volume>();

    private void ApplySettings()
    {
        VolumeComponent? settings = GetSettings();
        if (settings == null)
            return;
        settings.Active = true;
        Write(settings);
    }

    private void DisableSettings()
    {
        VolumeComponent? settings = GetSettings();
        if (settings != null)
            settings.Active = false;
    }
}
