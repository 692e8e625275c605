/// <summary>
/// Scales a particle effect: its own node, and the node of every particle system that was active when it started.
/// </summary>
public class ParticalScale : ScriptComponent
{
    public Vector3 m_scale = Vector3.One;
    public bool m_setSizeOnStart = true;

    private UIEffectScale.ScaleInfo[] m_scaleInfoArray = [];

    /// <summary>Each write multiplies the current scales again and restarts the effect.</summary>
    [NotAuthored]
    public Vector3 Scale
    {
        get => m_scale;
        set
        {
            m_scale = value;
            SetParticleScale();
        }
    }

    protected override void WhenStarted()
    {
        m_scaleInfoArray = [.. GetComponentsInChildren<ParticleSystem>().Select(UIEffectScale.Record)];
        if (m_setSizeOnStart)
            SetParticleScale();
    }

    protected override void WhenDestroyed() => ResetParticleScale();

    private void SetParticleScale() => Multiply(m_scale);

    private void ResetParticleScale()
    {
        static float Inverse(float factor) => factor == 0f ? 1f : 1f / factor;
        Multiply(new(Inverse(m_scale.X), Inverse(m_scale.Y), Inverse(m_scale.Z)));
    }

    private void Multiply(Vector3 factors)
    {
        if (m_scaleInfoArray.Length == 0)
            return;
        Node.LocalScale = Vector3.Scale(Node.LocalScale, factors);
        foreach (UIEffectScale.ScaleInfo info in m_scaleInfoArray)
        {
            if (info.ps == null)
                continue;
            info.ps.Clear();
            info.ps.Main.Scaling = ParticleScaling.Local;
            info.ps.Node.LocalScale = Vector3.Scale(info.ps.Node.LocalScale, factors);
            info.ps.Play();
        }
    }
}
