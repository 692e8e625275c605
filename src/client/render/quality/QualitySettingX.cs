using SceneConfig;
using Stage.Graphics;
using Stage.Scenes;
using VQ.Lua;
using VQ.Manager;

namespace QualityX;

/// <summary>Holds the current quality tier and applies it to the pipeline, the shaders and the scene.</summary>
public partial class QualitySettingX
{
    public static readonly string MID_EFFECTS_ROOT = "MID";
    public static readonly string HIGH_EFFECTS_ROOT = "HIGH";

    private const string ConfigName = "SceneRuntimeConfig";
    private const string MID_QUA_ROOT = "InVisible_MID";
    private const string LOW_QUA_ROOT = "InVisible_LOW";

    [PerHost]
    private static QualitySettingX? instance;

    private readonly int m_SystemMemorySize = SystemInfo.SystemMemorySize;
    private readonly bool m_SupportsAstc = SystemInfo.SupportsCompressedTextures;
    private readonly bool m_IsArmGPU = IsVendor("arm");
    private readonly bool m_IsQualcommGPU = IsVendor("qualcomm");
    private QualityXLevel m_EffectLocalLevel = QualityXLevel.NONE;

    // What was found in the current scene.
    private string? m_CurSceneName;
    private SceneObject? m_MidQuaRootObj;
    private SceneObject? m_LowQuaRootObj;
    private SceneRuntimeConfig? sceneRuntimeConfig;
    private LodGroup[] m_LODGroups = [];
    private PelorFog? m_PelorFog;

    public QualitySettingX()
    {
        SceneManager.SceneUnloaded += OnSceneUnloaded;
        SceneManager.SceneLoaded += OnSceneLoaded;
        StageHost.Current.Graphics.ScreenResized += OnScreenResized;
        QualitySettingData? data = VQ_ResourceManager.LoadPlainAssetData<QualitySettingData>("QualitySettingData");
        QualitySettingData = data != null ? data : new();
    }

    public static QualitySettingX Instance => instance ??= new();

    public QualityXLevel Quality { get; private set; } = QualityXLevel.SUPER;
    public int QualityNumber => (int)Quality;
    public QualitySettingData QualitySettingData { get; }

    /// <summary>True on the two best tiers, which can afford the expensive screen effects.</summary>
    public bool IsHighOrBetter => Quality is QualityXLevel.SUPER or QualityXLevel.HIGH;

    // The action player asks these before it shakes the camera or blurs the screen for a skill.
    public bool m_SkillShakeReady = true;
    public bool m_SkillBlurReady = true;

    private QualitySettingData Data => QualitySettingData;
    private static PipelineSettings Pipeline => StageHost.Current.Graphics.Pipeline;

    /// <summary>Stores and applies a tier. A level outside 0 to 3 applies the stored tier again.</summary>
    public void SetGlobalQuality(int level)
    {
        QualitySettings.SetQualityLevel(QualitySettings.Names.Length - 1);
        if (level is >= 0 and <= 3)
            Quality = (QualityXLevel)level;
        ApplyShadowQuality();
        ApplyShaderRunQuality();
        ApplyResolutionQuality();
        ApplyBoneBlendWeightsQua();
        ApplyTexturesQuality();
        ApplyGlobalImageEffectQuality();
        ApplyLodDistanceQuality();
        ApplyInVisibleSceneObjs();
        ApplyMirrorQuality();
        ApplyEffectsQuality();
        RecordedDraws.Prepare(Quality);
    }

    public void ResetGlobalQuality() => SetGlobalQuality(QualityNumber);

    /// <summary>Stores a tier without applying it.</summary>
    public void SetQuality(QualityXLevel quality) => Quality = quality;

    /// <summary>The GPU's class, from 0 for the best to 3. Without the table of GPU names it is 0.</summary>
    public int GetAutoLevelByGPU()
    {
        GPUMobilePlatform? table = VQ_ResourceManager.LoadPlainAssetData<GPUMobilePlatform>("GPUMobilePlatform");
        if (table == null)
            return 0;
        int level = table.GetLevel();
        VQ_ResourceManager.GetInstance().UnloadAsset(table);
        return level;
    }

    /// <summary>The memory level, from 0 for the largest to 3. Only whole gigabytes count.</summary>
    public int GetMemoryLevel()
    {
        int gigabytes = m_SystemMemorySize / 1024;
        return gigabytes >= Data.Android_SuperMemoryMin ? 0
            : gigabytes >= Data.Android_HighMemoryMin ? 1
            : gigabytes >= Data.Android_MidMemoryMin ? 2
            : 3;
    }

