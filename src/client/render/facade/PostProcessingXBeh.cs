using Stage.Graphics;

namespace PostProcessingX;

/// <summary>
/// Owns a camera's effect holders and steps those that are applied. <see cref="PostProcessingXController"/> adds it to
/// the camera; a scene may also carry one, with values for the holders.
/// </summary>
public sealed class PostProcessingXBeh : ScriptComponent, IImageEffect
{
    public LensDistortionBlurX m_LensDistortionBlurX = new();
    public SandStormX m_SandStormX = new();
    public SequenceX m_SequenceX = new();
    public RadialBlurX m_RadialBlurX = new();
    public DirectionalBlurX m_DirectionalBlurX = new();
    public DecalFadeX m_DecalFadeX = new();
    public GaussianBlurX m_GaussianBlurX = new();
    public ScreenFlowX m_ScreenFlowX = new();
    public ScreenFlowSimpleX m_ScreenFlowSimpleX = new();
    public VignetteX m_VignetteX = new();
    public FastDepthOfFieldX m_FastDepthOfFieldX = new();

    /// <summary>Made on first use, because content replaces the holders after construction.</summary>
    private PostProcessXBase[] m_AllPostProcessing =>
        field ??= [
            m_SandStormX,
            m_SequenceX,
            m_DecalFadeX,
            m_ScreenFlowX,
            m_ScreenFlowSimpleX,
            m_LensDistortionBlurX,
            m_RadialBlurX,
            m_DirectionalBlurX,
            m_GaussianBlurX,
            m_VignetteX,
            m_FastDepthOfFieldX,
        ];

    /// <summary>Returns null for the types that have no holder.</summary>
    public PostProcessXBase? Find(EImageEffectType type)
    {
        foreach (PostProcessXBase holder in m_AllPostProcessing)
            if (holder.GetPPXType() == type)
                return holder;
        return null;
    }

    protected override void WhenStarted()
    {
        Camera? camera = GetComponent<Camera>();
        Volume? volume = camera != null ? GetComponentInChildren<Volume>() : null;
        foreach (PostProcessXBase holder in m_AllPostProcessing)
        {
            holder.SetTargetCamera(camera);
            holder.SetPostProcessVolume(volume);
        }
    }

    protected override void EachFrame()
    {
        foreach (PostProcessXBase holder in m_AllPostProcessing)
            if (holder.Apply && !holder.InvalidOnQualityX())
                holder.Update();
    }

    protected override void WhenDestroyed()
    {
        foreach (PostProcessXBase holder in m_AllPostProcessing)
            holder.OnDispose();
        RenderTexturePool.ReleaseAll();
    }
}
