// The six timed fades. Starting one replaces a running fade of its kind, whose callback is dropped, and goes on from
// what is shown. A fade without length applies its end state, and calls back, inside the call that starts it.
public partial class ESystemDriver
{
    /// <summary>
    /// The time of day advances once in this many seconds, and then by only one frame's time. At 0 it runs like a
    /// clock.
    /// </summary>
    public float m_UpdateIntervalTime = 4f;

    private bool m_StartTimerSysFade;
    private bool m_TimerSysFadeIn;
    private float m_TimerTotalFadeTime = 1f;
    private float m_TimerHasFadeTime = 0.2f;
    private float m_TimerTick;
    private float m_UpdateIntervalTick;
    private Action? m_TimerFadeCallback;

    private bool m_StartD2NSysFade;
    private float m_Day2NightTotalFadeTime = 1f;
    private float m_Day2NightHasFadeTime;
    private float m_D2NFadeTicks;
    private float m_Day2NightFromValue;
    private float m_Day2NightToValue = 1f;
    private Action? m_D2NFadeCallback;

    private bool m_StartFogFade;
    private bool m_FogFadeIn;
    private float m_FogFadeTime = 1f;
    private float m_FogFadeTicks;
    private float m_FogDelayTicks;
    private float fogFrom;
    private Action? m_FogFadeCallback;

    private bool m_StartWeatherFade;
    private bool m_WeatherFadeIn;
    private ESystem.EWeatherType m_WeatherType;
    private float m_WeatherTotalFadeTime = 1f;
    private float m_WeatherSkyFadePer = 0.2f;
    private float m_WeatherFadeTicks;
    private float weatherFrom;
    private Action? m_WeatherFadeCallback;

    // In the last two fades the ticks count down, and the "time" is one over the fade's length.
    private bool m_MainLightFadeIn = true;
    private float m_MainLightFadeTime;
    private float m_MainLightFadeTicks;
    private Color m_MainLightTargetColor;
    private float m_MainLightTargetIntensity;

    private bool m_FogForceFadeIn = true;
    private float m_FogForceFadeTime;
    private float m_FogForceFadeTicks;
    private float m_ForceFogStart;
    private float m_ForceFogEnd;
    private Color m_ForceFogColor = Color.White;
    private Fog? coveredFog;
    private Action? m_FogForceChangeCallback;

    /// <summary>Runs the time of day from 0 to 1, or backwards.</summary>
    /// <param name="hasFadeTime">The seconds of the fade that have already passed.</param>
    public void StartTimeSystemFade(float fadeTotalTime, float hasFadeTime, bool normalDir, Action? callback = null)
    {
        if (m_ESystem == null)
            return;
        m_TimerFadeCallback = callback;
        m_TimerTotalFadeTime = fadeTotalTime;
        m_TimerHasFadeTime = hasFadeTime;
        m_TimerSysFadeIn = normalDir;
        m_TimerTick = 0f;
        m_StartTimerSysFade = true;
    }

    /// <param name="toValue">0 is day and 1 is night.</param>
    public void StartDay2NightFade(float fadeTotalTime, float hasFadeTime, float toValue, Action? callback = null)
    {
        if (m_ESystem == null)
            return;
        m_D2NFadeCallback = callback;
        m_Day2NightTotalFadeTime = fadeTotalTime;
        m_Day2NightHasFadeTime = hasFadeTime;
        m_Day2NightFromValue = m_ESystem.D2NPercentage;
        m_Day2NightToValue = toValue;
        m_D2NFadeTicks = 0f;
        m_StartD2NSysFade = fadeTotalTime > 0f;
        if (m_StartD2NSysFade)
            return;
        m_ESystem.UpdateDay2Night(toValue);
        Callbacks.CallOnce(ref m_D2NFadeCallback);
    }

    /// <summary>Fades the fog to the current weather's, or back to that of clear weather.</summary>
    public void StartFogFade(float fadeTime, bool fadeIn, float delayTime = 0f, Action? callback = null)
    {
        if (m_ESystem == null)
            return;
        m_FogFadeCallback = callback;
        m_FogFadeIn = fadeIn;
        m_FogFadeTime = fadeTime;
        m_FogDelayTicks = delayTime;
        m_FogFadeTicks = 0f;
        // A fade-in starts from clear weather, since the fog that is shown may be that of another weather.
        fogFrom = fadeIn ? 0f : m_ESystem.FogWeatherFadePercentage;
        m_StartFogFade = fadeTime > 0f || delayTime > 0f;
        if (!m_StartFogFade)
            StepFog(m_ESystem);
    }

