/// <summary>Gives its object's mesh another material while a scene-wide switch is on.</summary>
public partial class AreaTerrainController : ScriptComponent
{
    [PerHost]
    private static bool m_GlobbalEnabled;

    public SceneMaterial? m_NewTerrainMat;

    private SceneMaterial? m_OriginalTerrainMat;
    private MeshRenderer? m_Render;
    private bool m_LoaclEnabled;

    /// <summary>The start of any controller turns the switch off again.</summary>
    public static void EnableAreaTerrain(bool enabled) => m_GlobbalEnabled = enabled;

    protected override void WhenStarted()
    {
        m_GlobbalEnabled = false;
        if (Owner.TryGetComponent(out m_Render))
            m_OriginalTerrainMat = m_Render.SharedMaterial;
    }

    protected override void EachFrame()
    {
        if (
            m_LoaclEnabled == m_GlobbalEnabled
            || m_NewTerrainMat == null
            || m_Render == null
            || m_OriginalTerrainMat == null
        )
            return;
        m_LoaclEnabled = m_GlobbalEnabled;
        m_Render.SharedMaterial = m_LoaclEnabled ? m_NewTerrainMat : m_OriginalTerrainMat;
    }
}
