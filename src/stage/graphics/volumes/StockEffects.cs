namespace Stage.Graphics;

/// <summary>Light that spills from what is brighter than white.</summary>
public sealed class Bloom : VolumeComponent
{
    public readonly MinFloatParameter Threshold = new(0.9f, 0f);
    public readonly MinFloatParameter Intensity = new(0f, 0f);

    /// <summary>How far it spills.</summary>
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

/// <summary>Brings light of any strength into what a screen can show.</summary>
public sealed class ToneCurve : VolumeComponent
{
    public readonly EnumParameter<ToneMode> Mode = new(ToneMode.None);

    /// <summary>In stops.</summary>
    public readonly FloatParameter Exposure = new(0f);
    public readonly ClampedFloatParameter Contrast = new(0f, -100f, 100f);
    public readonly ClampedFloatParameter Saturation = new(0f, -100f, 100f);
    public readonly ColorParameter Filter = new(Color.White);
}

/// <summary>Each colour through a curve from 0 to 1; the master one comes first.</summary>
public sealed class ColorCurves : VolumeComponent
{
    public readonly CurveParameter Master = new(null);
    public readonly CurveParameter Red = new(null);
    public readonly CurveParameter Green = new(null);
    public readonly CurveParameter Blue = new(null);
}

/// <summary>Colours for the dark, middle and bright tones; w shifts the strength.</summary>
public sealed class LiftGammaGain : VolumeComponent
{
    public readonly Vector4Parameter Lift = new(new(1, 1, 1, 0));
    public readonly Vector4Parameter Gamma = new(new(1, 1, 1, 0));
    public readonly Vector4Parameter Gain = new(new(1, 1, 1, 0));
}
