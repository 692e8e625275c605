using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// An effect that costs no draw of its own: it hands the library's uber material to the stage and sets keywords on it,
/// so that the last draw of the frame shows the effect, after colour grading.
/// </summary>
public abstract class CompositeEffect : PostProcessComponentBase
{
    public sealed override EPostProcessRenderQueue GetRenderQueue() => EPostProcessRenderQueue.BeforePostProcess;

    public sealed override bool NeedSwapBuffer() => false;

    public sealed override bool Render(RenderParams param, CameraView view)
    {
        if (param.lib is not OrxPostProcessDataLibrary library || library.uber == null)
            return false;
        param.UpdateUberMtr(library.uber);
        SetUp(library.uber, param.descriptor);
        return true;
    }

    private protected abstract void SetUp(SceneMaterial uber, TargetDescriptor frame);
}
