/// <summary>Takes the fog over for a part of a scene. The environment is disabled while this is enabled.</summary>
public class PelorFogController : ScriptComponent
{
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

    protected override void WhenEnabled()
    {
        if (m_ESystem == null)
            m_ESystem = FindOne<ESystem>();
        if (m_ESystem != null)
            m_ESystem.Enabled = false;
        if (m_PelorFog == null)
            m_PelorFog = FindOne<PelorFog>();
        Apply(new(m_FogStart, m_FogEnd, m_FogColor));
    }

    protected override void WhenDisabled()
    {
        Apply(new(m_OriFogStart, m_OriFogEnd, m_OriFogColor));
        if (m_ESystem != null)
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
