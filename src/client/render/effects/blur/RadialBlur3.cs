/*
 * Packs strength and centre into one vector, then draws the source to the destination with the
 * shader pass that fits the Vignette switch. A strength of 0, the default, turns off the darkening
 * too.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Smears the frame away from a centre in a single draw, and can darken its border.</summary>
public sealed class RadialBlur3() : ScreenEffect(Kind.Filter, "Radial Blur", "Hidden/Effects/RadialBlur")
{
    public readonly ClampedFloatParameter Strength = new(0f, 0f, 1f);
    public readonly Vector2Parameter Center = new(new(0.5f, 0.5f));
    public readonly BoolParameter Vignette = new(false);
    public readonly ClampedFloatParameter Sharpness = new(0.4f, -3f, 3f);
    public readonly ClampedFloatParameter Darkness = new(0.7f, 0f, 6f);

    public override bool IsActive() => Strength > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetVector("_Params", new(Strength, Center.Value.X, Center.Value.Y, 0));
        // Only pass 1 is drawn with these values, so with the vignette off the material may keep
        // old ones.
        if (Vignette)
            material.SetVector("_VignetteParams", new(Sharpness, Darkness, 0, 0));
        param.cmd.Blit(param.src, param.dst, material, Vignette ? 1 : 0);
    }
}
