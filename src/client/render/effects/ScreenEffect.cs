using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// A screen effect that draws with one material, inside a named profiling sample. It is skipped if the material is
/// missing.
/// </summary>
public abstract class ScreenEffect : PostProcessComponentBase
{
    private static readonly int DirectSource = Shader.PropertyToId("_DirectSource");
    private static readonly int DirectDestination = Shader.PropertyToId("_DirectDestination");

    private readonly Kind kind;
    private readonly string sample;
    private readonly string shaderName;

    /// <param name="shaderName">The effect gets a material of this shader from the pipeline's library.</param>
    private protected ScreenEffect(Kind kind, string sample, string shaderName = "") =>
        (this.kind, this.sample, this.shaderName) = (kind, sample, shaderName);

    private protected enum Kind
    {
        /// <summary>Runs in the first queue, and blends onto the frame or only reads it.</summary>
        Overlay,

        /// <summary>Runs in the second queue, reads the frame and writes a new one to the destination.</summary>
        Filter,
    }

    public sealed override EPostProcessRenderQueue GetRenderQueue() =>
        kind == Kind.Overlay
            ? EPostProcessRenderQueue.BeforePostProcessBlend
            : EPostProcessRenderQueue.BeforePostProcess;

    public sealed override bool NeedSwapBuffer() => kind == Kind.Filter;

    public override bool Render(RenderParams param, CameraView view) =>
        param.lib is OrxPostProcessDataLibrary library && Render(param, view, library.Find(shaderName));

    /// <summary>Returns null if the shader is missing or unsupported.</summary>
    internal static SceneMaterial? CreateMaterial(string shaderName)
    {
        Shader? shader = Shader.Find(shaderName);
        return shader != null && shader.IsSupported ? new(shader) : null;
    }

    internal SceneMaterial? CreateMaterial() => CreateMaterial(shaderName);

    /// <summary>Draws outside the post-process stage. It is only for effects that need no camera.</summary>
    internal bool RenderDirectly(Texture source, RenderTexture destination, SceneMaterial material)
    {
        CommandBuffer cmd = CommandBuffer.Borrow(sample);
        cmd.SetGlobalTexture(DirectSource, source);
        cmd.SetGlobalTexture(DirectDestination, destination);
        if (kind == Kind.Overlay)
            cmd.Blit(source, destination);
        RenderParams param = new()
        {
            cmd = cmd,
            src = DirectSource,
            dst = DirectDestination,
            descriptor = new(destination.Width, destination.Height, TextureFormat.Rgba16F, 1),
        };
        bool isDrawn = Render(param, null!, material);
        StageHost.Current.Graphics.Execute(cmd);
        CommandBuffer.GiveBack(cmd);
        return isDrawn;
    }

    private protected bool Render(in RenderParams param, CameraView view, SceneMaterial? material)
    {
        if (material == null)
            return false;
        using ProfilingScope scope = new(param.cmd, sample);
        Draw(param, view, material);
        return true;
    }

    /// <summary>The frame's current source is bound as the render target when this is called.</summary>
    private protected abstract void Draw(in RenderParams param, CameraView view, SceneMaterial material);
}
