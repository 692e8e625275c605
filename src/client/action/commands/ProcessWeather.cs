/*
 * Starts a lightning flash when the command's weather type is thunder, and does nothing for other
 * types.
 */
using static SkillEditor.ActionEnum;

/// <summary>Makes lightning flash, in the main player's actions only.</summary>
public sealed class ProcessWeather : ProcessBase
{
    public override void Start()
    {
        bool isThunder = (WeatherTypeE)commandInfo.m_WeatherType == WeatherTypeE.THUNDER;
        // Without a driver instance the flash is skipped.
        if (isThunder && actionProcess.IsMainPlayer && ESystemDriver.Instance != null)
            ESystemDriver.Instance.StartFlashing();
    }

    public override void StoreProcess() => Pools.processWeatherPool.Recycle(this);
}
