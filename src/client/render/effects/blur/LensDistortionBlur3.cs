/*
 * Copies its settings into the material and draws the source to the destination once. Scale also
 * acts as the switch: it starts at 0, so the effect stays off until a volume or script raises it.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Smears the frame between itself and its image through a distorting lens, in a single draw.</summary>
public sealed class LensDistortionBlur3()
    : ScreenEffect(Kind.Filter, "Lens Distortion Blur", "Hidden/Effects/LensDistortionBlur")
{
    public readonly ClampedFloatParameter Distortion = new(0.2f, -2f, 2f);
    public readonly ClampedFloatParameter CubicDistortion = new(0.2f, -2f, 2f);
    public readonly ClampedFloatParameter Scale = new(0f, 0f, 2f);
    public readonly Vector2Parameter Center = new(new(1.5f, 1f));

    public override bool IsActive() => Scale > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetVector("_Center", new(Center.Value.X, Center.Value.Y, 0, 0));
        // Both distortions are halved on the way to the shader, so the default of 0.2 arrives as
        // 0.1 and the limit of 2 as 1.
        material.SetVector("_Params", new(2f, Distortion * 0.5f, CubicDistortion * 0.5f, Scale));
        param.cmd.Blit(param.src, param.dst, material);
    }
}
