using VQ.AB;

/// <summary>
/// Draws a template with a hidden camera for a moment, so that its shaders are compiled before the game needs them.
/// </summary>
public partial class PreWarmupShaderController : ScriptComponent
{
    /// <summary>Whoever sets this turns further warm-ups off; the client itself never does.</summary>
    [PerHost]
    public static bool HasWarmuped;

    /// <summary>The camera to imitate. It draws after the warm-up and covers it.</summary>
    public Camera? m_FromCam;
    public int m_ToLayer = 23;
    public string m_WarmupPrefabName = "ShaderWarmUp";
    public float m_RendereringTime = 2f;
    public Vector3 m_Offset = new(-10, 0, 30);

    private Camera? m_ToCam;
    private SceneObject? m_WarmUpGO;
    private float m_RendereringTick;

    private bool IsReady => m_FromCam != null && m_RendereringTime > 0f && m_WarmupPrefabName.Length > 0;

    public void ReleaseRes()
    {
        Destroy(m_WarmUpGO);
        if (m_ToCam != null)
            Destroy(m_ToCam.Owner);
        m_WarmUpGO = null;
        m_ToCam = null;
    }

    protected override void WhenStarted()
    {
        if (!IsReady || HasWarmuped)
            return;
        m_RendereringTick = m_RendereringTime;
        m_ToCam = Imitate(m_FromCam!);
        m_WarmUpGO = VQ_SceneObject_AB.CreateInstantiateLua(m_WarmupPrefabName, m_ToCam.Node);
        if (m_WarmUpGO == null)
            return;
        m_WarmUpGO.Node.LocalPosition = m_Offset;
        m_WarmUpGO.Node.LocalRotation = Quaternion.Identity;
        m_WarmUpGO.Node.LocalScale = Vector3.One;
    }

    protected override void EachFrame()
    {
        if (!IsReady || m_ToCam == null)
            return;
        if (!m_FromCam!.Enabled)
            m_ToCam.Enabled = false;
        else if ((m_RendereringTick -= Time.Delta) <= 0f)
            ReleaseRes();
    }

    protected override void WhenDestroyed() => ReleaseRes();

    private Camera Imitate(Camera source)
    {
        Camera camera = new SceneObject("WarmupShaderCam").AddComponent<Camera>();
        camera.ClearFlags = source.ClearFlags;
        camera.BackgroundColor = source.BackgroundColor;
        camera.CullingMask = 1 << m_ToLayer;
        camera.Orthographic = source.Orthographic;
        camera.FieldOfView = source.FieldOfView;
        camera.NearClip = source.NearClip;
        camera.FarClip = source.FarClip;
        camera.Depth = source.Depth - 1;
        camera.AllowHdr = false;
        camera.AllowMultisampling = false;
        return camera;
    }
}
