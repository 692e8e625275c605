namespace Stage.Graphics;

/// <summary>The steps between a camera's linear picture and its target: the client's effects, bloom, and one last draw that grades,
/// scales and encodes. Effects read the source; those that write a new picture put it into the destination, and the two swap.</summary>
internal sealed class PostProcessStage(GraphicsWorld world)
{
    private static readonly int CameraColor = Shader.PropertyToId("_CameraColorTexture"), First = Shader.PropertyToId("_PostTarget1"), Second = Shader.PropertyToId("_PostTarget2"),
        AutoExposure = Shader.PropertyToId("_AutoExposureTex"), BloomTexture = Shader.PropertyToId("_BloomTex"), BloomParams = Shader.PropertyToId("_BloomParams");

    private readonly ImmediateCommands commands = world.Commands;
    private readonly ColorGrading grading = new();
    private SceneMaterial? ownUber, bloom;
    private PostProcessCustomData? libraryOf;
    private PostProcessDataLibraryBase? library;

    // What one camera's run keeps track of.
    private int source, destination;
    private SceneMaterial uber = null!;
    private TargetDescriptor descriptor;

    /// <summary>Some step needs the depth of what is solid.</summary>
    public bool NeedsDepth => world.Volumes.Components.OfType<IReadsDepth>().Any(c => c.IsActive());

    public void Render(CameraView view, RenderTexture target, Rect place, bool encodes)
    {
        RenderTexture color = view.Color;
        descriptor = new(color.Width, color.Height, color.Format, color.Samples);
        if (ownUber == null) ownUber = new(world.Shaders.Need("Hidden/Uber"));
        if (bloom == null) bloom = new(world.Shaders.Need("Hidden/Bloom"));
        FollowLibrary();
        commands.SetGlobalTexture(CameraColor, color);
        (source, destination, uber) = (CameraColor, -1, ownUber);
        // Here and not later, so that what effects switch on lasts until the last draw.
        uber.Keywords = [];
        commands.SetGlobalTexture(AutoExposure, Texture2D.White);

        foreach (IPostProcessStep step in world.PostProcessSteps) Run(step, view);
        RenderQueue(EPostProcessRenderQueue.BeforePostProcessBlend, view);
        RenderQueue(EPostProcessRenderQueue.BeforePostProcess, view);

        DrawBloom();
        grading.Apply(world.Volumes, uber);
        if (encodes) uber.EnableKeyword("ENCODE"); else uber.DisableKeyword("ENCODE");
        commands.SetRenderTarget(target);
        commands.SetViewport(place);
        commands.Blit(source, default, uber);

        foreach (int id in (ReadOnlySpan<int>)[First, Second, BloomTexture]) commands.ReleaseTemporary(id);
        commands.SetGlobalTexture(CameraColor, (Texture?)null);
    }

    private void FollowLibrary()
    {
        PostProcessCustomData? data = world.Pipeline.customData;
        if (ReferenceEquals(data, libraryOf)) return;
        library?.Cleanup();
        libraryOf = data;
        library = data == null ? null : data.CreateLibrary(world.Pipeline);
    }

    private void Run(IPostProcessStep step, CameraView view)
    {
        if (step.Render(view, commands, source, GetDestination(), descriptor)) Swap();
    }

    private void RenderQueue(EPostProcessRenderQueue queue, CameraView view)
    {
        foreach (VolumeComponent component in world.Volumes.Components)
        {
            if (component is not PostProcessComponentBase effect || effect.GetRenderQueue() != queue || !effect.IsActive()) continue;
            commands.SetRenderTarget(source); // those that draw in place rely on it
            RenderParams given = new()
            {
                lib = library, cmd = commands, src = source, dst = GetDestination(), descriptor = descriptor, uberMtr = uber, updateUberMtr = UpdateUberMtr,
            };
            bool isDone = false;
            DebugLog.Guard(() => isDone = effect.Render(given, view));
            if (isDone && effect.NeedSwapBuffer()) Swap();
        }
    }

    private void UpdateUberMtr(SceneMaterial material)
    {
        if (material == uber) return;
        material.CopyPropertiesFrom(uber);
        uber = material;
    }

    private void Swap() => (source, destination) = (destination, source);

    private int GetDestination()
    {
        if (destination == -1) Take(destination = First);
        // A picture of several samples is drawn on, never written through.
        else if (destination == CameraColor && descriptor.Samples > 1) Take(destination = Second);
        return destination;
    }

    private void Take(int id) => commands.GetTemporary(id, descriptor.Width, descriptor.Height, 0, descriptor.Format);

    private const int Prefilter = 0, Down = 1, Up = 2;

    private void DrawBloom()
    {
        Bloom settings = world.Volumes.Get<Bloom>();
        if (settings.Intensity.Value <= 0f) { uber.DisableKeyword("BLOOM"); return; }
        int width = Math.Max(1, descriptor.Width / 2), height = Math.Max(1, descriptor.Height / 2);
        int levels = Math.Clamp((int)MathF.Log2(Math.Max(width, height)) - 2, 1, 8);
        float threshold = Maths.SrgbToLinear(settings.Threshold);
        bloom!.SetVector(BloomParams, new(threshold, threshold * 0.5f, Maths.Lerp(0.05f, 0.95f, settings.Scatter), 65000f));
        List<RenderTexture> chain = [];
        for (int i = 0; i < levels; i++, width = Math.Max(1, width / 2), height = Math.Max(1, height / 2))
        {
            chain.Add(world.Targets.Take(width, height, 0, TextureFormat.Rgba16F, 1));
            commands.Blit(i == 0 ? source : chain[i - 1], chain[i], bloom, i == 0 ? Prefilter : Down);
        }
        for (int i = levels - 2; i >= 0; i--) commands.Blit(chain[i + 1], chain[i], bloom, Up);
        commands.GetTemporary(BloomTexture, chain[0].Width, chain[0].Height, 0, TextureFormat.Rgba16F);
        commands.Blit(chain[0], BloomTexture);
        foreach (RenderTexture level in chain) world.Targets.Return(level);
        Color tint = settings.Tint.Value.Linear * settings.Intensity.Value;
        uber.SetVector(BloomParams, new(tint.R, tint.G, tint.B, 0));
        uber.EnableKeyword("BLOOM");
    }
}

/// <summary>A step of the pipeline's own that writes a new picture before the client's effects run.</summary>
public interface IPostProcessStep
{
    /// <summary>False when the source stays the picture.</summary>
    bool Render(CameraView view, CommandBuffer commands, int source, int destination, TargetDescriptor descriptor);
}

/// <summary>Settings of an effect that reads "_CameraDepthTexture".</summary>
public interface IReadsDepth { bool IsActive(); }
