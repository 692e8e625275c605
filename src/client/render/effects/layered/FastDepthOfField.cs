using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>The settings of the blur that grows with the distance from the camera.</summary>
public sealed partial class FastDepthOfField : VolumeComponent, IPostProcessComponent
{
    /// <summary>Below 1, the effect is never active.</summary>
    [PerHost]
    public static int quality = 1;

    public readonly ClampedFloatParameter strength = new(0f, 0f, 1f);

    /// <summary>The distance at which the blur begins.</summary>
    public readonly MinFloatParameter start = new(10f, 0f);

    /// <summary>The distance at which the blur has its full radius.</summary>
    public readonly MinFloatParameter end = new(50f, 0f);
    public readonly ClampedFloatParameter maxRadius = new(0.5f, 0f, 1f);

    public bool IsActive() =>
        quality >= 1
        && SystemInfo.GraphicsShaderLevel >= 35
        && SystemInfo.SupportedRenderTargetCount >= 2
        && strength > 0.001f
        && maxRadius > 0.01f;

    public bool IsTileCompatible() => false;
}
