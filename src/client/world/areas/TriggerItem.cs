namespace AreaEffect.Trigger;

/// <summary>
/// A group of lights, particle systems and objects that an <see cref="AreaEffectTrigger"/> fades together.
/// </summary>
[Serializable]
public class TriggerItem
{
    /// <summary>If one of these is missing at set-up, all of them stay dark.</summary>
    public List<Light?> m_PointLightArray = [];
    public List<ParticleSystem?> m_PsArray = [];

    /// <summary>These objects are shown and hidden without a fade.</summary>
    public List<SceneObject?> m_PsNoFadeArray = [];
    public float m_DelayTime;
    public float m_FadeInTime;
    public float m_FadeOutTime;

    private readonly List<float> m_LightIntensityArray = [];
    private readonly List<PSStartSize> m_PsSizeArray = [];

    // The seconds that are left of the delay and of each fade.
    private float m_DelayTick;
    private float m_FadeInTick;
    private float m_FadeOutTick;

    private bool HasAllLights => m_PointLightArray.Count == m_LightIntensityArray.Count;

    /// <summary>Records the authored intensities and sizes, and turns everything off.</summary>
    public void InitOnce()
    {
        m_LightIntensityArray.Clear();
        foreach (Light? light in m_PointLightArray)
        {
            if (light == null)
                continue;
            m_LightIntensityArray.Add(light.Intensity);
            light.Intensity = 0f;
        }
        m_PsSizeArray.Clear();
        foreach (ParticleSystem? system in m_PsArray)
            m_PsSizeArray.Add(system == null ? default : new(system.Main.Size.Min, system.Main.Size.Max));
        SetPSFadeEffect(0f);
        SetPSNoFadeEffect(false);
    }

    /// <summary>Restarts the delay and the fades. Particles keep their size until a fade-out begins.</summary>
    public void InitForFading(bool fadeIn)
    {
        (m_DelayTick, m_FadeInTick, m_FadeOutTick) = (m_DelayTime, m_FadeInTime, m_FadeOutTime);
        if (fadeIn)
            SetPSFadeEffect(m_FadeInTime > 0f ? 0f : 1f);
        SetPSNoFadeEffect(true);
    }

    /// <summary>Advances the fade by one frame. Returns true while it is still running.</summary>
    public bool UpdateFading(bool fadeIn)
    {
        if (m_DelayTick > 0f)
        {
            m_DelayTick -= Time.Delta;
            return true;
        }
        float left = fadeIn ? CountDown(ref m_FadeInTick, m_FadeInTime) : CountDown(ref m_FadeOutTick, m_FadeOutTime);
        float percentage = fadeIn ? 1f - left : left;
        SetLightFade(percentage);
        SetPSFadeEffect(percentage);
        if (left == 0f)
            SetPSNoFadeEffect(fadeIn);
        return left > 0f;
    }

    public void SetPSNoFadeEffect(bool active)
    {
        foreach (SceneObject? shown in m_PsNoFadeArray)
            if (shown != null)
                shown.SetActive(active);
    }

    public void SetPSFadeEffect(float percentage)
    {
        if (m_PsArray.Count != m_PsSizeArray.Count)
            return;
        for (int i = 0; i < m_PsArray.Count; i++)
        {
            ParticleSystem? system = m_PsArray[i];
            if (system == null)
                continue;
            var (min, max) = m_PsSizeArray[i];
            system.Main.Size = system.Main.Size with { Min = min * percentage, Max = max * percentage };
        }
    }

    public void EnableLights(bool enabled)
    {
        if (!HasAllLights)
            return;
        foreach (Light? light in m_PointLightArray)
            if (light != null)
                light.Enabled = enabled;
    }

    private void SetLightFade(float percentage)
    {
        if (!HasAllLights)
            return;
        for (int i = 0; i < m_PointLightArray.Count; i++)
        {
            Light? light = m_PointLightArray[i];
            if (light != null)
                light.Intensity = m_LightIntensityArray[i] * percentage;
        }
    }

    /// <summary>Returns the fraction of the fade that is left. A fade without a length is over at once.</summary>
    private static float CountDown(ref float tick, float length)
    {
        tick -= Time.Delta;
        return tick > 0f ? Maths.Clamp01(tick / length) : 0f;
    }
}
