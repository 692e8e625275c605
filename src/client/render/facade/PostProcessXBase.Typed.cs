/*
 * Ties a camera's switchable effect to a typed volume component, in two ways. ApplySettings and
 * DisableSettings act on the component in the volume's profile, while PostProcessing draws with a
 * component and material owned by this holder. Both ways take their values from Write, which
 * subclasses supply.
 */
using OrxPostProcess;
using Stage.Graphics;

namespace PostProcessingX;

/// <summary>The holder of an effect whose volume component is of class <typeparamref name="T"/>.</summary>
public abstract class PostProcessXBase<T>(EImageEffectType type) : PostProcessXBase(type)
    where T : VolumeComponent, new()
{
    // What PostProcessing draws with. Both are made on first use.
    private SceneMaterial? material;
    private T? ownEffect;
    private bool hasHinted;

    public override bool PostProcessing(Texture source, RenderTexture destination)
    {
        if (ownEffect == null)
            ownEffect = new();
        // The support check must run first, since it creates the material that RenderDirectly is
        // given. Write precedes IsActive, which judges the values just written. In all other cases
        // the source is copied unchanged.
        if (ownEffect is ScreenEffect effect && !EarlyOutIfNotSupported(effect))
        {
            Write(ownEffect);
            if (effect.IsActive())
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
        {
            HintAtProfile();
            return;
        }
        settings.Active = true;
        Write(settings);
    }

    /// <summary>
    /// Only the flag is cleared; the written values stay in the profile's component.
    /// </summary>
    protected override void DisableSettings()
    {
        T? settings = GetSettings();
        if (settings != null)
            settings.Active = false;
    }

    protected abstract void Write(T settings);

    /// <summary>
    /// Hints once per holder, and only if a profile exists but lacks the effect.
    /// </summary>
    private void HintAtProfile()
    {
        if (!Apply || hasHinted || m_PostProcessVolume == null || m_PostProcessVolume.Profile == null)
            return;
        hasHinted = true;
        DebugLog.Hint(
            $"{GetPPXType()} does not show, because the profile of {m_PostProcessVolume.Name} has no {typeof(T).Name}."
        );
    }

    /// <summary>
    /// Returns true if there is no material. Creation is then tried again on the next call.
    /// </summary>
    private bool EarlyOutIfNotSupported(ScreenEffect effect)
    {
        if (material == null)
            material = effect.CreateMaterial();
        return material == null;
    }
}
