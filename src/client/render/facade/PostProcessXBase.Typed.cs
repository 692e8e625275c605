using OrxPostProcess;
using Stage.Graphics;

namespace PostProcessingX;

/// <summary>The holder of an effect whose volume component is of class <typeparamref name="T"/>.</summary>
/// <param name="shaderName">
/// The shader for <see cref="PostProcessing"/>. It is null for an effect that only a camera's frame can show.
/// </param>
public abstract class PostProcessXBase<T>(EImageEffectType type, string? shaderName = null) : PostProcessXBase(type)
    where T : VolumeComponent, new()
{
    // What PostProcessing draws with. Both are made on first use.
    private SceneMaterial? material;
    private T? ownEffect;

    public override bool PostProcessing(Texture source, RenderTexture destination)
    {
        if (!EarlyOutIfNotSupported())
        {
            if (ownEffect == null)
                ownEffect = new();
            Write(ownEffect);
            if (ownEffect is ScreenEffect effect && effect.IsActive())
                return effect.RenderDirectly(source, destination, material!);
        }
        StageHost.Current.Graphics.Blit(source, destination);
        return false;
    }

    public override void OnDispose()
    {
        base.OnDispose();
        StageObject.Destroy(material);
        StageObject.Destroy(ownEffect);
        (material, ownEffect) = (null, null);
    }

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

    private bool EarlyOutIfNotSupported()
    {
        if (material == null && shaderName is not null)
            material = ScreenEffect.CreateMaterial(shaderName);
        return material == null;
    }
}
