using PostProcessingX;
using QualityX;

/// <summary>
/// A blurred backdrop. On the two best quality tiers it is a depth-of-field blur of the camera. On the others it is a
/// panel that this component keeps in front of the camera; showing the panel is left to its owner.
/// </summary>
public class GlassBlurController : ScriptComponent
{
    /// <summary>The change of the blur's strength per second.</summary>
    private const float FadeSpeed = 2f;

    private static readonly Vector3 Nowhere = new(-1000f, -1000f, -1000f);

    public SceneNode? m_GlassBlurTrans;

    /// <summary>The panel's distance from a level camera.</summary>
    public float m_Offset = 20f;
    public Camera? m_TargetCam;

    private bool _bluringFlag;
    private Vector3 _lastCamPos = Nowhere;
    private bool _objFlag;

    /// <summary>The camera that has the depth-of-field blur. Scripts may replace the target meanwhile.</summary>
    private Camera? blurred;

    private bool HasPanel => m_TargetCam != null && m_GlassBlurTrans != null;

    public void InitGlassBlur(Camera? target)
    {
        if (target != blurred)
            Blur(null);
        m_TargetCam = target;
        _bluringFlag = false;
    }

    public void OpenGlassBlur()
    {
        _bluringFlag = true;
        CheckAndOpen();
    }

    public void CloseGlassBlur()
    {
        ClosePanel();
        Blur(null);
        _bluringFlag = false;
    }

    public bool UseDepthOfField() => QualitySettingX.Instance.IsHighOrBetter;

    protected override void WhenEnabled()
    {
        _bluringFlag = _objFlag = false;
        _lastCamPos = Nowhere;
        if (HasPanel)
            m_GlassBlurTrans!.Owner.SetActive(false);
    }

    protected override void EachFrame()
    {
        if (!_bluringFlag)
            return;
        CheckAndOpen();
        if (_objFlag && HasPanel && (m_TargetCam!.Node.Position - _lastCamPos).SqrLength >= 1e-10f)
            PlacePanel(m_GlassBlurTrans!, m_TargetCam.Node);
    }

    protected override void WhenDisabled()
    {
        ClosePanel();
        PostProcessingXController.Instance.Disable(blurred, EImageEffectType.FastDepthOfFieldX);
        blurred = null;
    }

    protected override void WhenDestroyed()
    {
        if (m_GlassBlurTrans != null)
            Destroy(m_GlassBlurTrans.Owner);
        m_GlassBlurTrans = null;
        m_TargetCam = null;
    }

    /// <summary>Runs every frame while the backdrop is open, so that it follows a change of the quality tier.</summary>
    private void CheckAndOpen()
    {
        bool usesDepthOfField = UseDepthOfField();
        if (usesDepthOfField)
            ClosePanel();
        else
            _objFlag |= HasPanel;
        Blur(usesDepthOfField ? m_TargetCam : null);
    }

    /// <summary>Fades the blur in on this camera, and out on the one before.</summary>
    private void Blur(Camera? target)
    {
        if (target == blurred)
            return;
        Fade(blurred, 0f);
        Fade(target, 1f);
        blurred = target;

        static void Fade(Camera? camera, float strength) =>
            PostProcessingXController.Instance.Enable(camera, EImageEffectType.FastDepthOfFieldX, strength, FadeSpeed);
    }

    private void ClosePanel()
    {
        if (_objFlag && m_GlassBlurTrans != null)
            m_GlassBlurTrans.Owner.SetActive(false);
        _objFlag = false;
    }

    /// <summary>The panel keeps its height, and stands upright facing the camera.</summary>
    private void PlacePanel(SceneNode panel, SceneNode camera)
    {
        _lastCamPos = camera.Position;
        Vector3 level = _lastCamPos with { Y = panel.Position.Y };
        panel.Position = level + (camera.Forward with { Y = 0f }) * m_Offset;
        panel.LookAt(level);
    }
}
