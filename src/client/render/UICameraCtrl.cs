/// <summary>
/// Sits on a UI camera. While it is enabled, the default UI material draws with its shader, and it can keep a texture
/// of the camera's size for code that composites the UI itself. The render pipeline composites the UI through a buffer
/// of its own, so this component never redirects the camera.
/// </summary>
public sealed class UICameraCtrl : ScriptComponent
{
    /// <summary>The camera's depth while the UI is composited by post-processing.</summary>
    private const float CompositeDepth = 5f;

    public Shader? m_UIShader;
    public Shader? m_UIBlitShader;

    /// <summary>The UI is drawn straight to the screen, so there is neither a texture nor compositing.</summary>
    public bool m_DirectRenderMode;
    public bool m_BlitByPostProcessing;

    private bool m_ActualBlitByPostProcessing;
    private Camera? m_Camera;
    private RenderTexture? m_RenderTex;
    private Shader? m_shaderSaved;

    public bool IsBlitByPostProcessing => m_ActualBlitByPostProcessing;

    /// <summary>Null until <see cref="CheckAndCreateRenderTex"/> has made it.</summary>
    public RenderTexture? RenderTex => m_RenderTex;

    private bool HasGameCamera => m_Camera != null && m_Camera.Kind == CameraKind.Game;

    public bool CheckSupport() =>
        m_UIShader != null && m_UIShader.IsSupported && m_UIBlitShader != null && m_UIBlitShader.IsSupported;

    public bool CheckNeedRenderTex() => HasGameCamera && IsActiveAndEnabled && !m_DirectRenderMode;

    /// <summary>Returns null if no texture is needed.</summary>
    public RenderTexture? CheckAndCreateRenderTex()
    {
        if (!CheckNeedRenderTex())
            return null;
        UpdateRenderTex();
        return m_RenderTex;
    }

    /// <summary>Replaces the texture if the camera's size has changed.</summary>
    public void UpdateRenderTex()
    {
        if (m_Camera == null)
            return;
        var (width, height) = (m_Camera.PixelWidth, m_Camera.PixelHeight);
        if (m_RenderTex != null && (m_RenderTex.Width, m_RenderTex.Height) == (width, height))
            return;
        Destroy(m_RenderTex);
        m_RenderTex = new(width, height, linear: true) { Name = "UI Buffer" };
    }

    public void EnableBlitByPostProcessing(bool enable)
    {
        if (enable == m_BlitByPostProcessing || !HasGameCamera)
            return;
        m_BlitByPostProcessing = enable;
        UpdateCompositing();
    }

    protected override void WhenEnabled()
    {
        if (!CheckSupport())
        {
            Enabled = false;
            return;
        }
        m_Camera = GetComponent<Camera>();
        m_shaderSaved = Shader.Find("UI/Default");
        SetDefaultShader(m_UIShader);
        UpdateCompositing();
    }

    protected override void EachFrame() => UpdateCompositing();

    protected override void WhenDisabled()
    {
        SetCompositing(false);
        if (m_Camera != null && m_RenderTex != null && m_Camera.TargetTexture == m_RenderTex)
            m_Camera.TargetTexture = null;
        Destroy(m_RenderTex);
        m_RenderTex = null;
        SetDefaultShader(m_shaderSaved);
        m_shaderSaved = null;
    }

    private static void SetDefaultShader(Shader? shader)
    {
        SceneMaterial? material = StageHost.Current.Ui.DefaultMaterial;
        if (shader != null && material != null)
            material.Shader = shader;
    }

    private void UpdateCompositing() => SetCompositing(m_BlitByPostProcessing && CheckNeedRenderTex());

    private void SetCompositing(bool on)
    {
        if (on == m_ActualBlitByPostProcessing)
            return;
        m_ActualBlitByPostProcessing = on;
        // A depth that somebody else has set in the meantime stays.
        if (m_Camera != null && (on || m_Camera.Depth == CompositeDepth))
            m_Camera.Depth = on ? CompositeDepth : 0f;
    }
}
