using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>The settings of automatic exposure. Luminances are in stops above an 18 % grey.</summary>
public sealed class AutoExposure : VolumeComponent, IPostProcessComponent
{
    public const float EVRangeMin = -9f;
    public const float EVRangeMax = 9f;

    public readonly BoolParameter enable = new(false);

    /// <summary>Profiles may set it, but it has no effect.</summary>
    public readonly BoolParameter disableIfNotRun = new(false);

    // Each part of the frame is clamped to this range before the average is taken.
    public readonly ClampedFloatParameter inputMinLuminance = Stops(-2f);
    public readonly ClampedFloatParameter inputMaxLuminance = Stops(7f);

    /// <summary>The average luminance that is left as it is.</summary>
    public readonly ClampedFloatParameter midGreyLuminance = Stops(0f);

    /// <summary>How much of the difference from that luminance is corrected.</summary>
    public readonly ClampedFloatParameter luminancePercent = new(75f, 0f, 100f);

    // The range that is corrected. With a maximum of 0, bright frames are never darkened.
    public readonly ClampedFloatParameter minLuminance = Stops(-5.5f);
    public readonly ClampedFloatParameter maxLuminance = Stops(0f);

    /// <summary>Added to the exposure, as is <see cref="keyValueAdd"/>.</summary>
    public readonly ClampedFloatParameter keyValue = Stops(0f);
    public readonly EyeAdaptationParameter eyeAdaptation = new(EyeAdaptation.Progressive);

    // The rates per second at which the exposure follows a scene that gets brighter, and one that gets darker.
    public readonly MinFloatParameter speedUp = new(2f, 0f);
    public readonly MinFloatParameter speedDown = new(1f, 0f);
    public readonly MinFloatParameter keyValueAdd = new(0f, 0f);

    public bool IsActive() => enable && luminancePercent > 0f;

    public bool IsTileCompatible() => true;

    private static ClampedFloatParameter Stops(float value) => new(value, EVRangeMin, EVRangeMax);
}
