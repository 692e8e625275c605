using Stage.Graphics;
using Tweening;

/// <summary>
/// A component that stands for one screen effect of the scene's first volume. While it is enabled it keeps the effect
/// on and writes its own fields into it every frame.
/// </summary>
public class PostProcessProxyBase : ScriptComponent, IImageEffect
{
    protected Volume? m_PostProcessVolume;

    private Tween? ramp;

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

    protected override void EachFrame()
    {
        // An effect that hides a scene change loses its volume, and goes on with that of the new scene.
        if (m_PostProcessVolume == null && ramp is { IsActive: true })
            InitVolume();
        ApplySettings();
    }

    /// <summary>
    /// Starts a tween that ends with this component, should that be destroyed first. It replaces the one before, so an
    /// effect that is shown again early does not end with its first run.
    /// </summary>
    protected Tween Ramp(float from, float to, float seconds, TweenSetter<float> set)
    {
        ramp?.Kill();
        return ramp = Tweens.To(set, from, to, seconds).SetTarget(this);
    }

    /// <summary>
    /// Calls a script back after some seconds, also if the effect is shown again before. Begin it before the ramp of the
    /// same length, so that the callback can still set how the effect goes on.
    /// </summary>
    protected void Notify(TweenCallback? callback, float seconds) =>
        Tweens.To(_ => { }, 0f, 1f, seconds).SetTarget(this).OnComplete(callback);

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
