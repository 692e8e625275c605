using VQ.Lua;

/// <summary>
/// Cross-fades between two models, such as a lamp that is lit and one that is not. It starts with the first.
/// </summary>
public class RenderCrossFadeToggle : ScriptComponent
{
    public RenderCrossFadeController? m_on;
    public RenderCrossFadeController? m_off;
    public float m_fadeInTime = 1f;
    public float m_fadeOutTime = 1f;

    private bool m_state = true;

    public void SetState(bool state)
    {
        if (m_on == null || m_off == null || state == m_state)
            return;
        m_state = state;
        Fade(m_on, showsWhen: true);
        Fade(m_off, showsWhen: false);
    }

    protected override void WhenEnabled()
    {
        if (m_on != null)
            m_on.Owner.SetActiveLua(true);
        if (m_off != null)
            m_off.Owner.SetActiveLua(false);
        m_state = true;
    }

    private void Fade(RenderCrossFadeController model, bool showsWhen)
    {
        model.Owner.SetActiveLua(true);
        model.StartRenderFade(
            m_state ? m_fadeInTime : m_fadeOutTime,
            m_state == showsWhen,
            () => model.Owner.SetActiveLua(m_state == showsWhen)
        );
    }
}
