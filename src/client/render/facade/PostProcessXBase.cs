using Stage.Graphics;

namespace PostProcessingX;

/// <summary>
/// Holds the settings of one screen effect for one camera. It writes them into the effect's component in the camera's
/// volume, and switches that component on and off.
/// </summary>
public abstract class PostProcessXBase(EImageEffectType m_Type)
{
    /// <summary>The effect is wanted, so the holder is stepped every frame.</summary>
    public bool Apply;

    protected Camera? m_TargetCam;
    protected Volume? m_PostProcessVolume;

    private int enabledIn = -1;
    private int depthTextureRequests;
    private bool hadDepthTexture;

    public EImageEffectType GetPPXType() => m_Type;

    public void SetTargetCamera(Camera? camera) => m_TargetCam = camera;

    public void SetPostProcessVolume(Volume? volume) => m_PostProcessVolume = volume;

    /// <summary>Takes the values and runs the first step at once, whatever the quality tier.</summary>
    public void Enable(object?[]? values)
    {
        Apply = true;
        ApplySettings();
        if (values is not null)
            SetParams(new(values));
        enabledIn = -1;
        Update();
        enabledIn = Time.FrameCount;
    }

    public virtual void Disable()
    {
        Apply = false;
        Update();
        DisableSettings();
    }

    /// <summary>
    /// Advances the holder's animation by one frame and applies the settings. In the frame of <see cref="Enable"/> that
    /// has been done, and a second step would make the effect begin with a jump.
    /// </summary>
    public void Update()
    {
        if (enabledIn != Time.FrameCount)
            Animate();
        ApplySettings();
    }

    /// <summary>If true, the holder is not stepped on the current quality tier.</summary>
    public virtual bool InvalidOnQualityX() => false;

    /// <summary>Makes the camera produce a depth texture, until each call has been matched by a reset.</summary>
    public void SetCameraDepthTextureMode()
    {
        if (m_TargetCam == null || depthTextureRequests++ > 0)
            return;
        hadDepthTexture = m_TargetCam.NeedsDepthTexture;
        m_TargetCam.NeedsDepthTexture = true;
    }

    public void ResetCameraDepthTextureMode()
    {
        if (depthTextureRequests > 0 && --depthTextureRequests == 0 && m_TargetCam != null)
            m_TargetCam.NeedsDepthTexture = hadDepthTexture;
    }

    /// <summary>
    /// Draws the effect with the holder's settings from one texture into another, without a camera or a volume. If that
    /// is not possible, it copies the source and returns false.
    /// </summary>
    public abstract bool PostProcessing(Texture source, RenderTexture destination);

    public virtual void OnDispose()
    {
        while (depthTextureRequests > 0)
            ResetCameraDepthTextureMode();
        m_TargetCam = null;
    }

    protected abstract void SetParams(EffectValues values);

    protected virtual void Animate() { }

    protected abstract void ApplySettings();

    protected abstract void DisableSettings();
}
