namespace Stage.Graphics;

/// <summary>
/// Post-processes a camera's linear image: the client's effects, bloom, and a final pass that grades, scales and
/// converts to sRGB. Effects read the source; those that produce a new image write the destination, and the two are
/// then swapped.
/// </summary>
internal sealed class PostProcessStage(GraphicsWorld world)
{
    private const int None = -1;
    private static readonly int CameraColor = Shader.PropertyToId("_CameraColorTexture");
    private static readonly int First = Shader.PropertyToId("_PostTarget1");
    private static readonly int Second = Shader.PropertyToId("_PostTarget2");
    private static readonly int AutoExposure = Shader.PropertyToId("_AutoExposureTex");

    private readonly ImmediateCommands commands = world.Commands;
    private readonly ColorGrading grading = new();
    private readonly BloomChain bloom = new(world);
    private SceneMaterial? ownUber;
    private PostProcessCustomData? libraryOf;
    private PostProcessDataLibraryBase? m_CustomLibrary;

    // The state of the current camera's run.
    private int source;
    private int destination;
    private SceneMaterial uber = null!;
    private TargetDescriptor descriptor;

    /// <summary>True if an active step samples the depth texture.</summary>
    public bool NeedsDepth => world.PostProcessSteps.Exists(static step => step.ReadsDepth && step.IsActive);

    /// <summary>Called before a camera draws, after its volumes have been blended.</summary>
    public void Prepare(CameraView view)
    {
        commands.SetGlobalTexture(AutoExposure, Texture2D.White);
        if (view.Data == null || !view.Data.PostProcessing)
            return;
        foreach (PostProcessStep step in world.PostProcessSteps)
            try
            {
                if (step.IsActive)
                    step.Prepare(view);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
    }

    public void Render(CameraView view, FinalTarget final)
    {
        Begin(view.Color);
        for (PostProcessSlot slot = 0; slot < PostProcessSlot.AutoExposure; slot++)
            RenderSlot(slot, view);
        RenderQueue(EPostProcessRenderQueue.BeforePostProcessBlend, view);
        RenderQueue(EPostProcessRenderQueue.BeforePostProcess, view);
        RenderSlot(PostProcessSlot.AutoExposure, view);

        bloom.Draw(source, descriptor, uber);
        grading.Apply(world.Volumes, uber);
        uber.SetKeyword("EXPOSED", world.Globals.Values.Texture(AutoExposure) != Texture2D.White);
        uber.SetKeyword("SCALED", final.Place.Width != descriptor.Width || final.Place.Height != descriptor.Height);
        uber.SetKeyword("ENCODE", final.Encodes);
        uber.SetKeyword("BRIGHTNESS_IN_ALPHA", final.HasEdgeFilter);
        final.Draw(commands, source, uber);

        bloom.Release();
        commands.ReleaseTemporary(First);
        commands.ReleaseTemporary(Second);
        commands.SetGlobalTexture(CameraColor, default);
    }

    /// <summary>Releases the effects' materials.</summary>
    public void Cleanup()
    {
        m_CustomLibrary?.Cleanup();
        (m_CustomLibrary, libraryOf) = (null, null);
    }

    private void Begin(RenderTexture color)
    {
        // Eight linear bits would show bands, so effects get more also from a camera without HDR.
        descriptor = new(color.Width, color.Height, TextureFormat.Rgba16F, color.Samples);
        if (ownUber == null)
            ownUber = new(world.Shaders.Need("Hidden/Uber"));
        PostProcessCustomData? data = world.Pipeline.customData;
        if (data != libraryOf)
        {
            Cleanup();
            (libraryOf, m_CustomLibrary) = (data, data == null ? null : data.CreateLibrary(world.Pipeline));
        }
        commands.SetGlobalTexture(CameraColor, color);
        source = CameraColor;
        destination = None;
        uber = ownUber;
        // Keywords are reset at the start, so that those that effects enable last until the final pass.
        uber.Keywords = [];
    }

    private void RenderSlot(PostProcessSlot slot, CameraView view)
    {
        bool writes = slot != PostProcessSlot.AutoExposure;
        foreach (PostProcessStep step in world.PostProcessSteps)
            try
            {
                if (step.Slot == slot && step.IsActive && step.Render(Params(writes), view) && writes)
                    Swap();
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
    }

    private void RenderQueue(EPostProcessRenderQueue queue, CameraView view)
    {
        IReadOnlyList<VolumeComponent> components = world.Volumes.Components;
        for (int i = 0; i < components.Count; i++)
            try
            {
                if (
                    components[i] is not PostProcessComponentBase effect
                    || effect.GetRenderQueue() != queue
                    || !effect.IsActive()
                )
                    continue;
                if (effect.Render(Params(true), view) && effect.NeedSwapBuffer())
                    Swap();
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
    }

    /// <summary>
    /// Builds an effect's arguments. It also binds the source, for effects that draw in place, and sets identity
    /// matrices so that a quad from -1 to 1 covers it.
    /// </summary>
    private RenderParams Params(bool withDestination)
    {
        commands.SetRenderTarget(source);
        commands.SetViewProjection(Matrix4x4.Identity, Matrix4x4.Identity);
        return new()
        {
            lib = m_CustomLibrary,
            cmd = commands,
            src = source,
            dst = withDestination ? GetDestination() : None,
            descriptor = descriptor,
            uberMtr = uber,
            updateUberMtr = UpdateUberMtr,
        };
    }

    private void UpdateUberMtr(SceneMaterial material)
    {
        if (material == uber)
            return;
        material.CopyPropertiesFrom(uber);
        uber = material;
    }

    private void Swap() => (source, destination) = (destination, source);

    private int GetDestination()
    {
        if (destination == None)
            Take(destination = First);
        // The multisampled camera target is never reused as a destination.
        else if (destination == CameraColor && descriptor.Samples > 1)
            Take(destination = Second);
        return destination;
    }

    private void Take(int id) => commands.GetTemporary(id, descriptor.Width, descriptor.Height, 0, descriptor.Format);
}
