/// <summary>
/// Swaps an object for its see-through variant while the camera is inside a box around it and the object stands between
/// the camera and the player. The test is repeated only when the camera has moved.
/// </summary>
public partial class TransparentX : ScriptComponent
{
    public const string ALPHA_PROPERTY_NAME = "_Alpha";

    [PerHost]
    private static SceneNode? m_Camera;

    [PerHost]
    private static SceneNode? m_RoleTarget;

    public Renderer? m_TransparentRender;
    public Renderer? m_Render;
    public float m_TransparentValue = 0.5f;

    /// <summary>The box's centre from the object, along the world's axes.</summary>
    public Vector3 m_Offset;
    public Vector3 m_Size = Vector3.One;

    /// <summary>The cosine of the largest angle, seen from the camera, between the object and the player.</summary>
    public float m_CosValue = 0.8f;

    /// <summary>The seconds that it takes to become opaque again.</summary>
    public float m_FadeOutTime;

    private readonly PropertyBlock _transparentBlock = new();
    private Vector3 _lastCamPos;
    private Bounds _range;
    private bool _inRangeFlag;
    private Vector2 _renderPos2;
    private float _fadeTimeTick;
    private float _fadeScale;

    /// <summary>Sets the camera and the player for all occluders.</summary>
    public static void Initialize(SceneNode? camTrans, SceneNode? targetRole) =>
        (m_Camera, m_RoleTarget) = (camTrans, targetRole);

    public static void Release() => Initialize(null, null);

    /// <summary>Sets the alpha between opaque, at 0, and <see cref="m_TransparentValue"/>, at 1.</summary>
    public void FadeRevert(float percentage)
    {
        if (m_TransparentRender == null)
            return;
        using (new BlockEdit(m_TransparentRender, _transparentBlock))
            _transparentBlock.SetFloat(ALPHA_PROPERTY_NAME, Maths.Lerp(1f, m_TransparentValue, percentage));
    }

    protected override void WhenEnabled()
    {
        if (m_TransparentRender == null || m_Render == null)
            return;
        _lastCamPos = Vector3.Zero;
        _inRangeFlag = false;
        _fadeTimeTick = 0f;
        _fadeScale = m_FadeOutTime == 0f ? 0f : 1f / m_FadeOutTime;
        _renderPos2 = OnGround(Node.Position);
        _range = new(Node.Position + m_Offset, m_Size);
        ShowTransparent(false);
    }

    protected override void WhenDisabled() => ShowTransparent(false);

    protected override void EachFrame()
    {
        if (_fadeTimeTick > 0f)
            FadeBack();
        if (m_Render == null || m_TransparentRender == null || m_Camera == null || m_RoleTarget == null)
            return;
        Vector3 camera = m_Camera.Position;
        if ((!m_Render.IsVisible && !_inRangeFlag) || camera.Near(_lastCamPos))
            return;
        _lastCamPos = camera;
        bool wasInside = _inRangeFlag;
        _inRangeFlag = _range.Contains(camera);
        if (!wasInside)
            return;
        if (_inRangeFlag && Occludes(OnGround(camera), OnGround(m_RoleTarget.Position)))
        {
            _fadeTimeTick = 0f;
            ShowTransparent(true);
            FadeRevert(1f);
        }
        else if (m_FadeOutTime == 0f)
            ShowTransparent(false);
        else
            _fadeTimeTick = m_FadeOutTime;
    }

    private void FadeBack()
    {
        _fadeTimeTick = MathF.Max(_fadeTimeTick - Time.Delta, 0f);
        FadeRevert(_fadeTimeTick * _fadeScale);
        if (_fadeTimeTick == 0f)
            ShowTransparent(false);
    }

    private bool Occludes(Vector2 camera, Vector2 player)
    {
        Vector2 fromPlayer = camera - player;
        Vector2 fromObject = camera - _renderPos2;
        return fromObject.Length < fromPlayer.Length
            && Vector2.Dot(fromPlayer.Normalized, fromObject.Normalized) >= m_CosValue;
    }

    private void ShowTransparent(bool transparent)
    {
        if (m_TransparentRender != null)
            m_TransparentRender.Enabled = transparent;
        if (m_Render != null)
            m_Render.Enabled = !transparent;
    }

    private static Vector2 OnGround(Vector3 position) => new(position.X, position.Z);
}
