using Stage.Graphics.Gl;

namespace Stage.Graphics;

/// <summary>
/// Window, cameras and the picture of a host. Headless there is neither window nor driver, and everything else still
/// works: cameras, callbacks, command buffers and shader values run as they do with a window.
/// </summary>
public sealed class GraphicsWorld : IDisposable
{
    /// <summary>Tints and factors that would leave everything black until a scene's environment sets them.</summary>
    private static readonly string[] NeutralAtOne =
    [
        "_GlobalSceneColor",
        "_GlobalCharacterColor",
        "_GlobalSkinColor",
        "_GlobalEffectColor",
        "_LightFactorForCharacter",
        "_SkinDirectionLightFactor",
        "_GI_FacterForScene",
    ];

    private readonly IDisplay? window;
    private readonly FrameRenderer frame;

    internal GraphicsWorld(HostOptions options, IDisplay? window)
    {
        (Width, Height) = (options.Width, options.Height);
        Shaders = new(options.Content);
        this.window = window;
        if (window is null)
            Device = new();
        else
        {
            (Width, Height) = (window.Width, window.Height);
            Device = new GlDevice(this, window);
        }
        Pipeline = new() { FiltersEdges = Device.IsSoftware };
        DisplayWaits = options is { Headless: false, Step: null } ? 1 : 0;
        BuiltIn = new(Shaders);
        Commands = new(this);
        Screen = NewScreen();
        frame = new(this);
        foreach (string name in NeutralAtOne)
            Globals.Values.Set(Shader.PropertyToId(name), Vector4.One);
        Globals.Values.Set(Shader.PropertyToId("_SkinWeights"), (int)Quality.SkinWeights);
    }

    public int Width { get; private set; }
    public int Height { get; private set; }

    /// <summary>What the UI toolkit shows. Taken out, a canvas gives its memory on the GPU back.</summary>
    public List<UiDrawing> Canvases { get; } = [];

    /// <summary>Before any camera of a frame draws. The buffer runs each call at once.</summary>
    public event Action<CommandBuffer>? FrameBegins;

    /// <summary>A camera has found what it sees and is about to draw; others can be drawn from here.</summary>
    public event Action<Camera>? CameraBegins;

    /// <summary>A camera draws and has come to a step at which others can join in.</summary>
    public event Action<CameraStep, CameraView>? CameraDraws;

    public PipelineSettings Pipeline { get; set; }

    /// <summary>Screen effects as they hold for the camera being drawn.</summary>
    public VolumeStack Volumes { get; } = new();

    /// <summary>The pipeline's own screen effects; each knows its place.</summary>
    public List<PostProcessStep> PostProcessSteps { get; } = [];

    /// <summary>Everything that the driver holds for this host.</summary>
    public int GpuObjectCount => Device.ObjectCount;

    internal Device Device { get; }
    internal GlobalValues Globals { get; } = new();
    internal ShaderLibrary Shaders { get; }
    internal BuiltIn BuiltIn { get; }
    internal TargetPool Targets { get; } = new();
    internal QualityState Quality { get; } = new();
    internal Stack<CommandBuffer> SpareBuffers { get; } = [];
    internal List<LightingState> Lightings { get; } = [new()];
    internal LightingState Lighting => Lightings[^1];
    internal ImmediateCommands Commands { get; }
    internal RendererList Renderers { get; } = new();
    internal List<Camera> Cameras { get; } = [];
    internal List<Light> Lights { get; } = [];
    internal List<LodGroup> LodGroups { get; } = [];
    internal List<LooseMesh> LooseMeshes { get; } = [];
    internal GizmoLines Gizmos { get; } = new();
    internal RenderTexture? ActiveTarget { get; set; }
    internal Camera? CurrentCamera => frame.Current;

