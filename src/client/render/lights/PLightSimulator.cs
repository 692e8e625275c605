/// <summary>
/// One point light for the whole scene that the shaders compute from global values, for the flash of a skill. It runs
/// through four phases, any of which may be empty: the scene darkens, a delay passes, the light holds, both fade out.
/// </summary>
public partial class PLightSimulator : ScriptComponent
{
    public const string POINT_LIGHT_COLOR_PROP = "_PLColor";
    public const string POINT_LIGHT_ANGLE_ATTEN_PROP = "_PLAngleAtten";
    public const string POINT_LIGHT_OFFSET_TRANS = "_PLOffsetTrans";
    public const string POINT_LIGHT_KEYWORD = "POINT_LIGHT_SIMULATION";

    private static readonly Vector4 NoCone = new(0, 0, 0, 1);

    public float m_LightRange = 5f;

    /// <summary>Stretches the light's volume along its own axes.</summary>
    public Vector3 m_RangeScale = Vector3.One;

    // The inner and outer angle of the cone, in degrees from its axis. 180 is no cone.
    public float m_LightAngleMin = 180f;
    public float m_LightAngleMax = 180f;
    public Color m_LightColor = Color.White;
    public float m_LightIntensity = 1f;
    public float m_DelayTime;
    public float m_KeepTime = 1f;
    public float m_FadeTime = 1f;

    private Vector3 m_LightCenter;
    private Quaternion m_LightRot = Quaternion.Identity;
    private float m_ReduceBrightness;
    private float m_BrightnessFadeTime;
    private Action? m_Callback;

    // The seconds left of each phase.
    private float m_BrightnessFadeTicks;
    private float m_DelayTicks;
    private float m_KeepTicks;
    private float m_FadeTicks;

    /// <summary>The quality tier allows the simulation.</summary>
    [PerHost]
    public static bool EnablePL { get; set; } = true;

    /// <summary>The factor by which the environment dims the scene.</summary>
    public float GlobalColorAdjust { get; private set; } = 1f;

    /// <summary>
    /// Replaces a running simulation, whose callback is dropped. If the tier forbids the light, nothing is called.
    /// </summary>
    /// <param name="offset">Along the target's own axes. The light stays where it starts.</param>
    public void StartSimulator1(
        SceneNode? target,
        float brightnessFadeTime,
        float reduceBrightness,
        Vector3 offset,
        float lightRadius,
        Vector3 rangeScale,
        Vector2 minMaxAngles,
        Color lightColor,
        float intensity,
        float delayTime,
        float keepTime,
        float fadeTime,
        Action? callback
    )
    {
        if (!EnablePL)
            return;
        if (!(fadeTime > 0f) || target == null)
        {
            callback?.Invoke();
            return;
        }
        ResetState();
        m_LightRot = target.Rotation;
        m_LightCenter = target.Position + m_LightRot * offset;
        m_ReduceBrightness = reduceBrightness;
        m_LightAngleMin = minMaxAngles.X;
        m_LightAngleMax = minMaxAngles.Y;
        m_LightRange = lightRadius;
        m_RangeScale = rangeScale;
        m_LightColor = lightColor;
        m_LightIntensity = intensity;
        m_Callback = callback;
        m_DelayTime = delayTime;
        m_KeepTime = keepTime;
        m_FadeTime = fadeTime;
        m_BrightnessFadeTime = brightnessFadeTime;
        ApplyPointLightTransInfo();
        EnablePLShaderKeyword(true);
        if (brightnessFadeTime > 0f)
        {
            ApplyPointLightEffect(0f);
            m_BrightnessFadeTicks = brightnessFadeTime;
        }
        else
            EndDarkening();
    }

    /// <summary>Ends the simulation at once and calls its callback.</summary>
    public void Interrupted()
    {
        ResetState();
        EnablePLShaderKeyword(false);
        Callbacks.CallOnce(ref m_Callback);
    }

    public void ResetState()
    {
        m_BrightnessFadeTicks = m_DelayTicks = m_KeepTicks = m_FadeTicks = 0f;
        GlobalColorAdjust = 1f;
    }

    /// <summary>Sends the light's colour and cone at this fraction of its strength.</summary>
    public void ApplyPointLightEffect(float per)
    {
        Color color = (m_LightColor.Linear * (m_LightIntensity * per)).WithAlpha(1f);
        Shader.SetGlobalVector(POINT_LIGHT_ANGLE_ATTEN_PROP, per > 0f ? Cone() : NoCone);
        Shader.SetGlobalVector(POINT_LIGHT_COLOR_PROP, per > 0f ? color : Vector4.Zero);
    }

