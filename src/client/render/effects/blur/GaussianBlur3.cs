/*
 * Draws the frame into two small temporary targets by turns, horizontally into the first and
 * vertically into the second, so the result of each iteration ends up in the second. A last draw
 * brings it back to full size, either alone or mixed with the sharp frame.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Blurs the whole frame at a fraction of its size, one axis at a time.</summary>
public sealed class GaussianBlur3() : ScreenEffect(Kind.Filter, "Gaussian Blur", "Hidden/Effects/GaussianBlur")
{
    private const int BlurPass = 0;
    private const int MixPass = 1;
    private const int UpscalePass = 2;
    private static readonly int First = Shader.PropertyToId("_GaussianBlur0");
    private static readonly int Second = Shader.PropertyToId("_GaussianBlur1");
    private static readonly int AmountId = Shader.PropertyToId("_Amount");
    private static readonly int Blurred = Shader.PropertyToId("_Blurred");

    /// <summary>The distance between samples, in downscaled pixels.</summary>
    public readonly FloatParameter Strength = new(1f);
    public readonly IntParameter Passes = new(0);
    /// <summary>
    /// Values of 1 or less keep the frame's size. At 8, a frame of 1920 by 1080 is blurred at 240
    /// by 135.
    /// </summary>
    public readonly FloatParameter Downscaling = new(8f);

    /// <summary>Below 1, the sharp frame shows through.</summary>
    public readonly FloatParameter Amount = new(1f);

    /// <summary>
    /// At least one pass is required, because Draw reads the second target after the loop and only
    /// the loop fills it.
    /// </summary>
    public override bool IsActive() => Passes > 0 && Amount > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        CommandBuffer cmd = param.cmd;
        var (width, height) = SeparableBlur.Size(param.descriptor, Downscaling);
        cmd.GetTemporary(First, width, height, 0, param.descriptor.Format);
        cmd.GetTemporary(Second, width, height, 0, param.descriptor.Format);
        for (int i = 0; i < Math.Min(Passes, SeparableBlur.MostIterations); i++)
        {
            // Converts pixels to texture coordinates: a strength of 1 at a width of 240 steps by
            // 1/240. Set through the command buffer, the value changes between the recorded draws.
            cmd.SetGlobalVector(SeparableBlur.Direction, new(Strength / width, 0, 0, 0));
            cmd.Blit(i == 0 ? param.src : Second, First, material, BlurPass);
            cmd.SetGlobalVector(SeparableBlur.Direction, new(0, Strength / height, 0, 0));
            cmd.Blit(First, Second, material, BlurPass);
        }
        if (Amount < 1f)
        {
            cmd.SetGlobalFloat(AmountId, Amount);
            cmd.SetGlobalTexture(Blurred, Second);
            cmd.Blit(param.src, param.dst, material, MixPass);
        }
        else
            cmd.Blit(Second, param.dst, material, UpscalePass);
        cmd.ReleaseTemporary(First);
        cmd.ReleaseTemporary(Second);
    }
}
