namespace StageStandardAssets.ImageEffects;

/// <summary>
/// Templates may still set these fields, but they have no effect. Bloom comes from the volume's
/// <see cref="Stage.Graphics.Bloom"/>.
/// </summary>
public class BloomOptimized : PostProcessProxyBase
{
    public float threshold;
    public float intensity;
    public float blurSize;
    public int blurIterations;
    public int blurType;
    public string fastBloomShaderName = "";
}
