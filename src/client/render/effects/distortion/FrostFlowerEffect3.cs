using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Grows frost inwards from the screen's border, and refracts the frame through it.</summary>
public sealed class FrostFlowerEffect3() : ScreenEffect(Kind.Filter, "Frost Flower Effect", "Hidden/Effects/Frost")
{
    private static readonly int BumpId = Shader.PropertyToId("_BumpTex");
    private static readonly int AdditionId = Shader.PropertyToId("_AddtionTex");

    /// <summary>Brightens the frame behind the frost, or darkens it. At 0 the whole effect is off.</summary>
    public readonly ClampedFloatParameter LightIntensity = new(0f, -5f, 5f);
    public readonly ClampedFloatParameter NormalIntensity = new(0f, 0f, 0.5f);
    public readonly ClampedFloatParameter AddtionIntensity = new(1f, 0f, 1f);

    /// <summary>How far the frost reaches from the border (0) to the middle (1).</summary>
    public readonly ClampedFloatParameter Range = new(1f, 0f, 1f);
    public readonly TextureParameter BumpMapTex = new(null);
    public readonly TextureParameter AddtionTex = new(null);

    public override bool IsActive() => LightIntensity != 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetFloat("_LightIntensity", LightIntensity);
        material.SetFloat("_NormalIntensity", NormalIntensity);
        material.SetFloat("_AddtionIntensity", AddtionIntensity);
        material.SetVector("_RangeParams", Range < 0.01f ? default : new(1f / Range, (Range - 1f) / Range, 0, 0));
        param.cmd.SetGlobalTexture(BumpId, BumpMapTex.Value != null ? BumpMapTex.Value : Texture2D.FlatNormals);
        param.cmd.SetGlobalTexture(AdditionId, AddtionTex.Value != null ? AddtionTex.Value : Texture2D.Black);
        param.cmd.Blit(param.src, param.dst, material);
    }
}
