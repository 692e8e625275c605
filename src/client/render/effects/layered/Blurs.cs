using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// A plain, directional or radial blur whose radius can be large and can vary smoothly. It works on a pyramid of ever
/// smaller layers, so its cost hardly grows with the radius.
/// </summary>
public sealed class Blurs : PostProcessComponentBase
{
    public readonly BlurTypeParameter blurType = new(BlurType.Blur);
    public readonly ClampedFloatParameter strength = new(0f, 0f, 1f);
    public readonly ClampedFloatParameter maxRadius = new(0.5f, 0f, 1f);

    // The red channel of these masks scales the radius of the plain blur.
    public readonly TextureParameter blurStrengthMap1 = new(null);
    public readonly ClampedFloatParameter blurStrengthMap1Strength = new(1f, 0f, 1f);
    public readonly Vector4Parameter blurStrengthMap1ScaleOffset = new(OrxPostProcessUtil.WholeScreen);
    public readonly BoolParameter blurStrengthMap1KeepAspect = new(false);
    public readonly TextureParameter blurStrengthMap2 = new(null);
    public readonly ClampedFloatParameter blurStrengthMap2Strength = new(0f, 0f, 1f);
    public readonly Vector4Parameter blurStrengthMap2ScaleOffset = new(OrxPostProcessUtil.WholeScreen);
    public readonly BoolParameter blurStrengthMap2KeepAspect = new(false);

    /// <summary>In degrees, anticlockwise from the horizontal.</summary>
    public readonly ClampedFloatParameter blurDirectionAngle = new(0f, 0f, 180f);

    // The radial blur's centre and radii are fractions of the screen.
    public readonly Vector2Parameter radialBlurCenterPos = new(new(0.5f, 0.5f));
    public readonly ClampedFloatParameter radialBlurClearRadius = new(0.15f, 0f, 0.5f);
    public readonly ClampedFloatParameter radialBlurTransitionRadius = new(1f, 0.2f, 1.5f);
    public readonly ClampedFloatParameter radialBlurOffsetPercent = new(0.2f, 0f, 0.5f);

    private readonly Dictionary<BlurType, LayerRenderer> m_Renderers = new()
    {
        [BlurType.Blur] = new LayerRendererBlur(),
        [BlurType.DirectionalBlur] = new LayerRendererDirectionalBlur(),
        [BlurType.RadialBlur] = new LayerRendererRadialBlur(),
    };

    public override EPostProcessRenderQueue GetRenderQueue() => EPostProcessRenderQueue.BeforePostProcess;

    public override bool NeedSwapBuffer() => true;

    public override bool IsActive() => strength > 0.001f && maxRadius > 0.01f;

    public override bool Render(RenderParams param, CameraView view) =>
        m_Renderers.TryGetValue(blurType, out LayerRenderer? renderer) && renderer.Render(param, this);
}
