using OrxPostProcess;
using Stage.Graphics;
using Stage.UI;

/// <summary>
/// Shows the blurred scene in a view's background image. Enabling a controller switches the game camera's menu blur on,
/// and disabling any controller switches it off for all of them.
/// </summary>
public class UIBlurController : ScriptComponent
{
    private const string GAME_CAMERA = "GameCamera";

    private RenderTexture? m_BlurRT;
    private MenuBlur3? m_MenuBlur;
    private Volume? m_Volume;
    private float m_LastColorRange;

    /// <summary>The background. Its material needs a shader such as "UI/BlurBackground".</summary>
    public Image? m_Image;
    public float m_ColorRange = 1f;

    /// <summary>The object that has the post-processing volume on it or below it. Defaults to "GameCamera".</summary>
    public SceneObject? m_CameraRoot;

    protected override void WhenEnabled()
    {
        if (m_CameraRoot == null)
            m_CameraRoot = SceneObject.Find(GAME_CAMERA);
        if (m_CameraRoot == null)
            return;
        m_Volume = m_CameraRoot.GetComponentInChildren<Volume>(true);
        SetBlurActive(true);
    }

    protected override void WhenDisabled()
    {
        m_BlurRT = null;
        SetBlurActive(false);
    }

    private void SetBlurActive(bool active)
    {
        if (m_Volume != null && m_Volume.Profile is var profile && profile != null && profile.TryGet(out m_MenuBlur))
            m_MenuBlur.Active = active;
    }

    protected override void EachFrame()
    {
        if (m_Image == null || m_Image.Material == null)
            return;
        bool hasNewBuffer = m_BlurRT == null && m_MenuBlur != null && m_MenuBlur.m_Buffer != null;
        if (!hasNewBuffer && m_ColorRange == m_LastColorRange)
            return;
        if (hasNewBuffer)
            m_BlurRT = m_MenuBlur!.m_Buffer;
        m_LastColorRange = m_ColorRange;
        Apply(m_Image.Material);
        // Under a mask, a stencil variant of the material is drawn, so update that too.
        if (m_Image.IsActive())
            Apply(m_Image.MaterialForRendering!);
    }

    private void Apply(SceneMaterial material)
    {
        if (m_BlurRT != null)
            material.SetTexture("_BlurMap", m_BlurRT);
        material.SetFloat("_ColorRange", m_ColorRange);
    }
}
