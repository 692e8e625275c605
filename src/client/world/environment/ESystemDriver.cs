/// <summary>
/// The way in which scripts and actions change the environment. Without <see cref="m_ESystem"/> it does nothing.
/// </summary>
public partial class ESystemDriver : ScriptComponent
{
    /// <summary>The driver that was created last.</summary>
    [PerHost]
    public static ESystemDriver? Instance;

    public ESystem? m_ESystem;

    public void InitDriver(SceneNode? camTrans)
    {
        if (m_ESystem != null)
            m_ESystem.InitSystem(camTrans);
    }

    public void InterruptByUIMode(bool interrupted)
    {
        if (m_ESystem != null)
            m_ESystem.InterruptByUIMode(interrupted);
    }

    public void EnableFog(bool enable)
    {
        if (m_ESystem != null)
            m_ESystem.FogEnable(enable);
    }

    public void StartFlashing()
    {
        if (m_ESystem != null)
            m_ESystem.EnableFlashing();
    }

    public void SetGlobalBrightness(int brightness)
    {
        if (m_ESystem != null)
            m_ESystem.SetGlobalBrightness(brightness);
    }

    /// <param name="minMaxAngles">The inner and outer angle of the light's cone. Zero means no cone.</param>
    public void StartPointLightSimulator(
        SceneNode? target,
        Vector3 rangeScale,
        float brightness,
        float brightnessFadeTime,
        Vector3 offset,
        float radius,
        Color lightColor,
        float intensity,
        float delayTime,
        float keepTime,
        float fadeTime,
        Action? callback = null,
        Vector2 minMaxAngles = default
    )
    {
        if (m_ESystem != null)
            m_ESystem.StartPointLightSimulator(
                target,
                brightness,
                brightnessFadeTime,
                offset,
                radius,
                rangeScale,
                minMaxAngles,
                lightColor,
                intensity,
                delayTime,
                keepTime,
                fadeTime,
                callback
            );
    }

    public void InterruptPointLight()
    {
        if (m_ESystem != null)
            m_ESystem.InterruptPointLight();
    }

    public void AddGrassAnimArea(
        SceneNode? target,
        Vector3 offset,
        Vector2 radius,
        float amplitude,
        float maxAngle = 180f
    )
    {
        if (m_ESystem != null)
            m_ESystem.AddGrassAnimArea(target, offset, radius, amplitude, maxAngle);
    }

    public float GetWeatherSkyFadeTimePercent(int type) =>
        m_ESystem == null ? 1f : m_ESystem.GetWeatherSkyFadeTimePercent(type);

    public Vector3 GetFillLightForward() => m_ESystem == null ? Vector3.Zero : m_ESystem.GetFillLightForward();

    public void EnableFillLight(bool enable)
    {
        if (m_ESystem != null)
            m_ESystem.EnableFillLight(enable);
    }

    protected override void WhenCreated() => Instance = this;
}
