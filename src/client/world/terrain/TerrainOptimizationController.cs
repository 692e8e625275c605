/// <summary>Gives a terrain a cheaper material while the camera is far from it.</summary>
public partial class TerrainOptimizationController : ScriptComponent
{
    private static readonly Vector3 NoCameraSeen = new(0f, 1000f, 0f);

    [PerHost]
    private static SceneNode? m_TargetCameraTrans;

    /// <summary>Scenes may set this, but it has no effect.</summary>
    public bool m_AutoUpdate = true;
    public Renderer? m_Renderer;
    public Vector3 m_Center;
    public float m_TriggerDistance = 30f;
    public SceneMaterial? m_OptimizationMaterial;

    private Vector3 m_LastCamPos = NoCameraSeen;
    private SceneMaterial? m_OriginalMaterial;

    /// <summary>True while the cheap material is on.</summary>
    private bool m_HasUpddated;

    /// <summary>Sets the camera for all controllers. Null restores their own materials.</summary>
    public static void EnableTerrainOptimationController(SceneNode? camTrans) => m_TargetCameraTrans = camTrans;

    protected override void WhenStarted() => m_OriginalMaterial = m_Renderer != null ? m_Renderer.SharedMaterial : null;

    protected override void EachFrame()
    {
        if (m_Renderer == null || m_OptimizationMaterial == null)
            return;
        if (m_TargetCameraTrans == null)
        {
            m_LastCamPos = NoCameraSeen;
            UseCheapMaterial(false);
        }
        else if (m_Renderer.IsVisible && !m_TargetCameraTrans.Position.Near(m_LastCamPos))
        {
            m_LastCamPos = m_TargetCameraTrans.Position;
            UseCheapMaterial(Vector3.Distance(m_LastCamPos, m_Center) > m_TriggerDistance);
        }
    }

    protected override void WhenDestroyed() => m_OriginalMaterial = m_OptimizationMaterial = null;

    private void UseCheapMaterial(bool cheap)
    {
        if (cheap == m_HasUpddated)
            return;
        m_HasUpddated = cheap;
        m_Renderer!.SharedMaterial = cheap ? m_OptimizationMaterial : m_OriginalMaterial;
    }
}