    /// <summary>
    /// Sends the matrix that turns a world position into its offset to the light, with length 3 at its range.
    /// </summary>
    public void ApplyPointLightTransInfo()
    {
        float radius = Maths.Clamp(m_LightRange / 3f, 0.1f, 100f);
        Vector3 scale = m_RangeScale is { X: > 0f, Y: > 0f, Z: > 0f } ? m_RangeScale : Vector3.One;
        scale = Vector3.Min(Vector3.Max(scale, Vector3.One * 0.1f), Vector3.One * 100f) * radius;
        Matrix4x4 toLight = Matrix4x4.Scale(-Vector3.One) * Matrix4x4.Translate(m_LightCenter);
        Matrix4x4 squeeze =
            Matrix4x4.Rotate(m_LightRot.Inverse)
            * Matrix4x4.Scale(new(1f / scale.X, 1f / scale.Y, 1f / scale.Z))
            * Matrix4x4.Rotate(m_LightRot);
        Shader.SetGlobalMatrix(POINT_LIGHT_OFFSET_TRANS, toLight * squeeze);
    }

    public void UpdateTillingOffset() => ApplyPointLightTransInfo();

    public void ApplyPointLightReduceBrightness(float per) =>
        GlobalColorAdjust = Maths.Clamp01(1f - m_ReduceBrightness * per);

    public void EnablePLShaderKeyword(bool enable)
    {
        if (enable)
        {
            Shader.EnableKeyword(POINT_LIGHT_KEYWORD);
            return;
        }
        Shader.DisableKeyword(POINT_LIGHT_KEYWORD);
        ResetShaderParams();
    }

    public static void ResetShaderParams()
    {
        Shader.SetGlobalMatrix(POINT_LIGHT_OFFSET_TRANS, Matrix4x4.Identity);
        Shader.SetGlobalVector(POINT_LIGHT_ANGLE_ATTEN_PROP, NoCone);
        Shader.SetGlobalVector(POINT_LIGHT_COLOR_PROP, Vector4.Zero);
    }

    public static void InitShaderParams() => ResetShaderParams();

    // Enabling always comes before the start hook, where a second reset would lose a simulation begun in between.
    protected override void WhenEnabled() => ResetState();

    protected override void WhenDisabled()
    {
        EnablePLShaderKeyword(false);
        GlobalColorAdjust = 1f;
    }

    /// <summary>
    /// The phases are stepped last to first, so that each begins to run in the frame after the one before it ends.
    /// </summary>
    protected override void EachFrame()
    {
        if (m_FadeTicks > 0f)
            StepFade();
        if (m_KeepTicks > 0f && RunsOut(ref m_KeepTicks))
            m_FadeTicks = m_FadeTime;
        if (m_DelayTicks > 0f && RunsOut(ref m_DelayTicks))
            LightUp();
        if (m_BrightnessFadeTicks <= 0f)
            return;
        if (RunsOut(ref m_BrightnessFadeTicks))
            EndDarkening();
        else
            ApplyPointLightReduceBrightness(1f - m_BrightnessFadeTicks / m_BrightnessFadeTime);
    }

    private bool RunsOut(ref float ticks)
    {
        ApplyPointLightTransInfo();
        ticks = MathF.Max(ticks - Time.Delta, 0f);
        return ticks == 0f;
    }

    private void StepFade()
    {
        bool isOver = RunsOut(ref m_FadeTicks);
        ApplyPointLightEffect(m_FadeTicks / m_FadeTime);
        ApplyPointLightReduceBrightness(m_FadeTicks / m_FadeTime);
        if (!isOver)
            return;
        EnablePLShaderKeyword(false);
        Callbacks.CallOnce(ref m_Callback);
    }

    private void EndDarkening()
    {
        if (m_DelayTime > 0f)
        {
            ApplyPointLightEffect(0f);
            m_DelayTicks = m_DelayTime;
        }
        else
            LightUp();
        ApplyPointLightReduceBrightness(1f);
    }

    private void LightUp()
    {
        m_KeepTicks = m_KeepTime > 0f ? m_KeepTime : 0f;
        m_FadeTicks = m_KeepTime > 0f ? 0f : m_FadeTime;
        ApplyPointLightEffect(1f);
    }

    private Vector4 Cone()
    {
        if (m_LightAngleMax is not (> 0f and < 180f))
            return NoCone;
        float outer = MathF.Cos(m_LightAngleMax * Maths.DegToRad);
        float inner = MathF.Cos(Maths.Clamp(m_LightAngleMin, 0f, m_LightAngleMax) * Maths.DegToRad);
        float steepness = 1f / MathF.Max(inner - outer, 0.1f);
        Vector3 back = (m_LightRot * new Vector3(0, 0, -1)).Normalized * steepness;
        return new(back.X, back.Y, back.Z, -outer * steepness);
    }
}
