using VQ.Manager;

// The shader values of wet and snowy surfaces. A ramp rises from its start over its range, or falls if the range is
// negative; shaders get it as a scale and an offset.
public partial class ESystem
{
    private const string Wetness = "_GlobalWet";
    private const string SnowRange = "_GlobalSnowRange";
    private const string DefaultRainNormalName = "QN_CS_NG_SeaWater_N";

    /// <summary>Authored tilings are multiplied by this for the shaders.</summary>
    private const float TilingScale = 8f;

    /// <summary>The wetness in full rain.</summary>
    public float GlobalMaxWet = 1f;

    // The ramp of darkening over a surface's brightness.
    public float m_RainColorStart = 0.38f;
    public float m_RainColorRange = -0.04f;

    // The strengths of the shine, of the ripples, and of a surface's own bumps under the water.
    public float m_RainSmoothStrength = 0.95f;
    public float m_RainNormalStrength = 1f;
    public float m_RainObjNormalStrength = 0.6f;
    public float m_RainSmoothness = 1f;

    // The ramps of shine and of ripples over how far a surface faces up.
    public float m_RainSmoothNormalStart = 0.3f;
    public float m_RainSmoothNormalRange = 0.1f;
    public float m_RainNnormalNormalStart = 0.5f;
    public float m_RainNormalNormalRange = 0.15f;

    // The ripples are a flip-book of normal maps, laid over the ground in two sizes.
    public TextureArray? RainNormalTex;
    public float m_RainNormalUVTilling1 = 1.7f;
    public float m_RainNormalUVTilling2 = 2.7f;
    public Vector2Int m_RainNormalSheetRowCol = new(4, 4);
    public float m_RainNormalSheetFPS = 24f;

    // Gusts that drift over the ripples.
    public float m_RainNoiseUVTilling = 0.2f;
    public Vector2 m_RainNoiseUVSpeed = new(0.2f, 0.1f);

    // What wet surfaces reflect of the main light and of the sky.
    public Color RainSpecColor = Color.White;
    public float RainGloss = 0.9f;
    public Color RainGISpecColor = new(0.4f, 0.45f, 0.5f);

    /// <summary>The cover in full snow.</summary>
    public float GlobalMaxSnow = 1f;
    public Color SnowColor = Color.Gray;

    /// <summary>The colour of the snow's highlights. Alpha is their gloss.</summary>
    public Color m_SnowSpecColorGloss = new(0.3f, 0.3f, 0.3f, 0.2f);
    public float m_SnowSmoothness = 0.2f;

    // The ramps of cover over how far a surface faces up, and over its brightness.
    public float m_SnowNormalStart = 0.5f;
    public float m_SnowNormalRange = 0.15f;
    public float m_SnowColorStart = 0.38f;
    public float m_SnowColorRange = -0.05f;

    private Texture? DefaultRainNormalTex;

    private void WriteRainParams()
    {
        float share = EffectShare(GlobalWet);
        float root = MathF.Sqrt(share);
        Shader.SetGlobalFloat(Wetness, share * GlobalMaxWet);
        Shader.SetGlobalVector("_RainSpecColorPow", RainSpecColor.Linear.WithAlpha(SpecularPower(RainGloss)));
        Shader.SetGlobalVector("_RainGISpecColorPercent", RainGISpecColor.Linear.WithAlpha(0f));
        Shader.SetGlobalTexture("_RainNormalTexArray", RainNormalTex != null ? RainNormalTex : DefaultRipples());

        float shine = AwayFromZero(m_RainSmoothNormalRange, 0.05f);
        float ripples = AwayFromZero(m_RainNormalNormalRange, 0.05f);
        Vector4 ramps = new(
            1f / shine,
            1f / ripples,
            -m_RainSmoothNormalStart / shine,
            -m_RainNnormalNormalStart / ripples
        );
        Shader.SetGlobalVector("_RainPercent", ramps * root);
        Vector4 strengths = new(m_RainSmoothStrength, m_RainNormalStrength, m_RainObjNormalStrength, 0);
        Shader.SetGlobalVector("_RainStrengths", strengths * GlobalMaxWet);

        float range = AwayFromZero(m_RainColorRange, 0.01f);
        float start = ColorRampStart(m_RainColorStart, range, root);
        Shader.SetGlobalVector("_RainPercentColor", new(1f / range, -start / range, 0, 0));
        Shader.SetGlobalFloat("_RainSmoothness", m_RainSmoothness);

        int columns = Math.Max(m_RainNormalSheetRowCol.X, 1);
        int rows = Math.Max(m_RainNormalSheetRowCol.Y, 1);
        Vector2 tilings = new Vector2(m_RainNormalUVTilling1, m_RainNormalUVTilling2) * TilingScale;
        Shader.SetGlobalVector("_RainUVScale", new(tilings.X, tilings.Y, 1f / columns, 1f / rows));
        if (_rainning)
            WriteRainAnimation(columns, rows);
    }

