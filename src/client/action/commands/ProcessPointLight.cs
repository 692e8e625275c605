/*
 * Lights the local player's surroundings in Start and undoes it in End. Start marks the process as
 * lit before it calls the driver, and End acts only if that mark is set. The point light gets its
 * delay, hold and fades in one call, while the main light is faded up by Start and back by End.
 * Reset runs End before the base reset, because End still reads the command's data.
 */
using static SkillEditor.ActionEnum;

/// <summary>Lights the scene around the local player, or tints the scene's main light, for its duration.</summary>
public sealed class ProcessPointLight : ProcessBase
{
    private const float ShortestFade = 0.01f;

    /// <summary>Whether the start has changed the light, and nothing has changed it back yet.</summary>
    private bool isLit;

    private LightTypeE Type => (LightTypeE)commandInfo.m_PointLightType;
    private Color Color => ConvertColor(commandInfo.m_PointLightColor);
    /// <summary>
    /// A shorter time is raised to the minimum, so 0 seconds becomes 0.01.
    /// </summary>
    private float FadeOutTime => MathF.Max(ToSeconds(commandInfo.m_PointLightFadeTime), ShortestFade);

    public override void Start()
    {
        ESystemDriver? driver = ESystemDriver.Instance;
        if (!IsLocalPlayer || driver == null)
            return;
        isLit = true;
        float fadeInTime = ToSeconds(commandInfo.m_PointLightBrightFadeTime);
        if (Type == LightTypeE.POINTLIGHT)
            StartPointLight(driver, fadeInTime);
        else if (Type == LightTypeE.MAINLIGHT)
            driver.StartMainLightFade(
                MathF.Max(fadeInTime, ShortestFade),
                true,
                Color,
                commandInfo.m_PointLightIntensity
            );
    }

    public override void End()
    {
        // The mark is cleared before the driver is called, so the End that Reset runs after a
        // normal one does nothing.
        ESystemDriver? driver = isLit ? ESystemDriver.Instance : null;
        isLit = false;
        if (driver == null)
            return;
        // The main light needs a fade that finishes, so a fade-out time that reaches Never is
        // replaced by 0.01 seconds.
        if (Type == LightTypeE.POINTLIGHT)
            driver.InterruptPointLight();
        else if (Type == LightTypeE.MAINLIGHT)
            driver.StartMainLightFade(
                FadeOutTime < Never ? FadeOutTime : ShortestFade,
                false,
                Color,
                commandInfo.m_PointLightIntensity
            );
    }

    public override void Reset()
    {
        DebugLog.Guard(End); // A broken action has skipped it, and it sends no notice.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processPointLightPool.Recycle(this);

    private void StartPointLight(ESystemDriver driver, float brightnessFadeTime)
    {
        // A range scale of zero counts as not set and becomes (0, 0.8, 1).
        Vector3 rangeScale = ConvertV3(commandInfo.m_PointLightViewDir);
        driver.StartPointLightSimulator(
            actionProcess.Node,
            rangeScale == Vector3.Zero ? new(0f, 0.8f, 1f) : rangeScale,
            commandInfo.m_PointLightBrightness,
            brightnessFadeTime,
            ConvertV3(commandInfo.m_PointLightPosOffset),
            commandInfo.m_PointLightRadius,
            Color,
            commandInfo.m_PointLightIntensity,
            delayTime: MathF.Max(ToSeconds(commandInfo.m_PointLightDeltaTime), 0f),
            keepTime: ToSeconds(commandInfo.m_DurationTime),
            FadeOutTime
        );
    }
}
