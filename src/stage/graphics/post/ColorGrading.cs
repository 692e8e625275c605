/*
 * Turns the blended volume settings into shader values and keywords on the final pass's material.
 * Apply runs four independent steps, each reading one component from the stack and writing to the
 * material. PostProcessStage calls it after the effects, because they can replace that material.
 * Only the curves keep state between calls: a lookup texture and the curves it was built from, so
 * that it is rebuilt only when they differ.
 */
namespace Stage.Graphics;

/// <summary>Passes the tone mapping, colour grading and vignette settings to the final pass.</summary>
internal sealed class ColorGrading
{
    private static readonly Vector4 NeutralWheel = new(1, 1, 1, 0);
    private readonly AnimationCurve?[] drawn = new AnimationCurve?[4];
    private Texture2D? table;

    /// <summary>Sets the values, and disables the keywords of all features whose settings are neutral.</summary>
    public void Apply(VolumeStack stack, SceneMaterial uber)
    {
        ApplyTone(stack.Get<ToneCurve>(), uber);
        ApplyWheels(stack.Get<LiftGammaGain>(), uber);
        ApplyCurves(stack.Get<ColorCurves>(), uber);
        ApplyVignette(stack.Get<Vignette>(), uber);
    }

    private static void ApplyTone(ToneCurve tone, SceneMaterial uber)
    {
        // Exposure counts in stops: +1 doubles the filter colour and -1 halves it.
        uber.SetColor("_ToneFilter", tone.Filter.Value.Linear * MathF.Pow(2f, tone.Exposure));
        uber.SetVector("_ToneParams", new(tone.Contrast / 100f + 1f, tone.Saturation / 100f + 1f, 0, 0));
        uber.SetKeyword("CONTRAST", tone.Contrast != 0f);
        uber.SetKeyword("TONE_NEUTRAL", tone.Mode.Value == ToneMode.Neutral);
        uber.SetKeyword("TONE_FILMIC", tone.Mode.Value == ToneMode.Filmic);
    }

    private static void ApplyWheels(LiftGammaGain wheels, SceneMaterial uber)
    {
        uber.SetKeyword(
            "WHEELS",
            wheels.Lift.Value != NeutralWheel || wheels.Gamma.Value != NeutralWheel || wheels.Gain.Value != NeutralWheel
        );
        Vector4 gamma = Wheel(wheels.Gamma, 0.8f);
        // The floor keeps the divisor positive for shifts of -1 or below and so limits the
        // exponent to 1000. A shift of 0 gives 1, which changes nothing.
        static float Power(float shift) => 1f / MathF.Max(shift + 1f, 0.001f);
        uber.SetVector("_Lift", Wheel(wheels.Lift, 0.15f));
        uber.SetVector("_Gamma", new(Power(gamma.X), Power(gamma.Y), Power(gamma.Z), 0));
        uber.SetVector("_Gain", Wheel(wheels.Gain, 0.8f) + NeutralWheel);
    }

    private void ApplyCurves(ColorCurves curves, SceneMaterial uber)
    {
        ReadOnlySpan<AnimationCurve?> now = [curves.Red, curves.Green, curves.Blue, curves.Master];
        bool hasCurves = false;
        foreach (AnimationCurve? curve in now)
            hasCurves |= curve is { Length: > 0 };
        uber.SetKeyword("CURVES", hasCurves);
        if (hasCurves)
            uber.SetTexture("_CurveTex", Table(now));
    }

    private static void ApplyVignette(Vignette vignette, SceneMaterial uber)
    {
        Vector2 center = vignette.Center;
        float power = vignette.Smoothness * 5f;
        uber.SetKeyword("VIGNETTE", vignette.Intensity > 0f);
        // A smoothness of 0.2 gives a power of 1.
        uber.SetKeyword("CURVED_VIGNETTE", power != 1f); // the usual smoothness needs no power function
        uber.SetColor("_VignetteColor", vignette.Color.Value.Linear);
        uber.SetVector("_VignettePlace", new(center.X, center.Y, vignette.Intensity * 3f, power));
    }

    /// <summary>
    /// Converts a colour wheel to channel offsets. Its colour changes only the balance; w changes brightness.
    /// </summary>
    private static Vector4 Wheel(Vector4 wheel, float strength)
    {
        Color c = ((Color)wheel).Linear * strength;
        // The weights add up to 1, so subtracting gray leaves offsets whose weighted sum is zero.
        // Pure red at strength 0.8 gives about 0.63, -0.17 and -0.17; white gives zeros. W is
        // added afterwards, unscaled by strength.
        float gray = c.R * 0.2126f + c.G * 0.7152f + c.B * 0.0722f;
        return new(c.R - gray + wheel.W, c.G - gray + wheel.W, c.B - gray + wheel.W, 0);
    }

    private Texture2D Table(ReadOnlySpan<AnimationCurve?> curves)
    {
        if (table != null && curves.SequenceEqual(drawn))
            return table;
        if (table == null)
            table = new(256, 1, mipmaps: false, linear: true) { Name = "Colour Curves", WrapMode = TextureWrap.Clamp };
        // Must precede the loop: Value reads the curves from drawn, since a local function cannot
        // capture a span.
        curves.CopyTo(drawn);
        for (int x = 0; x < 256; x++)
        {
            float at = x / 255f;
            // A missing or empty curve returns its input, leaving that channel unchanged. Dividing
            // by 255 puts the last texel at exactly 1.
            float Value(int i) => drawn[i] is { Length: > 0 } curve ? curve.Evaluate(at) : at;
            table.SetPixel(x, 0, new(Value(0), Value(1), Value(2), Value(3)));
        }
        table.Apply();
        return table;
    }
}