    private void WriteRainAnimation(int columns, int rows)
    {
        float seconds = Time.SinceSceneLoad;
        int frame = (int)MathF.Floor(seconds * m_RainNormalSheetFPS);
        float u = (frame % columns - 0.5f) / columns;
        float v = (rows - frame / columns % rows - 1.25f) / rows;
        Shader.SetGlobalVector("_RainUVAdd", new(u, v, u, v - 0.5f / rows));

        // The second size of ripples runs half a cycle ahead of the first.
        int frames = columns * rows;
        Shader.SetGlobalVector("_RainUVW", new(frame % frames, (frames / 2 + frame % frames) % frames, frames, 0));

        float Scroll(float speed) => speed * seconds - MathF.Floor(speed * seconds) - 0.5f;
        Shader.SetGlobalVector(
            "_RainNoiseUVScaleAdd",
            new(m_RainNoiseUVTilling * TilingScale, Scroll(m_RainNoiseUVSpeed.X), Scroll(m_RainNoiseUVSpeed.Y), 0)
        );
    }

    private Texture DefaultRipples()
    {
        if (DefaultRainNormalTex == null)
            DefaultRainNormalTex = VQ_ResourceManager.LoadAsset<TextureArray>(DefaultRainNormalName);
        if (DefaultRainNormalTex != null)
            return DefaultRainNormalTex;
        DebugLog.Error($"Load texture {DefaultRainNormalName} failed!");
        return DefaultRainNormalTex = Texture2D.LinearGray;
    }

    private void WriteSnowParams()
    {
        float upRange = AwayFromZero(m_SnowNormalRange, 0.05f);
        float colorRange = AwayFromZero(m_SnowColorRange, 0.02f);
        float colorStart = ColorRampStart(m_SnowColorStart, colorRange, MathF.Sqrt(EffectShare(GlobalSnow)));
        bool coversNothing =
            (upRange > 0f ? m_SnowNormalStart >= 1f : m_SnowNormalStart <= -1f)
            || (colorRange > 0f ? colorStart >= 1f : colorStart <= 0f);
        Vector4 ramps = new(1f / upRange, 1f / colorRange, -m_SnowNormalStart / upRange, -colorStart / colorRange);
        Shader.SetGlobalVector(SnowRange, coversNothing ? Vector4.Zero : ramps);
        Shader.SetGlobalVector("_GlobalSnowColor", SnowColor.WithAlpha(m_SnowSmoothness));
        Shader.SetGlobalFloat("_GlobalSnowStrength", GlobalMaxSnow);
        Shader.SetGlobalVector(
            "_GlobalSnowSpecColorGloss",
            m_SnowSpecColorGloss.WithAlpha(SpecularPower(m_SnowSpecColorGloss.A))
        );
    }

    /// <summary>
    /// Returns the linear brightness at which a colour ramp starts. It comes in from black or white as the weather
    /// grows, so that the effect spreads over more and more surfaces.
    /// </summary>
    private static float ColorRampStart(float start, float range, float progress) =>
        SimpleToLinear(
            start + (1f - progress) * (range > 0f ? MathF.Max(0.02f, 1f - start) : -MathF.Max(0.02f, start))
        );

    private static float SimpleToLinear(float value) => value * MathF.Abs(value);

    private static float AwayFromZero(float range, float least) =>
        range > 0f ? MathF.Max(least, range) : MathF.Min(-least, range);

    private static float SpecularPower(float gloss) => MathF.Pow(2f, gloss * 8f + 1f);
}
