using Stage.Graphics;

namespace Stage;

public enum ShadowQuality
{
    Disable,
    HardOnly,
    All,
}

public enum ShadowResolution
{
    Low,
    Medium,
    High,
    VeryHigh,
}

public enum ShadowProjection
{
    CloseFit,
    StableFit,
}

public enum ShadowMaskMode
{
    ShadowMask,
    DistanceShadowMask,
}

public enum AnisotropicFiltering
{
    Disable,
    Enable,
    ForceEnable,
}

public enum SkinWeights
{
    OneBone = 1,
    TwoBones = 2,
    FourBones = 4,
    Unlimited = 255,
}

/// <summary>Rendering quality. The levels are only names: the code that picks a level also sets each value.</summary>
public static class QualitySettings
{
    private const string SoftParticlesKeyword = "SOFT_PARTICLES";
    private static QualityState State => StageHost.Current.Graphics.Quality;
    private static PipelineSettings Pipeline => StageHost.Current.Graphics.Pipeline;

    public static string[] Names => ["Low", "Medium", "High"];

    public static int GetQualityLevel() => State.Level;

    public static void SetQualityLevel(int index) => State.Level = Maths.Clamp(index, 0, Names.Length - 1);

    public static void IncreaseLevel() => SetQualityLevel(State.Level + 1);

    public static void DecreaseLevel() => SetQualityLevel(State.Level - 1);

    /// <summary>
    /// The number of top mipmap levels that are skipped in mipmapped textures, except in the interface's pictures.
    /// </summary>
    public static int MasterTextureLimit
    {
        get => State.DroppedMipmaps;
        set => State.DroppedMipmaps = Math.Max(0, value);
    }
    public static AnisotropicFiltering AnisotropicFiltering
    {
        get => State.Anisotropic;
        set => State.Anisotropic = value;
    }

    public static void SetGlobalAnisotropicFilteringLimits(int min, int max) =>
        (State.MinAnisotropy, State.MaxAnisotropy) = (Math.Max(1, min), Math.Max(1, max));

    /// <summary>The maximum number of bones that influence one vertex.</summary>
    public static SkinWeights SkinWeights
    {
        get => State.SkinWeights;
        set
        {
            State.SkinWeights = value;
            Shader.SetGlobalFloat("_SkinWeights", (int)value);
        }
    }

    /// <summary>Values above 1 keep the more detailed models at greater distances.</summary>
    public static float LodBias
    {
        get => State.LodBias;
        set => State.LodBias = MathF.Max(0.01f, value);
    }

    /// <summary>
    /// The seconds within which levels of detail fade into each other; 0 swaps them at once. Both are drawn meanwhile.
    /// Surfaces of shaders without the keyword "LOD_FADE_CROSSFADE" do not fade.
    /// </summary>
    public static float LodFadeTime
    {
        get => State.LodFadeTime;
        set => State.LodFadeTime = MathF.Max(0f, value);
    }
    public static int MaximumLodLevel
    {
        get => State.FinestLod;
        set => State.FinestLod = Math.Max(0, value);
    }

    /// <summary>The maximum number of point and spot lights on one object, at most 8.</summary>
    public static int PixelLightCount
    {
        get => State.LightsPerObject;
        set => State.LightsPerObject = Math.Clamp(value, 0, 8);
    }

    /// <summary>The number of display refreshes that each frame waits for, from 0 to 4.</summary>
    public static int VSyncCount
    {
        get => StageHost.Current.Graphics.SwapInterval;
        set => StageHost.Current.Graphics.SwapInterval = value;
    }

    /// <summary>
    /// Lets particles fade out before the surfaces that they would cut into. Every camera then copies its depth.
    /// </summary>
    public static bool SoftParticles
    {
        get => StageHost.Current.Graphics.Globals.Has(SoftParticlesKeyword);
        set => StageHost.Current.Graphics.Globals.Switch(SoftParticlesKeyword, value);
    }

    public static ShadowQuality Shadows
    {
        get =>
            !Pipeline.SupportsMainLightShadows ? ShadowQuality.Disable
            : Pipeline.SupportsSoftShadows ? ShadowQuality.All
            : ShadowQuality.HardOnly;
        set =>
            (Pipeline.SupportsMainLightShadows, Pipeline.SupportsSoftShadows) = (
                value != ShadowQuality.Disable,
                value != ShadowQuality.HardOnly
            );
    }
    public static float ShadowDistance
    {
        get => Pipeline.ShadowDistance;
        set => Pipeline.ShadowDistance = value;
    }
    public static int ShadowCascades
    {
        get => Pipeline.ShadowCascades;
        set => Pipeline.ShadowCascades = value;
    }

    /// <summary>Where the first of two shadow cascades ends, as a fraction of the shadow distance.</summary>
    public static float ShadowCascade2Split
    {
        get => Pipeline.ShadowCascade2Split;
        set => Pipeline.ShadowCascade2Split = value;
    }

    /// <summary>Where the first three of four shadow cascades end, as fractions of the shadow distance.</summary>
    public static Vector3 ShadowCascade4Split
    {
        get => Pipeline.ShadowCascade4Split;
        set => Pipeline.ShadowCascade4Split = value;
    }

    /// <summary>
    /// A stable fit keeps the edges of shadows still while the camera moves. A close fit makes them sharper.
    /// </summary>
    public static ShadowProjection ShadowProjection
    {
        get => Pipeline.ShadowProjection;
        set => Pipeline.ShadowProjection = value;
    }
    public static ShadowResolution ShadowResolution
    {
        get => (ShadowResolution)Maths.Clamp((int)MathF.Log2(Pipeline.ShadowResolution / 512f), 0, 3);
        set => Pipeline.ShadowResolution = 512 << Math.Clamp((int)value, 0, 3);
    }
    public static int AntiAliasing
    {
        get => Pipeline.Samples;
        set => Pipeline.Samples = value;
    }

    /// <summary>The scene's resolution relative to the screen's. It does not affect the UI.</summary>
    public static float RenderScale
    {
        get => Pipeline.RenderScale;
        set => Pipeline.RenderScale = value;
    }
}

/// <summary>The quality settings of one host.</summary>
internal sealed class QualityState
{
    public int Level = 2;
    public int MinAnisotropy = 8;
    public int MaxAnisotropy = 16;
    public int DroppedMipmaps;
    public int FinestLod;
    public int LightsPerObject = 8;
    public int ShaderLod = int.MaxValue;
    public AnisotropicFiltering Anisotropic = AnisotropicFiltering.Enable;
    public SkinWeights SkinWeights = SkinWeights.FourBones;
    public float LodBias = 1f;
    public float LodFadeTime;

    public int AnisotropyOf(Texture texture) =>
        Anisotropic switch
        {
            AnisotropicFiltering.Disable => 1,
            AnisotropicFiltering.Enable => Math.Clamp(texture.Anisotropy, 1, MaxAnisotropy),
            _ => Math.Min(Math.Max(texture.Anisotropy, MinAnisotropy), MaxAnisotropy),
        };
}
