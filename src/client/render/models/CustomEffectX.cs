namespace CustomEffect;

/// <summary>Curves for material properties, one for each name, that repeat together.</summary>
[Serializable]
public class CustomEffectX
{
    public string[] m_Properties = [];
    public AnimationCurve[] m_Curves = [];
    public float m_Frequency = 1f;

    /// <summary>The curve time at which they start again.</summary>
    public float m_IntervalTime = 1f;

    private float m_TimeTick;
    private PropertyBlock? m_Block;

    public PropertyBlock GenerateBlock() => m_Block ??= new();

    public void DoEffect(Renderer renderer, float deltaTime)
    {
        PropertyBlock block = GenerateBlock();
        m_TimeTick += m_Frequency * deltaTime;
        if (m_Properties.Length == 0 || m_Properties.Length != m_Curves.Length)
            return;
        using (new BlockEdit(renderer, block))
            for (int i = 0; i < m_Properties.Length; i++)
                block.SetFloat(m_Properties[i], m_Curves[i].Evaluate(m_TimeTick));
        if (m_IntervalTime <= m_TimeTick)
            m_TimeTick = 0f;
    }
}
