using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Keeps a small blurred copy of the frame for the backgrounds of menus. The frame itself stays sharp.
/// </summary>
public sealed partial class MenuBlur3() : ScreenEffect(Kind.Overlay, "Menu Blur", "Hidden/Effects/MenuBlur")
{
    private static readonly int First = Shader.PropertyToId("_MenuBlur0");
    private static readonly int Second = Shader.PropertyToId("_MenuBlur1");

    /// <summary>
    /// Shared, because the UI asks the component in a profile while the one in the volume stack renders.
    /// </summary>
    [PerHost]
    private static RenderTexture? buffer;

    public readonly IntParameter Passes = new(0);
    public readonly ClampedFloatParameter Downscaling = new(8f, 1f, 16f);

    /// <summary>
    /// The last blurred frame, in linear colour and before grading. It is null before the first render, and keeps the
    /// size that it had then.
    /// </summary>
    public RenderTexture? m_Buffer => buffer != null ? buffer : null;

    public RenderTexture? GetBlurBuffer() => m_Buffer;

    public override bool IsActive() => Passes > 0;

    /// <summary>Menus lie over what the main camera shows. Other cameras with post-processing leave its image alone.</summary>
    public override bool Render(RenderParams param, CameraView view) =>
        (Camera.Main == null || view.Camera == Camera.Main) && base.Render(param, view);

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        CommandBuffer cmd = param.cmd;
        var (width, height) = SeparableBlur.Size(param.descriptor, Downscaling);
        int iterations = Math.Min(Passes, SeparableBlur.MostIterations);
        if (buffer == null)
            buffer = new(width, height, depthBits: 0, linear: true) { Name = "Menu Blur BG" };
        cmd.GetTemporary(First, width, height, 0, param.descriptor.Format);
        if (iterations > 1)
            cmd.GetTemporary(Second, width, height, 0, param.descriptor.Format);
        for (int i = 0; i < iterations; i++)
        {
            material.SetVector(SeparableBlur.Direction, new(1f / width, 0, 0, 0));
            cmd.Blit(i == 0 ? param.src : Second, First, material);
            material.SetVector(SeparableBlur.Direction, new(0, 1f / height, 0, 0));
            cmd.Blit(First, i == iterations - 1 ? (TargetId)buffer : Second, material);
        }
        cmd.ReleaseTemporary(First);
        cmd.ReleaseTemporary(Second);
    }
}