    public bool IsMemoryLow() => m_SystemMemorySize < Data.m_TextureQuaAndroidLimitMemorySize;

    public bool IsTextureCompressionNotSupport() => !m_SupportsAstc;

    /// <summary>
    /// Shows the layers of a spawned effect that a tier allows. NONE stands for the tier of the player's own effects.
    /// </summary>
    public void SetEffectQuality(SceneObject? o, QualityXLevel localLevel = QualityXLevel.NONE)
    {
        m_EffectLocalLevel = localLevel;
        EffectLayers? layers = o == null ? null : o.GetComponent<EffectLayers>();
        if (layers != null)
            layers.ApplyQuality(
                m_EffectLocalLevel != QualityXLevel.NONE
                    ? m_EffectLocalLevel
                    : QualityNewSetting.Instance.GetEffectQualitySelf()
            );
    }

    public void EnableLODGroup(bool enable)
    {
        foreach (LodGroup group in m_LODGroups)
            if (group != null)
                group.Enabled = enable;
    }

    public void EnablePelorFog(bool enable)
    {
        if (m_PelorFog != null)
            m_PelorFog.Enabled = enable;
    }

    public void EnableSkillShake(bool enable) => m_SkillShakeReady = enable;

    public bool SkillShakeIsReady() => m_SkillShakeReady;

    public void EnableSkillBlur(bool enable) => m_SkillBlurReady = enable;

    public bool SkillBlurIsReady() => m_SkillBlurReady;

    public void ApplyInVisibleSceneObjs()
    {
        // Find sees only active objects, so the roots are kept once they are found.
        if (m_MidQuaRootObj == null)
            m_MidQuaRootObj = SceneObject.Find(MID_QUA_ROOT);
        if (m_LowQuaRootObj == null)
            m_LowQuaRootObj = SceneObject.Find(LOW_QUA_ROOT);
        m_MidQuaRootObj.SetActiveLua(ByTier(true, true, false, false));
        m_LowQuaRootObj.SetActiveLua(ByTier(true, true, true, false));
    }

    public void ApplyMirrorQuality()
    {
        bool enabled = ByTier(
            Data.m_MirrorEnabledSuper,
            Data.m_MirrorEnabledHigh,
            Data.m_MirrorEnabledMid,
            Data.m_MirrorEnabledLow
        );
        foreach (CustomMirror mirror in StageObject.FindAll<CustomMirror>())
            mirror.Enabled = enabled;
    }

    /// <summary>Applies the tier to the effects that stand in the scene.</summary>
    public void ApplyEffectsQuality()
    {
        if (sceneRuntimeConfig == null)
        {
            SceneObject? owner = SceneObject.Find(ConfigName);
            if (owner == null)
                return;
            sceneRuntimeConfig = owner.GetComponent<SceneRuntimeConfig>();
            if (sceneRuntimeConfig == null)
            {
                DebugLog.ErrorFormat(
                    "当前场景有 sceneRuntimeConfig {0} 没有SceneRuntimeConfig 脚本",
                    SceneManager.ActiveScene.Name
                );
                return;
            }
        }
        foreach (EffectLayers? layers in sceneRuntimeConfig.Layers)
            if (layers != null)
                layers.ApplyQuality(Quality);
    }

    private void OnSceneLoaded(Scene scene, SceneLoadMode mode)
    {
        if (mode != SceneLoadMode.Single)
            return;
        m_LODGroups = StageObject.FindAll<LodGroup>();
        m_PelorFog = StageObject.FindOne<PelorFog>();
        m_CurSceneName = scene.Name;
    }

    private void OnSceneUnloaded(Scene scene)
    {
        if (scene.Name != m_CurSceneName)
            return;
        m_MidQuaRootObj = null;
        m_LowQuaRootObj = null;
        sceneRuntimeConfig = null;
        m_LODGroups = [];
        m_PelorFog = null;
    }

    private T ByTier<T>(T super, T high, T mid, T low) => Pick(Quality, super, high, mid, low);

    /// <summary>A level that is no tier takes the LOW value.</summary>
    internal static T Pick<T>(QualityXLevel level, T super, T high, T mid, T low) =>
        level switch
        {
            QualityXLevel.SUPER => super,
            QualityXLevel.HIGH => high,
            QualityXLevel.MID => mid,
            _ => low,
        };

    private static bool IsVendor(string name) =>
        SystemInfo.GraphicsDeviceVendor.StartsWith(name, StringComparison.OrdinalIgnoreCase);
}
