namespace PostProcessingX;

/// <summary>The screen effects that scripts and actions can switch for a camera. The first three do nothing.</summary>
public enum EImageEffectType
{
    Bloom = 0,
    ColorCorrectionCurves = 1,
    DepthOfFieldDeprecated = 2,
    LensDistortionBlurX = 3,
    RadialBlurX = 4,
    DirectionalBlurX = 5,
    SandStorm = 6,
    Sequence = 7,
    DecalFade = 8,
    GaussianBlurX = 9,
    ScreenFlowX = 10,
    ScreenFlowSimpleX = 11,
    VignetteX = 12,
    FastDepthOfFieldX = 13,
}