    /// <summary>Pictures of the display that each frame waits for.</summary>
    internal int DisplayWaits
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, 4);
            window?.SetSwapInterval(field);
        }
    }

    /// <summary>While the user interface draws, shaders write encoded colours and blend them as such.</summary>
    internal bool ShadersEncode
    {
        get;
        set => Globals.Switch("UI_SIMULATE_GAMMA", field = value);
    }

    /// <summary>The whole picture, kept until the next one, so that it can be read at any time.</summary>
    internal RenderTexture Screen { get; private set; }

    private RenderTexture NewScreen() => new(Width, Height, linear: Pipeline.ScreenNeedsEncoding) { Name = "Screen" };

    /// <summary>
    /// Another size for the picture, and for the window if there is one. The user can change that too.
    /// </summary>
    public void Resize(int width, int height)
    {
        window?.Resize(width, height);
        Follow(width, height);
    }

    private void Follow(int width, int height)
    {
        (Width, Height) = (Math.Max(1, width), Math.Max(1, height));
        if ((Screen.Width, Screen.Height, Screen.IsLinear) == (Width, Height, Pipeline.ScreenNeedsEncoding))
            return;
        // While a window is dragged to a new size, each frame would leave a set of targets behind.
        Targets.Empty();
        StageObject.DestroyNow(Screen);
        Screen = NewScreen();
    }

    internal void FitWindow()
    {
        if (window is not null)
            Follow(window.Width, window.Height);
    }

    internal void Render()
    {
        Follow(Width, Height);
        frame.Render();
    }

    internal void Render(Camera camera) => frame.Render(camera);

    internal Camera.CameraCallback? CameraWillCull;
    internal Camera.CameraCallback? CameraWillRender;
    internal Camera.CameraCallback? CameraDidRender;

    internal static void Tell(Camera.CameraCallback? listeners, Camera camera) =>
        Listeners.Raise(listeners, camera, static (listener, camera) => listener(camera));

    internal void TellFrameBegins() =>
        Listeners.Raise(FrameBegins, Commands, static (listener, commands) => listener(commands));

    internal void TellCameraBegins(Camera camera) =>
        Listeners.Raise(CameraBegins, camera, static (listener, camera) => listener(camera));

    /// <summary>False when nobody listens.</summary>
    internal bool TellCameraDraws(CameraStep step, CameraView view)
    {
        Listeners.Raise(CameraDraws, (step, view), static (listener, news) => listener(news.step, news.view));
        return CameraDraws is not null;
    }

    /// <summary>Draws a mesh in this frame, for every camera that sees the layer.</summary>
    public void DrawMesh(
        Mesh mesh,
        Matrix4x4 matrix,
        SceneMaterial material,
        int layer = 0,
        int subMesh = 0,
        PropertyBlock? block = null
    )
    {
        if (mesh != null && material != null)
            LooseMeshes.Add(new(mesh, subMesh, matrix, material, layer, block?.Copy()));
    }

    internal void Draw(UiDrawing canvas)
    {
        foreach (UiBatch batch in canvas.Batches)
        {
            if (batch.IndexCount == 0)
                continue;
            SceneMaterial material = batch.Material == null ? BuiltIn.Ui : batch.Material;
            for (int pass = 0; pass < Math.Max(1, material.PassCount); pass++)
                Device.Draw(
                    new()
                    {
                        Canvas = canvas,
                        FirstIndex = batch.FirstIndex,
                        IndexCount = batch.IndexCount,
                        Material = material,
                        Pass = pass,
                        Matrix = canvas.ToWorld,
                        MainTexture = batch.Texture == null ? BuiltIn.White : batch.Texture,
                        Clip = batch.Clip,
                    }
                );
        }
    }

    /// <summary>Runs what a buffer recorded: onto what a camera has bound, or else onto the active target.</summary>
    public void Execute(CommandBuffer buffer)
    {
        if (CurrentCamera == null)
            Commands.SetRenderTarget(ActiveTarget);
        if (buffer is RecordedCommands recorded)
            recorded.Play(Commands);
    }

    /// <summary>Draws a texture over the whole of a target (none: the screen), which becomes the active one.</summary>
    public void Blit(Texture? source, RenderTexture? target, SceneMaterial? material = null, int pass = 0)
    {
        Commands.SetRenderTarget(ActiveTarget = target);
        bool encodes = material == null && target == null && Screen.IsLinear;
        Commands.Blit(source, default, material, encodes ? BuiltIn.EncodePass : pass);
    }

    /// <summary>Shows the frame. Until then code can still read or draw on it.</summary>
    internal void Present()
    {
        Targets.EndFrame();
        Device.Sweep(Canvases);
        Device.Present(Screen);
    }

    /// <summary>The last frame as it was shown.</summary>
    public Texture2D Capture()
    {
        Texture2D picture = new(Width, Height, TextureFormat.Rgb8, false);
        Device.Read(Screen, 0, 0, Width, Height).CopyTo(picture.Raw);
        return picture;
    }

    public void Dispose()
    {
        DebugLog.Guard(frame.Post.Cleanup);
        Device.Dispose();
    }
}
