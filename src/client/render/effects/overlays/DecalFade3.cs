/*
 * Passes the opacity and the added colour to the material and blits the texture through it, as
 * long as the opacity is above zero.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Lays one texture over the whole frame.</summary>
public sealed class DecalFade3() : ScreenEffect(Kind.Overlay, "Decal Fade", "Hidden/Effects/DecalFade")
{
    /// <summary>Added to the texture's colour.</summary>
    public readonly ColorParameter ColorAdd = new(Color.Black);
    public readonly TextureParameter TexRes = new(null);
    public readonly ClampedFloatParameter Alpha = new(0f, 0f, 1f);

    public override bool IsActive() => Alpha > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetFloat("_AlphaScale", Alpha);
        material.SetColor("_Color", ColorAdd);
        // The source is the decal and not param.src, so this call hands the shader no frame.
        param.cmd.Blit(TexRes.Value, default, material);
    }
}
