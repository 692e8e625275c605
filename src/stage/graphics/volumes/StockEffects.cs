namespace Stage.Graphics;

/// <summary>A glow around the bright parts of the image.</summary>
public sealed class Bloom : VolumeComponent
{
    public readonly MinFloatParameter Threshold = new(0.9f, 0f);
    public readonly MinFloatParameter Intensity = new(0f, 0f);

    /// <summary>How far the glow spreads.</summary>
    public readonly ClampedFloatParameter Scatter = new(0.7f, 0f, 1f);
    public readonly ColorParameter Tint = new(Color.White);
}

/// <summary>Darkens the picture towards its corners.</summary>
public sealed class Vignette : VolumeComponent
{
    public readonly ColorParameter Color = new(Stage.Color.Black);
    public readonly Vector2Parameter Center = new(new(0.5f, 0.5f));
    public readonly ClampedFloatParameter Intensity = new(0f, 0f, 1f);
    public readonly ClampedFloatParameter Smoothness = new(0.2f, 0.01f, 1f);
}

public enum ToneMode
{
    None,
    Neutral,
    Filmic,
}

/// <summary>Tone mapping and basic colour adjustments.</summary>
public sealed class ToneCurve : VolumeComponent
{
    public readonly EnumParameter<ToneMode> Mode = new(ToneMode.None);

    /// <summary>The exposure in stops.</summary>
    public readonly FloatParameter Exposure = new(0f);
    public readonly ClampedFloatParameter Contrast = new(0f, -100f, 100f);
    public readonly ClampedFloatParameter Saturation = new(0f, -100f, 100f);
    public readonly ColorParameter Filter = new(Color.White);
}

/// <summary>Remaps each colour channel through a curve from 0 to 1. The master curve is applied first.</summary>
public sealed class ColorCurves : VolumeComponent
{
    public readonly CurveParameter Master = new(null);
    public readonly CurveParameter Red = new(null);
    public readonly CurveParameter Green = new(null);
    public readonly CurveParameter Blue = new(null);
}

/// <summary>Colour wheels for shadows, midtones and highlights; w shifts the brightness.</summary>
public sealed class LiftGammaGain : VolumeComponent
{
    public readonly Vector4Parameter Lift = new(new(1, 1, 1, 0));
    public readonly Vector4Parameter Gamma = new(new(1, 1, 1, 0));
    public readonly Vector4Parameter Gain = new(new(1, 1, 1, 0));
}
