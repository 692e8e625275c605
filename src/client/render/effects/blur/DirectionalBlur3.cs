using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Smears the frame along one direction, in a single draw.</summary>
public sealed class DirectionalBlur3() : ScreenEffect(Kind.Filter, "DirectionalBlur", "Hidden/Effects/DirectionalBlur")
{
    public readonly ClampedFloatParameter Strength = new(0f, 0f, 5f);

    /// <summary>
    /// In radians, clockwise from straight up. Set it with Override: the value setter clamps it to 0.
    /// </summary>
    public readonly ClampedFloatParameter Angle = new(0f, 0f, 0f);

    public override bool IsActive() => Strength > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        float step = Strength * 0.05f * 0.25f;
        material.SetVector("_Params", new(step * MathF.Sin(Angle), step * MathF.Cos(Angle), 0, 0));
        param.cmd.Blit(param.src, param.dst, material);
    }
}
