using CustomEffect;

/// <summary>Animates float properties of one renderer along curves, through its property block.</summary>
public class CustomEffectOnRender : ScriptComponent
{
    public Renderer? m_Renderer;
    public CustomEffectX?[] m_EffectXArray = [];

    protected override void EachFrame()
    {
        if (m_Renderer == null)
            return;
        foreach (CustomEffectX? effect in m_EffectXArray)
            effect?.DoEffect(m_Renderer, Time.Delta);
    }
}
