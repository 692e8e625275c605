/*
 * Carries the current tier's values from Data into the pipeline, the global quality settings, the
 * shader keywords and a few static switches. Most steps choose among four values, passed in the
 * order SUPER to LOW. The shadow steps share an upper distance, which the close-up methods shorten
 * and ApplyShadowQuality sets again. ApplyResolutionQuality has to run before OnScreenResized can
 * do anything useful, since it stores the caps from which the scales are worked out again.
 */
using Stage.Graphics;

namespace QualityX;

// The steps that set up the pipeline and the shaders.
public partial class QualitySettingX
{
    private const string SHADER_QUA_HIGH_KEYWORD = "PELOR_QUALITY_HIGH";
    private const string SHADER_QUA_MID_KEYWORD = "PELOR_QUALITY_MID";

    /// <summary>The upper end for <see cref="UpdateShadowDistance"/>.</summary>
    private float m_CurShadowDistance;
    private float m_LastMinShadowDistance;
    /// <summary>
    /// Starting at -1 keeps a first call with a minimum of 0 and a share of 0 from passing for a
    /// repeated one.
    /// </summary>
    private float m_LastShadowDistacePercentage = -1f;
    private Volume? m_Volume;

    // The resolutions that the applied tier allows, and the scales that it has set.
    private Vector2Int m_SceneCap;
    private Vector2Int m_UICap;
    private float m_SceneScale = 1f;
    private float m_UIScale = 1f;

    /// <summary>Whether the tier has real-time shadows. Blob shadows show when it has none.</summary>
    public bool CurShadowOn { get; private set; } = true;

    /// <summary>
    /// Without a tier, the resolution falls back to the first cap and the LOD bias to that of
    /// SUPER.
    /// </summary>
    private bool HasTier => Quality is >= QualityXLevel.SUPER and <= QualityXLevel.LOW;

    public void ApplyShadowQuality()
    {
        float distance = ByTier(
            Data.m_ShadowDistanceSuper,
            Data.m_ShadowDistanceHigh,
            Data.m_ShadowDistanceMid,
            Data.m_ShadowDistanceLow
        );
        ShadowResolution resolution = ByTier(
            Data.m_ShadowResolutionSuper,
            Data.m_ShadowResolutionHigh,
            Data.m_ShadowResolutionMid,
            Data.m_ShadowResolutionLow
        );
        // At HIGH the stored upper end is the distance of SUPER, 30 by the initial values, while
        // the pipeline gets HIGH's own 20.
        m_CurShadowDistance = Quality == QualityXLevel.HIGH ? Data.m_ShadowDistanceSuper : distance;
        CurShadowOn = distance > 1f;
        // Must be read before the next line overwrites it, as the blob shadows are told only when
        // the state flips.
        bool wasOn = Pipeline.SupportsMainLightShadows;
        Pipeline.SupportsMainLightShadows = CurShadowOn;
        Pipeline.ShadowDistance = distance;
        // Each step of the enum doubles the resolution: 0 gives 512, 1 gives 1024 and 2 gives
        // 2048. A number that the enum does not define gets 512 instead of an arbitrary shift.
        Pipeline.ShadowResolution = Enum.IsDefined(resolution) ? 512 << (int)resolution : 512;
        // Also undoes the two cascades of SetCloseShadows.
        Pipeline.ShadowCascades = 4;
        if (wasOn == CurShadowOn)
            return;
        foreach (SimpleShadow blob in ObjectTable.OfType<SimpleShadow>())
            if (blob != null)
                blob.OnRealtimeShadowChange();
    }

    /// <summary>
    /// At SUPER, moves the shadow distance between a minimum and the tier's own, as when the camera zooms.
    /// </summary>
    public void UpdateShadowDistance(float minDistance, float per)
    {
        if (
            Quality != QualityXLevel.SUPER
            || (minDistance == m_LastMinShadowDistance && per == m_LastShadowDistacePercentage)
        )
            return;
        m_LastMinShadowDistance = minDistance;
        m_LastShadowDistacePercentage = per;
        // With a minimum of 10, an upper end of 30 and a share of 0.5 the distance is 20. After a
        // close-up call the upper end is the close-up distance, until ApplyShadowQuality runs
        // again.
        Pipeline.ShadowDistance = Maths.Lerp(minDistance, m_CurShadowDistance, per);
    }

