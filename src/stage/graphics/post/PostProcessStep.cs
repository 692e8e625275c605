namespace Stage.Graphics;

/// <summary>
/// The places of the pipeline's own steps, in their order. The client's effects run between the last two.
/// </summary>
public enum PostProcessSlot
{
    RemoveNotANumber,
    SmoothEdges,
    DepthOfField,
    FastDepthOfField,
    MotionBlur,
    Panini,

    /// <summary>Only reads the picture, and leaves its result as "_AutoExposureTex".</summary>
    AutoExposure,
}

/// <summary>A step of the pipeline's own, hung into <see cref="GraphicsWorld.PostProcessSteps"/>.</summary>
public abstract class PostProcessStep
{
    public abstract PostProcessSlot Slot { get; }

    /// <summary>With the settings that were blended for the camera it has something to do.</summary>
    public abstract bool IsActive { get; }

    /// <summary>It reads "_CameraDepthTexture".</summary>
    public virtual bool ReadsDepth => false;

    /// <summary>Before the camera draws anything.</summary>
    public virtual void Prepare(CameraView view) { }

    /// <summary>True when it wrote a new picture into the destination.</summary>
    public abstract bool Render(RenderParams param, CameraView view);
}
