/// <summary>The fog by day, at night and in each weather, as the environment and each of its areas author it.</summary>
public abstract class FogSource : ScriptComponent
{
    public float FogDayStart;
    public float FogDayEnd;
    public Color FogDayColor = Color.White;

    public float FogNightStart;
    public float FogNightEnd;
    public Color FogNightColor = Color.White;

    public float FogRainStart;
    public float FogRainEnd;
    public Color FogRainColor = Color.White;

    public float FogSnowStart;
    public float FogSnowEnd;
    public Color FogSnowColor = Color.White;

    public float FogDustStart;
    public float FogDustEnd;
    public Color FogDustColor = Color.White;

    public float FogBurningSunStart;
    public float FogBurningSunEnd;
    public Color FogBurningSunColor = Color.White;

    internal Fog DayFog => new(FogDayStart, FogDayEnd, FogDayColor);

    /// <param name="night">From 0 by day to 1 at night.</param>
    /// <param name="weatherShare">How far the fog has moved towards the weather's.</param>
    internal Fog FogAt(float night, ESystem.EWeatherType weather, float weatherShare)
    {
        Fog clear = Fog.Lerp(DayFog, new(FogNightStart, FogNightEnd, FogNightColor), night);
        Fog ofWeather = weather switch
        {
            ESystem.EWeatherType.Rain => new(FogRainStart, FogRainEnd, FogRainColor),
            ESystem.EWeatherType.Snow => new(FogSnowStart, FogSnowEnd, FogSnowColor),
            ESystem.EWeatherType.Dust => new(FogDustStart, FogDustEnd, FogDustColor),
            ESystem.EWeatherType.BuriningSun => new(FogBurningSunStart, FogBurningSunEnd, FogBurningSunColor),
            _ => clear,
        };
        return Fog.Lerp(clear, ofWeather, weatherShare);
    }
}
