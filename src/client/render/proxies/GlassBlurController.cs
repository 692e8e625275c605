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
    private bool _dofFlag;
    private bool _objFlag;

    private bool HasPanel => m_TargetCam != null && m_GlassBlurTrans != null;

    public void InitGlassBlur(Camera? target)
    {
        if (target != m_TargetCam)
            FadeDepthOfField(open: false);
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
        FadeDepthOfField(open: false);
        _bluringFlag = false;
    }

    public bool UseDepthOfField() => QualitySettingX.Instance.IsHighOrBetter;

    protected override void WhenEnabled()
    {
        _bluringFlag = _dofFlag = _objFlag = false;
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
        if (_dofFlag)
            PostProcessingXController.Instance.Disable(m_TargetCam, EImageEffectType.FastDepthOfFieldX);
        _dofFlag = false;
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
        FadeDepthOfField(usesDepthOfField);
    }

    private void FadeDepthOfField(bool open)
    {
        if (_dofFlag != open)
            PostProcessingXController.Instance.Enable(
                m_TargetCam,
                EImageEffectType.FastDepthOfFieldX,
                open ? 1f : 0f,
                FadeSpeed
            );
        _dofFlag = open;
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
