namespace QualityX;

/// <summary>What each quality tier sets. The initial values serve when the content has no such asset.</summary>
public class QualitySettingData : DataAsset
{
    // Metres. A distance of 1 or less turns real-time shadows off.
    public float m_ShadowDistanceSuper = 30f;
    public float m_ShadowDistanceHigh = 20f;
    public float m_ShadowDistanceMid = 0f;
    public float m_ShadowDistanceLow = 0f;
    public float m_HQShadowDistance = 8f;
    public float m_FSShadowDistance = 5f;
    public ShadowResolution m_ShadowResolutionSuper = ShadowResolution.High;
    public ShadowResolution m_ShadowResolutionHigh = ShadowResolution.Medium;
    public ShadowResolution m_ShadowResolutionMid = ShadowResolution.Low;
    public ShadowResolution m_ShadowResolutionLow = ShadowResolution.Low;

    // The high-quality shader keyword, and whether grass moves.
    public bool m_ShaderQuaSuper = true;
    public bool m_ShaderQuaHigh = true;
    public bool m_ShaderQuaMid = false;
    public bool m_ShaderQuaLow = false;
    public bool m_ShaderGrassObstacleAnimSuper = true;
    public bool m_ShaderGrassObstacleAnimHigh = true;
    public bool m_ShaderGrassObstacleAnimMid = true;
    public bool m_ShaderGrassObstacleAnimLOW = true;

    /// <summary>The worst tier that still has simulated point lights.</summary>
    public QualityXLevel m_ShaderPixelLightMinlevel = QualityXLevel.HIGH;

    // Caps for the size at which the scene and the UI are drawn, and each tier's index into both.
    public Vector2Int[] m_ScreenResolutionArray = [new(3072, 1620), new(2048, 1080), new(1440, 810), new(1120, 640)];
    public Vector2Int[] m_UIScreenResolutionArray = [new(3072, 1620), new(2048, 1080), new(1440, 810), new(1120, 640)];
    public int m_ScreenResolutionIndexSuper = 0;
    public int m_ScreenResolutionIndexHigh = 1;
    public int m_ScreenResolutionIndexMid = 2;
    public int m_ScreenResolutionIndexLow = 3;

    public SkinWeights m_BoneBlendWeightsSuper = SkinWeights.FourBones;
    public SkinWeights m_BoneBlendWeightsHigh = SkinWeights.FourBones;
    public SkinWeights m_BoneBlendWeightsMid = SkinWeights.TwoBones;
    public SkinWeights m_BoneBlendWeightsLow = SkinWeights.TwoBones;

    // Minimum and maximum anisotropy; only the maximum is used.
    public Vector2Int m_FilteringLimitsSuper = new(0, 8);
    public Vector2Int m_FilteringLimitsHigh = new(0, 4);
    public Vector2Int m_FilteringLimitsMid = new(0, 1);
    public Vector2Int m_FilteringLimitsLow = new(0, 1);

    /// <summary>From this tier on, textures lose their finest mip level.</summary>
    public QualityXLevel m_TextureQuaLimitlevel = QualityXLevel.LOW;

    // Megabytes below which a device counts as low on memory. The first is for another platform.
    public int m_TextureQuaIosLimitMemorySize = 1500;
    public int m_TextureQuaAndroidLimitMemorySize = 2800;

    // Samples for each pixel.
    public int m_MsaaSuper = 4;
    public int m_MsaaHigh = 2;
    public int m_MsaaMid = 0;
    public int m_MsaaLow = 0;

    public bool m_BloomSuper = true;
    public bool m_BloomHigh = true;
    public bool m_BloomMid = false;
    public bool m_BloomLow = false;
    public bool m_VignetteSuper = true;
    public bool m_VignetteHigh = true;
    public bool m_VignetteMid = true;
    public bool m_VignetteLow = false;

    // The LOD bias.
    public float m_LODDitanceSuper = 2.5f;
    public float m_LODDitanceHigh = 2f;
    public float m_LODDitanceMid = 1.6f;
    public float m_LODDitanceLow = 1.2f;

    /// <summary>A factor of the LOD bias on explicit graphics APIs, which OpenGL is not.</summary>
    public float m_DirectGraphicMulti = 1.1f;

    public bool m_MirrorEnabledSuper = true;
    public bool m_MirrorEnabledHigh = true;
    public bool m_MirrorEnabledMid = true;
    public bool m_MirrorEnabledLow = false;

    // Gigabytes that each memory level needs. The last three are for another platform.
    public float Android_SuperMemoryMin = 7.9f;
    public float Android_HighMemoryMin = 3.9f;
    public float Android_MidMemoryMin = 2.9f;
    public float IOS_SuperMemoryMin = 5.9f;
    public float IOS_HighMemoryMin = 3.9f;
    public float IOS_MidMemoryMin = 2.9f;
}
