using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Burns the frame away like paper, behind a glowing edge.</summary>
public sealed class BurnEffect3() : ScreenEffect(Kind.Overlay, "Burn Effect", "Hidden/Effects/Burn")
{
    public readonly ClampedFloatParameter BurnAmount = new(0f, 0f, 1f);
    public readonly ClampedFloatParameter LineWidth = new(0f, 0f, 0.2f);

    /// <summary>Fades the burn out: at 1 the frame shows again.</summary>
    public readonly ClampedFloatParameter Alpha = new(0f, 0f, 1f);

    /// <summary>The colour of the embers behind the edge.</summary>
    public readonly ColorParameter FirstColor = new(Color.Red);

    /// <summary>The colour of the edge itself.</summary>
    public readonly ColorParameter SecondColor = new(new(1f, 0.9215686f, 0.0156863f));

    /// <summary>Its dark parts burn first. Without it, the shader computes a noise.</summary>
    public readonly TextureParameter BurnTex = new(null);

    public override bool IsActive() => BurnAmount > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetFloat("_BurnAmount", BurnAmount);
        material.SetFloat("_LineWidth_1", 1f / MathF.Max(LineWidth, 0.001f));
        material.SetFloat("_Alpha", Alpha);
        material.SetColor("_BurnFirstColor", FirstColor.Value * FirstColor.Value);
        material.SetColor("_BurnSecondColor", SecondColor);
        param.cmd.Blit(BurnTex.Value, default, material, Alpha > 0f ? 1 : 0);
    }
}
