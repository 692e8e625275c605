using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Draws a coloured field along the screen's border, whose bright edge is shaped by two flowing textures.
/// </summary>
public sealed class ScreenFlow3() : ScreenEffect(Kind.Overlay, "Screen Flow", "Hidden/Effects/ScreenFlow")
{
    public readonly FloatParameter FadeIntensity = new(0f);
    public readonly TextureParameter EdgeTex1 = new(null);
    public readonly FloatParameter EdgeTex1Speed = new(0f);
    public readonly TextureParameter EdgeTex2 = new(null);
    public readonly FloatParameter EdgeTex2Speed = new(0f);

    /// <summary>How far the field reaches from the border (0) to the middle (1).</summary>
    public readonly FloatParameter FieldSize = new(0f);
    public readonly FloatParameter FieldEdgeBight = new(0f);
    public readonly ColorParameter FieldEdgeColor = new(Color.Black);
    public readonly ColorParameter BottomColor = new(Color.Black);
    public readonly ColorParameter TopColor = new(Color.Black);

    public override bool IsActive() => FadeIntensity > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        if (EdgeTex1.Value != null)
            material.SetTexture("_EdgeTex1", EdgeTex1);
        if (EdgeTex2.Value != null)
            material.SetTexture("_EdgeTex2", EdgeTex2);
        material.SetFloat("_EdgeTex1_Speed", EdgeTex1Speed);
        material.SetFloat("_EdgeTex2_Speed", EdgeTex2Speed);
        material.SetFloat("_Field_Size", FieldSize);
        material.SetFloat("_Field_Edge_Bright", FieldEdgeBight);
        material.SetColor("_Field_Edge_Color", FieldEdgeColor);
        material.SetColor("_Bottom_Color", BottomColor);
        material.SetColor("_Top_Color", TopColor);
        material.SetFloat("_FadeIntensity", FadeIntensity);
        // The frame is the render target, so it cannot be sampled as well.
        param.cmd.Blit(default, default, material);
    }
}