    /// <summary>A timed fade-out ends in clear weather. An immediate one leaves the type set, at intensity 0.</summary>
    /// <param name="skyFadeMaxPer">The intensity below which only the sky changes.</param>
    public void StartWeatherFade(
        int weatherType,
        float totalFadeTime,
        float skyFadeMaxPer,
        bool fadeIn,
        Action? callback = null
    )
    {
        if (m_ESystem == null)
            return;
        m_WeatherFadeCallback = callback;
        m_WeatherFadeIn = fadeIn;
        m_WeatherType = (ESystem.EWeatherType)weatherType;
        m_WeatherTotalFadeTime = totalFadeTime;
        m_WeatherSkyFadePer = skyFadeMaxPer;
        m_WeatherFadeTicks = 0f;
        weatherFrom = m_ESystem.IntensityOf(m_WeatherType) ?? (fadeIn ? 0f : 1f);
        m_ESystem.SetWeatherEffectFadePer(skyFadeMaxPer);
        m_StartWeatherFade = totalFadeTime > 0f;
        if (m_StartWeatherFade)
            return;
        if (!fadeIn)
            m_ESystem.ResetLastWeather();
        m_ESystem.UpdateWeather(m_WeatherType, fadeIn ? 1f : 0f);
        Callbacks.CallOnce(ref m_WeatherFadeCallback);
    }

    /// <param name="intensity">0 leaves the light's intensity alone.</param>
    public void StartMainLightFade(float fadeTime, bool fadeIn, Color targetColor, float intensity = 0f)
    {
        if (m_ESystem == null)
            return;
        m_MainLightTargetColor = targetColor;
        m_MainLightTargetIntensity = intensity;
        m_MainLightFadeIn = fadeIn;
        m_ESystem.BeginMainLightFade();
        (m_MainLightFadeTicks, m_MainLightFadeTime) = CountDown(fadeTime);
        if (m_MainLightFadeTicks == 0f)
            StepMainLight(m_ESystem);
    }

    /// <summary>Fades to a fog that overrides the environment's, and stays until it is faded out again.</summary>
    public void StartForceChangeFog(
        float dstFogStart,
        float dstFogEnd,
        Color dstFogColor,
        bool fadeIn,
        float fadeTime,
        Action? callback = null
    )
    {
        if (m_ESystem == null)
            return;
        m_FogForceChangeCallback = callback;
        m_FogForceFadeIn = fadeIn;
        Fog? shown = m_ESystem.ForcedFog;
        coveredFog = fadeIn ? shown : null;
        (m_ForceFogStart, m_ForceFogEnd, m_ForceFogColor) =
            fadeIn || shown is null ? new(dstFogStart, dstFogEnd, dstFogColor) : shown.Value;
        m_ESystem.ForceFlag = true;
        (m_FogForceFadeTicks, m_FogForceFadeTime) = CountDown(fadeTime);
        if (m_FogForceFadeTicks == 0f)
            StepForcedFog(m_ESystem);
    }

    /// <summary>Any callback may take the environment away, so each fade checks for it.</summary>
    protected override void EachFrame()
    {
        if (m_StartTimerSysFade && m_ESystem != null)
            StepTimeOfDay(m_ESystem);
        if (m_StartD2NSysFade && m_ESystem != null)
            StepDay2Night(m_ESystem);
        if (m_StartFogFade && m_ESystem != null)
            StepFog(m_ESystem);
        if (m_StartWeatherFade && m_ESystem != null)
            StepWeather(m_ESystem);
        if (m_MainLightFadeTicks > 0f && m_ESystem != null)
            StepMainLight(m_ESystem);
        if (m_FogForceFadeTicks > 0f && m_ESystem != null)
            StepForcedFog(m_ESystem);
    }

