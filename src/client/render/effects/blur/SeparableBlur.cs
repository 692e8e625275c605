using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>What the Gaussian blur and the menu blur share: they work on a downscaled copy of the frame.</summary>
internal static class SeparableBlur
{
    /// <summary>Scripts choose the number of iterations. More than this would only stall the frame.</summary>
    public const int MostIterations = 64;

    public static readonly int Direction = Shader.PropertyToId("_Direction");

    /// <summary>The downscaled size: at least one pixel, and at most the frame.</summary>
    public static (int Width, int Height) Size(TargetDescriptor frame, float downscaling)
    {
        float divisor = downscaling > 1f ? downscaling : 1f;
        return (Math.Max(1, (int)(frame.Width / divisor)), Math.Max(1, (int)(frame.Height / divisor)));
    }
}
