using OrxPostProcess;

namespace PostProcessingX;

/// <summary>Fades a full-screen decal in, holds it, and fades it out.</summary>
[Serializable]
public sealed class DecalFadeX() : PostProcessXBase<DecalFade3>(EImageEffectType.DecalFade)
{
    public string m_TextureName = "";
    public Color m_Color = Color.Black;
    public float m_FadeInTime;
    public float m_KeepTime;
    public float m_FadeOutTime;

    /// <summary>If false, the curves give the alpha for a phase's progress from 0 to 1.</summary>
    public bool m_LinearMode = true;
    public AnimationCurve? m_FadeInCurve;
    public AnimationCurve? m_FadeOutCurve;

    private readonly NamedTexture m_TexRes = new();
    private bool m_StartFade;
    private float m_Alpha;

    // The seconds that are left of each phase.
    private float m_FadeInTicks;
    private float m_KeepTicks;
    private float m_FadeOutTicks;

    /// <summary>
    /// Texture name, colour, the three phase lengths, linear mode, fade-in curve, fade-out curve. The fade starts only
    /// with six values or more.
    /// </summary>
    protected override void SetParams(EffectValues values)
    {
        m_Alpha = 0f;
        m_StartFade = values.Count >= 6;
        m_TextureName = values.Get(0, m_TextureName);
        m_TexRes.RetryIfMissing();
        m_Color = values.Get(1, m_Color);
        m_FadeInTicks = m_FadeInTime = values.Get(2, m_FadeInTime);
        m_KeepTicks = m_KeepTime = values.Get(3, m_KeepTime);
        m_FadeOutTicks = m_FadeOutTime = values.Get(4, m_FadeOutTime);
        m_LinearMode = values.Get(5, m_LinearMode);
        m_FadeInCurve = values.Get(6, m_FadeInCurve);
        m_FadeOutCurve = values.Get(7, m_FadeOutCurve);
        if (m_StartFade && m_FadeInTime <= 0f)
            m_Alpha = FadeInAlpha(1f);
    }

    protected override void Animate()
    {
        if (!m_StartFade)
            return;
        if (m_FadeInTicks > 0f)
        {
            m_FadeInTicks = MathF.Max(m_FadeInTicks - Time.Delta, 0f);
            m_Alpha = FadeInAlpha(1f - m_FadeInTicks / m_FadeInTime);
        }
        else if (m_KeepTicks > 0f)
            m_KeepTicks -= Time.Delta;
        else if (m_FadeOutTicks > 0f)
        {
            m_FadeOutTicks = MathF.Max(m_FadeOutTicks - Time.Delta, 0f);
            float left = m_FadeOutTicks / m_FadeOutTime;
            m_Alpha = m_LinearMode ? left : m_FadeOutCurve?.Evaluate(1f - left) ?? 0f;
        }
        else
        {
            // The volume component stays on, with the last alpha. Without a fade-out that would still show the decal.
            m_StartFade = Apply = false;
            if (m_FadeOutTime <= 0f)
                m_Alpha = 0f;
        }
    }

    protected override void Write(DecalFade3 settings)
    {
        settings.Alpha.Override(m_Alpha);
        settings.TexRes.Override(m_TexRes.Get(m_TextureName));
        settings.ColorAdd.Override(m_Color);
    }

    private float FadeInAlpha(float progress) => m_LinearMode ? progress : m_FadeInCurve?.Evaluate(progress) ?? 0f;
}
