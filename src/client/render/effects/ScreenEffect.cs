using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// A screen effect that draws with one material, inside a named profiling sample. It is skipped if the material is
/// missing.
/// </summary>
public abstract class ScreenEffect : PostProcessComponentBase
{
    private readonly Kind kind;
    private readonly string sample;

    private protected ScreenEffect(Kind kind, string sample) => (this.kind, this.sample) = (kind, sample);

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
        param.lib is OrxPostProcessDataLibrary library && Render(param, view, MaterialIn(library));

    private protected bool Render(in RenderParams param, CameraView view, SceneMaterial? material)
    {
        if (material == null)
            return false;
        using ProfilingScope scope = new(param.cmd, sample);
        Draw(param, view, material);
        return true;
    }

    private protected abstract SceneMaterial? MaterialIn(OrxPostProcessDataLibrary library);

    /// <summary>The frame's current source is bound as the render target when this is called.</summary>
    private protected abstract void Draw(in RenderParams param, CameraView view, SceneMaterial material);
}
