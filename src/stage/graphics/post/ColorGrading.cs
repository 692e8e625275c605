namespace Stage.Graphics;

/// <summary>Hands the settings of tone, colour and vignette to the picture's last draw.</summary>
internal sealed class ColorGrading
{
    private Texture2D? table;
    private AnimationCurve?[] drawn = [];

    public void Apply(VolumeStack stack, SceneMaterial uber)
    {
        void set(string keyword, bool on) { if (on) uber.EnableKeyword(keyword); else uber.DisableKeyword(keyword); }

        ToneCurve tone = stack.Get<ToneCurve>();
        Color filter = tone.Filter.Value.Linear * MathF.Pow(2f, tone.Exposure);
        uber.SetVector("_ToneFilter", new(filter.R, filter.G, filter.B, 0));
        uber.SetVector("_ToneParams", new(tone.Contrast / 100f + 1f, tone.Saturation / 100f + 1f, 0, 0));
        set("TONE_NEUTRAL", tone.Mode.Value == ToneMode.Neutral);
        set("TONE_FILMIC", tone.Mode.Value == ToneMode.Filmic);

        LiftGammaGain wheels = stack.Get<LiftGammaGain>();
        Vector4 lift = Wheel(wheels.Lift, 0.15f), gamma = Wheel(wheels.Gamma, 0.8f), gain = Wheel(wheels.Gain, 0.8f);
        uber.SetVector("_Lift", lift);
        uber.SetVector("_Gamma", new(1f / MathF.Max(gamma.X + 1f, 0.001f), 1f / MathF.Max(gamma.Y + 1f, 0.001f), 1f / MathF.Max(gamma.Z + 1f, 0.001f), 0));
        uber.SetVector("_Gain", gain + new Vector4(1, 1, 1, 0));

        ColorCurves curves = stack.Get<ColorCurves>();
        AnimationCurve?[] now = [curves.Red, curves.Green, curves.Blue, curves.Master];
        bool hasCurves = Array.Exists(now, c => c is { Length: > 0 });
        set("CURVES", hasCurves);
        if (hasCurves) uber.SetTexture("_CurveTex", Table(now));

        Vignette vignette = stack.Get<Vignette>();
        set("VIGNETTE", vignette.Intensity > 0f);
        Color dark = vignette.Color.Value.Linear;
        Vector2 center = vignette.Center;
        uber.SetVector("_VignetteColor", new(dark.R, dark.G, dark.B, 0));
        uber.SetVector("_VignettePlace", new(center.X, center.Y, vignette.Intensity * 3f, vignette.Smoothness * 5f));
    }

    /// <summary>A wheel's colour moves the channels against each other and leaves the brightness to w.</summary>
    private static Vector4 Wheel(Vector4 wheel, float strength)
    {
        Color c = ((Color)wheel).Linear * strength;
        float gray = c.R * 0.2126f + c.G * 0.7152f + c.B * 0.0722f;
        return new(c.R - gray + wheel.W, c.G - gray + wheel.W, c.B - gray + wheel.W, 0);
    }

    private Texture2D Table(AnimationCurve?[] curves)
    {
        if (table != null && drawn.SequenceEqual(curves)) return table;
        if (table == null) table = new(256, 1, mipmaps: false, linear: true) { Name = "Colour Curves", WrapMode = TextureWrap.Clamp };
        for (int x = 0; x < 256; x++)
        {
            float at = x / 255f;
            float value(int i) => curves[i] is { Length: > 0 } curve ? curve.Evaluate(at) : at;
            table.SetPixel(x, 0, new(value(0), value(1), value(2), value(3)));
        }
        table.Apply();
        drawn = curves;
        return table;
    }
}
