/// <summary>
/// Takes the fog over for a part of a scene. The environment is disabled while this is enabled. Of several, the one that
/// was enabled last shows its fog.
/// </summary>
public partial class PelorFogController : ScriptComponent
{
    /// <summary>The enabled ones, with the latest at the end.</summary>
    [PerHost]
    private static readonly List<PelorFogController> Takeovers = [];

    public float m_FogStart = 1000f;
    public float m_FogEnd = 1000.01f;
    public Color m_FogColor = Color.Gray;

    // The fog that it leaves behind when it is disabled.
    public float m_OriFogStart = 1000f;
    public float m_OriFogEnd = 1000.01f;
    public Color m_OriFogColor = Color.Gray;

    // These two are looked up in the scene if they are not set.
    public PelorFog? m_PelorFog;
    public ESystem? m_ESystem;

    private Fog OwnFog => new(m_FogStart, m_FogEnd, m_FogColor);

    protected override void WhenEnabled()
    {
        if (m_ESystem == null)
            m_ESystem = FindOne<ESystem>();
        if (m_ESystem != null)
            m_ESystem.Enabled = false;
        if (m_PelorFog == null)
            m_PelorFog = FindOne<PelorFog>();
        Takeovers.Add(this);
        Apply(OwnFog);
    }

    protected override void WhenDisabled()
    {
        Takeovers.Remove(this);
        PelorFogController? last = Takeovers.FindLast(other => other.m_PelorFog == m_PelorFog);
        Apply(last != null ? last.OwnFog : new(m_OriFogStart, m_OriFogEnd, m_OriFogColor));
        if (m_ESystem != null && !Takeovers.Exists(other => other.m_ESystem == m_ESystem))
            m_ESystem.Enabled = true;
    }

    private void Apply(Fog fog)
    {
        if (m_PelorFog == null)
            return;
        m_PelorFog.Set(fog);
        m_PelorFog.ApplyFog();
    }
}
