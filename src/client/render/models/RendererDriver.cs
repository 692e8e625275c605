/// <summary>Ramps a float property of a renderer from 0 to a maximum.</summary>
public class RendererDriver : ScriptComponent
{
    /// <summary>Only FLOAT properties are written.</summary>
    public enum PropertyType
    {
        FLOAT = 0,
        TEXTURE = 1,
        COLOR = 2,
        VECTOR = 3,
    }

    public Renderer? m_Renderer;
    public string m_PropertyName = "";
    public PropertyType m_PropertyTtpe;

    private readonly PropertyBlock m_Block = new();
    private float m_FadeTime;
    private float m_CurTick;
    private float m_MaxFloatValue;
    private Action? m_Callback;

    public bool IsReady() => m_Renderer != null;

    /// <summary>Replaces a running ramp, whose callback is dropped. Disabling the component drops it too.</summary>
    public void StartFloatFade(float fadeTime, float maxValue, Action? callback = null)
    {
        if (fadeTime <= 0f)
        {
            callback?.Invoke();
            return;
        }
        m_FadeTime = m_CurTick = fadeTime;
        m_MaxFloatValue = maxValue;
        m_Callback = callback;
    }

    protected override void EachFrame()
    {
        if (m_Renderer == null || m_CurTick <= 0f)
            return;
        m_CurTick = MathF.Max(m_CurTick - Time.Delta, 0f);
        if (m_PropertyTtpe == PropertyType.FLOAT)
            using (new BlockEdit(m_Renderer, m_Block))
                m_Block.SetFloat(m_PropertyName, (1f - m_CurTick / m_FadeTime) * m_MaxFloatValue);
        if (m_CurTick == 0f)
            Callbacks.CallOnce(ref m_Callback);
    }

    protected override void WhenDisabled()
    {
        m_Callback = null;
        m_CurTick = 0f;
    }
}
