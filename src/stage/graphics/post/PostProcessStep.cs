namespace Stage.Graphics;

/// <summary>The slots of the pipeline's own steps, in order. The client's effects run between the last two.</summary>
public enum PostProcessSlot
{
    RemoveNotANumber,
    SmoothEdges,
    DepthOfField,
    FastDepthOfField,
    MotionBlur,
    Panini,

    /// <summary>Only reads the image, and sets its result as "_AutoExposureTex".</summary>
    AutoExposure,
}

/// <summary>One of the pipeline's own effects. Add it to <see cref="GraphicsWorld.PostProcessSteps"/>.</summary>
public abstract class PostProcessStep
{
    public abstract PostProcessSlot Slot { get; }

    /// <summary>True if the step has any result with the current camera's blended settings.</summary>
    public abstract bool IsActive { get; }

    /// <summary>True if the step samples "_CameraDepthTexture".</summary>
    public virtual bool ReadsDepth => false;

    /// <summary>Called before the camera draws anything.</summary>
    public virtual void Prepare(CameraView view) { }

    /// <summary>Draws the step. Returns true if it wrote a new image to the destination.</summary>
    public abstract bool Render(RenderParams param, CameraView view);
}
