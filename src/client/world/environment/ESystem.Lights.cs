// The scene's lights: their rotation with the time of day, and their colours by night and weather.
public partial class ESystem
{
    /// <summary>The parent of the lights that rotate with the time of day.</summary>
    public SceneNode? LightRoot;

    /// <summary>The degrees that are added to the root's rotation over a whole day.</summary>
    public Vector3 MaxEuler = new(0, 360, 0);

    // An axis that uses its curve maps the time of day to a fraction of its rotation.
    public bool useCurveX;
    public bool useCurveY;
    public bool useCurveZ;
    public AnimationCurve? LightRotaitionCurveX;
    public AnimationCurve? LightRotaitionCurveY;
    public AnimationCurve? LightRotaitionCurveZ;

    /// <summary>The main light: the sun by day and the moon at night.</summary>
    public Light? ShadowLight;

    /// <summary>A light that only characters receive.</summary>
    public Light? FillLight;
    public Light? OtherLight;

    /// <summary>Any further component that is switched together with <see cref="LensFlare1"/>.</summary>
    public Behaviour? LensFlare;
    public OrxPostProcess.LensFlare? LensFlare1;

    public float NightShadowIntensity = 0.5f;
    public Color NightMainColor = Color.White;
    public Color NightOtherColor = Color.White;

    private Vector3 _originalEulers;
    private Vector3 _curEulers;
    private float _oriShadowIntensity;
    private float _oriMainLightIntensity;
    private float _curMainLightIntensity;
    private float _lastMainLightFadeIntensity;
    private Color _oriMainLightColor;
    private Color _curMainLightColor;
    private Color _lastMainLightFadeColor;
    private Color _oriOtherLightColor;

    /// <summary>True from a fade of the main light's intensity until any fade-out has ended.</summary>
    private bool isIntensityFaded;
    private bool _applyLightSetting;

    public void EnableLensFlare(bool enable)
    {
        if (LensFlare != null)
            LensFlare.Enabled = enable;
        if (LensFlare1 != null)
            LensFlare1.Enabled = enable;
    }

    public Vector3 GetFillLightForward() => FillLight == null ? Vector3.Zero : FillLight.Node.Forward;

    public void EnableFillLight(bool enable)
    {
        if (FillLight != null)
            FillLight.Enabled = enable;
    }

    /// <summary>
    /// One step of a fade of the main light. The percentage rises while it fades in to the target, and falls while it
    /// fades out to the environment's own colour. An intensity of 0 leaves the light's intensity alone.
    /// </summary>
    public void SetMainLightColor(bool fadein, float percentage, Color targetColor, float intensity)
    {
        if (ShadowLight == null)
            return;
        var own = (Color: _curMainLightColor, Intensity: _curMainLightIntensity);
        var last = (Color: _lastMainLightFadeColor, Intensity: _lastMainLightFadeIntensity);
        var target = (Color: targetColor, Intensity: intensity == 0f ? last.Intensity : intensity);
        var (from, to) = fadein ? (last, target) : (own, last);
        ShadowLight.Color = Color.Lerp(from.Color, to.Color, percentage);
        if (intensity != 0f || (!fadein && isIntensityFaded))
            ShadowLight.Intensity = Maths.Lerp(from.Intensity, to.Intensity, percentage);
        isIntensityFaded |= intensity != 0f;
        if (fadein ? percentage < 1f : percentage > 0f)
            return;
        (_lastMainLightFadeColor, _lastMainLightFadeIntensity) = fadein ? to : own;
        isIntensityFaded &= fadein;
    }

    /// <summary>
    /// A fade begins with the light that is shown: the night may have fallen since the last one, and a fade that is cut
    /// short must not jump.
    /// </summary>
    internal void BeginMainLightFade()
    {
        if (ShadowLight != null)
            (_lastMainLightFadeColor, _lastMainLightFadeIntensity) = (ShadowLight.Color, ShadowLight.Intensity);
    }

    private void RecordLights()
    {
        _originalEulers = LightRoot == null ? Vector3.Zero : LightRoot.EulerAngles;
        if (OtherLight != null)
            _oriOtherLightColor = OtherLight.Color;
        // Characters get the fill light through shader values. As a light, it would shine on the scene as well.
        if (FillLight != null && FillLight.Type == LightType.Directional)
            FillLight.CullingMask = 0;
        if (ShadowLight == null)
            return;
        _oriShadowIntensity = ShadowLight.ShadowStrength;
        _oriMainLightColor = ShadowLight.Color;
        _oriMainLightIntensity = ShadowLight.Intensity;
        _curMainLightColor = _lastMainLightFadeColor = _oriMainLightColor;
        _curMainLightIntensity = _lastMainLightFadeIntensity = _oriMainLightIntensity;
    }

    private void ApplyLightRotation()
    {
        if (LightRoot == null)
            return;
        float Turn(bool useCurve, AnimationCurve? curve) =>
            useCurve && curve is not null ? curve.Evaluate(_timer) : _timer;
        Vector3 turns = new(
            Turn(useCurveX, LightRotaitionCurveX),
            Turn(useCurveY, LightRotaitionCurveY),
            Turn(useCurveZ, LightRotaitionCurveZ)
        );
        _curEulers = _originalEulers + Vector3.Scale(MaxEuler, turns);
        LightRoot.EulerAngles = _curEulers;
    }

    private void ApplyLightInfo()
    {
        _applyLightSetting = false;
        if (OtherLight != null)
            OtherLight.Color = Color.Lerp(_oriOtherLightColor, NightOtherColor, D2NPercentage);
        if (ShadowLight == null)
            return;
        WeatherLook look = LookOf(EWType);
        float shadow = Maths.Lerp(_oriShadowIntensity, NightShadowIntensity, D2NPercentage);
        ShadowLight.ShadowStrength = Maths.Lerp(shadow, look.ShadowIntensity, look.Intensity);
        _curMainLightColor =
            Color.Lerp(_oriMainLightColor, NightMainColor, D2NPercentage)
            * Color.Lerp(Color.White, look.MainColorAdjust, look.Intensity);
        ShadowLight.Color = _curMainLightColor;
    }

    /// <summary>Gives the lights their authored values.</summary>
    private void ResetLightInfo()
    {
        if (OtherLight != null)
            OtherLight.Color = _oriOtherLightColor;
        if (ShadowLight == null)
            return;
        ShadowLight.ShadowStrength = _oriShadowIntensity;
        ShadowLight.Color = _curMainLightColor = _oriMainLightColor;
    }
}
