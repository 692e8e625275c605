using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Makes the frame waver as if seen through hot air.</summary>
public sealed class WaveDistortion() : ScreenEffect(Kind.Filter, "Wave Distortion", "Hidden/Effects/WaveDistortion")
{
    private static readonly int NoiseId = Shader.PropertyToId("_NoiseTex");

    public readonly ClampedFloatParameter UVScale = new(0f, 0f, 1f);
    public readonly ClampedFloatParameter NoiseTimeScale = new(0f, 0f, 1f);

    /// <summary>Its red and green channels shift the frame. Middle grey leaves it in place.</summary>
    public readonly TextureParameter NoiseTex = new(null);

    /// <summary>Profiles may set it, but it has no effect.</summary>
    public readonly TextureParameter MainTex = new(null);

    public override bool IsActive() => UVScale > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetFloat("_UVScale", UVScale);
        material.SetFloat("_NoiseTimeScale", NoiseTimeScale);
        param.cmd.SetGlobalTexture(NoiseId, NoiseTex.Value != null ? NoiseTex.Value : Texture2D.LinearGray);
        param.cmd.Blit(param.src, param.dst, material);
    }
}