    /// <summary>Short, sharp shadows for close-ups.</summary>
    public void SetHQShadowDistance() => SetCloseShadows(Data.m_HQShadowDistance);

    /// <summary>Even shorter and sharper shadows, for the face editor.</summary>
    public void SetFSHQShadowDistance() => SetCloseShadows(Data.m_FSShadowDistance);

    private void SetCloseShadows(float distance)
    {
        // Stores the distance as the upper end too, or the next UpdateShadowDistance at SUPER
        // would stretch the shadows again. Whether shadows are on at all is left as it was.
        Pipeline.ShadowDistance = m_CurShadowDistance = distance;
        Pipeline.ShadowCascades = 2;
    }

    public void ApplyShaderRunQuality()
    {
        bool isHigh = ByTier(Data.m_ShaderQuaSuper, Data.m_ShaderQuaHigh, Data.m_ShaderQuaMid, Data.m_ShaderQuaLow);
        Shader.DisableKeyword(isHigh ? SHADER_QUA_MID_KEYWORD : SHADER_QUA_HIGH_KEYWORD);
        Shader.EnableKeyword(isHigh ? SHADER_QUA_HIGH_KEYWORD : SHADER_QUA_MID_KEYWORD);
        GrassInteraction.s_EnableGrassAnim = isHigh;
        // Needs both flags: the initial obstacle values are true for all four tiers, yet MID and
        // LOW end up false because their shader flag is.
        GrassInteraction.s_EnableGrassObstacleAnim =
            isHigh
            && ByTier(
                Data.m_ShaderGrassObstacleAnimSuper,
                Data.m_ShaderGrassObstacleAnimHigh,
                Data.m_ShaderGrassObstacleAnimMid,
                Data.m_ShaderGrassObstacleAnimLOW
            );
        // Worse tiers have higher numbers, so an initial limit of HIGH lets SUPER and HIGH pass.
        PLightSimulator.EnablePL = Quality <= Data.m_ShaderPixelLightMinlevel;
    }

    public void ApplyResolutionQuality()
    {
        int index = HasTier
            ? ByTier(
                Data.m_ScreenResolutionIndexSuper,
                Data.m_ScreenResolutionIndexHigh,
                Data.m_ScreenResolutionIndexMid,
                Data.m_ScreenResolutionIndexLow
            )
            : 0;
        m_SceneCap = CapOf(Data.m_ScreenResolutionArray, index);
        m_UICap = CapOf(Data.m_UIScreenResolutionArray, index);
        Pipeline.RenderScale = m_SceneScale = ScaleFor(m_SceneCap);
        Pipeline.renderScaleUI = m_UIScale = ScaleFor(m_UICap);
    }

    /// <summary>Keeps the caps when the window has another size. A scale that a script has set since stays.</summary>
    private void OnScreenResized()
    {
        if (Pipeline.RenderScale == m_SceneScale)
            Pipeline.RenderScale = m_SceneScale = ScaleFor(m_SceneCap);
        // Checked apart from the scene, so a scale that a script has set for one does not stop the
        // other from following the window.
        if (Pipeline.renderScaleUI == m_UIScale)
            Pipeline.renderScaleUI = m_UIScale = ScaleFor(m_UICap);
    }

    /// <summary>
    /// An index past the end takes the last cap. Without any caps the result is 0 by 0, which
    /// CalculateResolutionScale treats as no limit.
    /// </summary>
    private static Vector2Int CapOf(Vector2Int[]? caps, int index) =>
        caps is { Length: > 0 } ? caps[Math.Clamp(index, 0, caps.Length - 1)] : default;

    private static float ScaleFor(Vector2Int cap) =>
        CalculateResolutionScale(Screen.Width, Screen.Height, cap.X, cap.Y);

    /// <summary>Scales down only a screen that exceeds the cap both ways, and only by more than a tenth.</summary>
    public static float CalculateResolutionScale(int w, int h, int maxW, int maxH)
    {
        if (h <= maxH || w <= maxW || maxW < 1 || maxH < 1)
            return 1f;
        // The larger ratio wins, so one side may stay above its cap: 2560 by 1440 under 2048 by
        // 1080 gives 0.8 and 0.75, hence 0.8 and a height of 1152. For 2200 by 1200 the ratio is
        // about 0.93, so the scale stays 1.
        float scale = MathF.Max((float)maxW / w, (float)maxH / h);
        return scale < 0.9f ? scale : 1f;
    }

