/// <summary>
/// Drives the wind, and collects what bends the grass: one followed target and the areas of each frame. A
/// <see cref="GrassInteractionApply"/> draws them into the texture that grass shaders read.
/// </summary>
public partial class GrassInteraction : ScriptComponent
{
    public const float GlobalAnimSpeed = 1f;
    public const float GlobalDirSpeed = 0.01f;
    public const float GlobalAmplitude = 0.5f;
    public const float ObstacleAnimSpeed = 5f;
    public const float ObstacleAmplitudeFadeOutTime = 2f;
    public const float ObstacleAmplitudeFadeOutSpeed = 0.5f;
    public const float ObstacleAmplitude = 0.5f;
    public const string ParamNameGrassGlobalOffset = "_GrassGlobalOffset";

    /// <summary>The one that was created last.</summary>
    [PerHost]
    public static GrassInteraction? Instance;

    // The quality tier sets these two.
    [PerHost]
    public static bool s_EnableGrassAnim = true;

    [PerHost]
    public static bool s_EnableGrassObstacleAnim = true;

    public SceneNode? m_TargetTrans;

    /// <summary>The radius within which the target bends the grass.</summary>
    public float m_InteractiveRange = 1f;

    // Scenes may set these three, but nothing reads them.
    public float m_FadeOutWaveTime = 1f;
    public int m_TexResolution = 512;
    public List<Vector4> m_InteractionAreas = [new(0, 512, 0, 512)];

    private readonly List<GrassAnimArea> m_GrassAnimAreas = [];
    private readonly List<GrassAnimArea> m_GrassAnimAreasPre = [];

    /// <summary>The elapsed time, and the angle towards which the wind blows.</summary>
    private Vector2 m_GlobalAnimProcess;

    /// <summary>The areas of this frame.</summary>
    public List<GrassAnimArea> GrassAnimAreas => m_GrassAnimAreas;

    public void EnableGrassInteraction(SceneNode? target) => m_TargetTrans = target;

    /// <summary>
    /// Bends the grass in the next frame only; callers add the area again for as long as it should last.
    /// </summary>
    /// <param name="offset">From the target to the area's centre, along the target's own axes.</param>
    /// <param name="maxAngle">Degrees from the target's front at which the bend ends; 180 bends all around.</param>
    /// <param name="minAngle">Degrees from the target's front up to which the bend is full.</param>
    public void AddGrassAnimArea(
        SceneNode? target,
        Vector3 offset,
        Vector2 radius,
        float amplitude,
        float maxAngle = 180f,
        float minAngle = 180f
    )
    {
        if (target == null)
            return;
        Vector3 centre = target.Position + target.Rotation * offset;
        Vector3 right = target.Rotation * Vector3.Right;
        float outer = Maths.Clamp(maxAngle, 0f, 180f);
        m_GrassAnimAreasPre.Add(
            new()
            {
                pos = new(centre.X, centre.Z),
                dirRadian = MathF.Atan2(right.Z, right.X),
                radius = radius,
                amplitude = amplitude,
                fadeAngles = new(Maths.Clamp(minAngle, 0f, outer), outer),
            }
        );
    }

    /// <summary>Adds an area to <see cref="Instance"/>, if there is one and it is enabled.</summary>
    public static void AddGrassAnimAreaS(
        SceneNode? target,
        Vector3 offset,
        Vector2 radius,
        float amplitude,
        float maxAngle = 180f,
        float minAngle = 180f
    )
    {
        if (Instance != null && Instance.IsActiveAndEnabled)
            Instance.AddGrassAnimArea(target, offset, radius, amplitude, maxAngle, minAngle);
    }

    protected override void WhenCreated() => Instance = this;

    protected override void WhenDisabled()
    {
        m_GrassAnimAreas.Clear();
        m_GrassAnimAreasPre.Clear();
    }

    protected override void EachFrame()
    {
        m_GrassAnimAreas.Clear();
        m_GrassAnimAreas.AddRange(m_GrassAnimAreasPre);
        m_GrassAnimAreasPre.Clear();

        m_GlobalAnimProcess += new Vector2(GlobalAnimSpeed, GlobalDirSpeed) * Time.Delta;
        var (sin, cos) = MathF.SinCos(m_GlobalAnimProcess.Y);
        Shader.SetGlobalVector(ParamNameGrassGlobalOffset, new Vector4(cos, sin, 0, 0) * GlobalAmplitude);
    }
}
