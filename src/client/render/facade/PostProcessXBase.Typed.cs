using Stage.Graphics;

namespace PostProcessingX;

/// <summary>The holder of an effect whose volume component is of class <typeparamref name="T"/>.</summary>
public abstract class PostProcessXBase<T>(EImageEffectType type) : PostProcessXBase(type)
    where T : VolumeComponent
{
    /// <summary>Returns null if the camera has no volume, or its profile lacks the effect.</summary>
    protected T? GetSettings() => m_PostProcessVolume.FindEffect<T>();

    protected override void ApplySettings()
    {
        T? settings = GetSettings();
        if (settings == null)
            return;
        settings.Active = true;
        Write(settings);
    }

    protected override void DisableSettings()
    {
        T? settings = GetSettings();
        if (settings != null)
            settings.Active = false;
    }

    protected abstract void Write(T settings);
}