    public void ApplyBoneBlendWeightsQua() =>
        QualitySettings.SkinWeights = ByTier(
            Data.m_BoneBlendWeightsSuper,
            Data.m_BoneBlendWeightsHigh,
            Data.m_BoneBlendWeightsMid,
            Data.m_BoneBlendWeightsLow
        );

    public void ApplyTexturesQuality()
    {
        // All three reasons together give a limit of 2, one or two give 1, and none gives 0.
        bool[] reasons =
        [
            Quality != QualityXLevel.NONE && Quality >= Data.m_TextureQuaLimitlevel,
            IsMemoryLow(),
            IsTextureCompressionNotSupport(),
        ];
        QualitySettings.MasterTextureLimit =
            !reasons.Contains(false) ? 2
            : reasons.Contains(true) ? 1
            : 0;
        int anisotropy = ByTier(
            Data.m_FilteringLimitsSuper,
            Data.m_FilteringLimitsHigh,
            Data.m_FilteringLimitsMid,
            Data.m_FilteringLimitsLow
        ).Y;
        QualitySettings.AnisotropicFiltering =
            anisotropy > 1 ? AnisotropicFiltering.Enable : AnisotropicFiltering.Disable;
        QualitySettings.SetGlobalAnisotropicFilteringLimits(0, anisotropy);
    }

    public void ApplyGlobalImageEffectQuality() => ApplyAntiAliasing(Quality);

    /// <summary>Applies a tier's multisampling, and its bloom and vignette to the volume at the main camera.</summary>
    public void ApplyAntiAliasing(QualityXLevel level)
    {
        // Low memory overrides both the tier and the GPU rules in SamplesOf.
        Pipeline.Samples = IsMemoryLow() ? 0 : SamplesOf(level);
        // Searches only while no volume is held, so later calls reuse the one found.
        if (m_Volume == null && SceneObject.FindWithTag("MainCamera") is var camera && camera != null)
            m_Volume = camera.GetComponentInChildren<Volume>();
        VolumeProfile? profile = m_Volume == null ? null : m_Volume.Profile;
        if (profile == null)
            return;
        if (profile.TryGet(out Bloom? bloom))
            bloom.Active = Pick(level, Data.m_BloomSuper, Data.m_BloomHigh, Data.m_BloomMid, Data.m_BloomLow);
        if (profile.TryGet(out Vignette? vignette))
            vignette.Active = HasVignetteOn(level);
    }

    /// <summary>True if the current tier shows the vignette at the main camera.</summary>
    internal bool HasVignette => HasVignetteOn(Quality);

    /// <summary>
    /// ApplyAntiAliasing passes the level it was given and HasVignette the current tier, so the two
    /// can differ.
    /// </summary>
    private bool HasVignetteOn(QualityXLevel level) =>
        Pick(level, Data.m_VignetteSuper, Data.m_VignetteHigh, Data.m_VignetteMid, Data.m_VignetteLow);

    private int SamplesOf(QualityXLevel level)
    {
        // The rules below run in order and later ones win. An initial 2 at HIGH becomes 4 on an
        // Arm GPU, an initial 4 at SUPER becomes 2 on a Qualcomm one, and a 32-bit process takes
        // the value of LOW whatever came before.
        int samples = Pick(level, Data.m_MsaaSuper, Data.m_MsaaHigh, Data.m_MsaaMid, Data.m_MsaaLow);
        if (m_IsArmGPU && samples >= 2)
            samples = 4;
        if (m_IsQualcommGPU && samples > 1)
            samples = 2;
        if (!Environment.Is64BitProcess)
            samples = Data.m_MsaaLow;
        // Rounds up to 1, 2, 4 or 8: 0 becomes 1, 3 becomes 4, and anything above 4 becomes 8.
        return samples switch
        {
            <= 1 => 1,
            2 => 2,
            <= 4 => 4,
            _ => 8,
        };
    }

    public void ApplyLodDistanceQuality() =>
        QualitySettings.LodBias = HasTier
            ? ByTier(Data.m_LODDitanceSuper, Data.m_LODDitanceHigh, Data.m_LODDitanceMid, Data.m_LODDitanceLow)
            : Data.m_LODDitanceSuper;
}