    private void StepTimeOfDay(ESystem system)
    {
        m_UpdateIntervalTick += Time.Delta;
        if (m_UpdateIntervalTick < m_UpdateIntervalTime)
            return;
        m_UpdateIntervalTick = 0f;
        m_TimerTick += Time.Delta;
        float progress = Progress(m_TimerTick + m_TimerHasFadeTime, m_TimerTotalFadeTime);
        system.UpdateSystemTimer(Directed(progress, m_TimerSysFadeIn));
        m_StartTimerSysFade = progress < 1f;
        if (!m_StartTimerSysFade)
            Callbacks.CallOnce(ref m_TimerFadeCallback);
    }

    private void StepDay2Night(ESystem system)
    {
        m_D2NFadeTicks += Time.Delta;
        float progress = Progress(m_D2NFadeTicks + m_Day2NightHasFadeTime, m_Day2NightTotalFadeTime);
        m_StartD2NSysFade = progress < 1f;
        // Objects and flares switch at exactly 0 and 1, which interpolation can miss by a rounding error.
        system.UpdateDay2Night(
            m_StartD2NSysFade ? Maths.Lerp(m_Day2NightFromValue, m_Day2NightToValue, progress) : m_Day2NightToValue
        );
        if (!m_StartD2NSysFade)
            Callbacks.CallOnce(ref m_D2NFadeCallback);
    }

    private void StepFog(ESystem system)
    {
        if (m_FogDelayTicks > 0f)
        {
            m_FogDelayTicks -= Time.Delta;
            return;
        }
        m_FogFadeTicks += Time.Delta;
        float progress = Progress(m_FogFadeTicks, m_FogFadeTime);
        system.UpdateFogFadePercentage(Towards(m_FogFadeIn, fogFrom, progress));
        m_StartFogFade = progress < 1f;
        if (!m_StartFogFade)
            Callbacks.CallOnce(ref m_FogFadeCallback);
    }

    private void StepWeather(ESystem system)
    {
        m_WeatherFadeTicks += Time.Delta;
        float progress = Progress(m_WeatherFadeTicks, m_WeatherTotalFadeTime);
        system.SetWeatherEffectFadePer(m_WeatherSkyFadePer);
        system.UpdateWeather(m_WeatherType, Towards(m_WeatherFadeIn, weatherFrom, progress));
        m_StartWeatherFade = progress < 1f;
        if (m_StartWeatherFade)
            return;
        if (!m_WeatherFadeIn)
        {
            system.ResetLastWeather();
            system.UpdateWeather(ESystem.EWeatherType.Normal, 0f);
        }
        Callbacks.CallOnce(ref m_WeatherFadeCallback);
    }

    private void StepMainLight(ESystem system)
    {
        float share = StepCountDown(ref m_MainLightFadeTicks, m_MainLightFadeTime, m_MainLightFadeIn);
        system.SetMainLightColor(m_MainLightFadeIn, share, m_MainLightTargetColor, m_MainLightTargetIntensity);
    }

    private void StepForcedFog(ESystem system)
    {
        float share = StepCountDown(ref m_FogForceFadeTicks, m_FogForceFadeTime, m_FogForceFadeIn);
        system.ForceFog(new(m_ForceFogStart, m_ForceFogEnd, m_ForceFogColor), share, coveredFog);
        if (m_FogForceFadeTicks == 0f)
            Callbacks.CallOnce(ref m_FogForceChangeCallback);
    }

    private static float Progress(float passed, float total) => passed < total ? ESystem.Fraction(passed / total) : 1f;

    private static float Directed(float progress, bool fadeIn) => fadeIn ? progress : 1f - progress;

    /// <summary>Ends at exactly 1 or 0, without rounding errors.</summary>
    private static float Towards(bool fadeIn, float from, float progress)
    {
        float goal = fadeIn ? 1f : 0f;
        return progress < 1f ? Maths.Lerp(from, goal, progress) : goal;
    }

    private static (float Ticks, float Rate) CountDown(float seconds) =>
        seconds > 0f ? (seconds, 1f / seconds) : default;

    private static float StepCountDown(ref float ticks, float rate, bool fadeIn)
    {
        ticks = MathF.Max(ticks - Time.Delta, 0f);
        return Directed(1f - ESystem.Fraction(ticks * rate), fadeIn);
    }
}
