/// <summary>Sweeps a band of light across the whole map, along the axis that a camera faces most.</summary>
public class SceneFlowLightingCtrl : ScriptComponent
{
    public const float DIR_COS_VALUE = 0.707f;
    public const string SCENE_FLOW_LIGHTING_TEXTURE = "_SceneFlowLightTex";
    public const string SCENE_FLOW_LIGHTING_ON = "SCENE_FLOW_LIGHTING_ON";
    public const string SCENE_FLOW_PARAMS = "_SceneFlowParams";

    public Texture? FlowLightXDirTex;
    public Texture? FlowLightZDirTex;

    // How far behind the camera the band starts, in metres, for each direction of the sweep.
    public float PostiveDirMultiple;
    public float NegativeDirMultiple;

    /// <summary>The map's origin (x, z) and its size (x, z).</summary>
    public Vector4 SceneMapSize = new(0, 0, 1, 1);

    /// <summary>Fractions of the map a second, along x and z.</summary>
    public Vector2 FlowSpeed = new(0.5f, 0.5f);

    /// <summary>The band's position, in fractions of the map.</summary>
    private Vector2 m_SceneUVOffset;
    private bool m_StartFlag;
    private int m_ForwardDirX = 1;
    private int m_ForwardDirZ = 1;
    private Action? m_Callback;

    private Vector2 Origin => new(SceneMapSize.X, SceneMapSize.Y);
    private Vector2 Size => new(MathF.Max(SceneMapSize.Z, 0.1f), MathF.Max(SceneMapSize.W, 0.1f));

    /// <param name="action">Called when the sweep ends, or at once if it cannot start.</param>
    public void StartFlowLight(Camera cam, Action? action)
    {
        if (m_StartFlag || FlowLightXDirTex == null || FlowLightZDirTex == null)
        {
            action?.Invoke();
            return;
        }
        Vector2 heading = new Vector2(cam.Node.Forward.X, cam.Node.Forward.Z).Normalized;
        bool isAlongX = MathF.Abs(heading.X) >= DIR_COS_VALUE;
        int direction = (isAlongX ? heading.X : heading.Y) > 0f ? 1 : -1;
        (m_ForwardDirX, m_ForwardDirZ) = isAlongX ? (direction, 0) : (0, direction);

        float behind = direction > 0 ? PostiveDirMultiple : NegativeDirMultiple;
        Vector2 start = new Vector2(cam.Node.Position.X, cam.Node.Position.Z) - heading * behind - Origin;
        m_SceneUVOffset = new(Maths.Clamp01(start.X / Size.X), Maths.Clamp01(start.Y / Size.Y));
        Shader.SetGlobalTexture(SCENE_FLOW_LIGHTING_TEXTURE, isAlongX ? FlowLightXDirTex : FlowLightZDirTex);
        SetFlowParams();
        Shader.EnableKeyword(SCENE_FLOW_LIGHTING_ON);
        m_Callback = action;
        m_StartFlag = true;
    }

    /// <summary>Returns true if the band has reached the map's edge.</summary>
    public bool FinishFlowing()
    {
        var (direction, offset) =
            m_ForwardDirX == 0 ? (m_ForwardDirZ, m_SceneUVOffset.Y) : (m_ForwardDirX, m_SceneUVOffset.X);
        return direction > 0 ? offset >= 1f : offset <= 0f;
    }

    public void CloseFlowLighting()
    {
        m_SceneUVOffset = Vector2.Zero;
        SetFlowParams();
        Shader.DisableKeyword(SCENE_FLOW_LIGHTING_ON);
    }

    /// <summary>Writes the scale and shift that take a world x and z to the band's texture.</summary>
    public void SetFlowParams()
    {
        Vector2 scale = new(1f / Size.X, 1f / Size.Y);
        Vector2 shift = -m_SceneUVOffset - Vector2.Scale(Origin, scale);
        Shader.SetGlobalVector(SCENE_FLOW_PARAMS, new(scale.X, scale.Y, shift.X, shift.Y));
    }

    protected override void WhenEnabled()
    {
        m_StartFlag = false;
        m_ForwardDirX = 1;
        m_ForwardDirZ = 1;
        m_SceneUVOffset = Vector2.Zero;
    }

    protected override void WhenDisabled() => CloseFlowLighting();

    protected override void EachFrame()
    {
        if (!m_StartFlag)
            return;
        m_SceneUVOffset += new Vector2(m_ForwardDirX * FlowSpeed.X, m_ForwardDirZ * FlowSpeed.Y) * Time.Delta;
        SetFlowParams();
        if (!FinishFlowing())
            return;
        m_StartFlag = false;
        CloseFlowLighting();
        Callbacks.CallOnce(ref m_Callback);
    }
}
