using Stage.Graphics.Gl;

namespace Stage.Graphics;

/// <summary>
/// The cameras, renderers and screen of a host. A headless host has no window or driver, but cameras, callbacks,
/// command buffers and shader values behave as they do with a window.
/// </summary>
public sealed class GraphicsWorld : IDisposable
{
    /// <summary>
    /// Global tints and factors that default to one. At zero, everything would be black until a scene's environment
    /// sets them.
    /// </summary>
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

    private readonly HostOptions options;
    private readonly IDisplay? window;
    private readonly FrameRenderer frame;
    private DrawPreparation? preparation;
    private RenderStats stats;

    internal GraphicsWorld(HostOptions options, IDisplay? window)
    {
        (Width, Height) = (options.Width, options.Height);
        this.options = options;
        Shaders = new(options.Content);
        this.window = window;
        if (window is null)
            Device = new();
        else
        {
            (Width, Height) = (window.Width, window.Height);
            Device = new GlDevice(this, window);
        }
        Pipeline = new() { FiltersEdges = Device.PrefersEdgeFilter };
        SwapInterval = options is { Headless: false, Step: null } ? 1 : 0;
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
    internal Vector2[] Resolutions => window?.Resolutions ?? [new(Width, Height)];

    /// <summary>The canvases that the UI toolkit wants drawn. Removing one frees its GPU buffers.</summary>
    public List<UiDrawing> Canvases { get; } = [];

    /// <summary>Raised when the screen has another size, before anything is drawn at it.</summary>
    public event Action? ScreenResized;

    /// <summary>Raised before any camera of a frame draws. The command buffer executes each call immediately.</summary>
    public event Action<CommandBuffer>? FrameBegins;

    /// <summary>Raised after a camera's culling and before it draws. Handlers may render other cameras.</summary>
    public event Action<Camera>? CameraBegins;

    /// <summary>
    /// Raised at each <see cref="CameraStep"/> while a camera draws, so that handlers can add their own draws.
    /// </summary>
    public event Action<CameraStep, CameraView>? CameraDraws;

    public PipelineSettings Pipeline { get; set; }

    /// <summary>The post-processing settings, blended for the camera being drawn.</summary>
    public VolumeStack Volumes { get; } = new();

    /// <summary>The pipeline's own post-processing steps; each names the slot in which it runs.</summary>
    public List<PostProcessStep> PostProcessSteps { get; } = [];

    /// <summary>The number of GPU objects (textures, buffers, programs) that this host has allocated.</summary>
    public int GpuObjectCount => Device.ObjectCount;

    /// <summary>What was sent to the driver since the last frame began to render.</summary>
    public ref RenderStats Stats => ref stats;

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
    internal LightPictures LightPictures => field ??= new(this);
    internal List<LodGroup> LodGroups { get; } = [];
    internal LooseDraws LooseDraws { get; } = new();

    /// <summary>Renderers build their geometry here just before it is drawn, one after the other.</summary>
    internal DynamicGeometry ScratchGeometry { get; } = new();
    internal GizmoLines Gizmos { get; } = new();
    internal RenderTexture? ActiveTarget { get; set; }
    internal Camera? CurrentCamera => frame.Current;

    /// <summary>The number of display refreshes that each frame waits for (vertical sync).</summary>
    internal int SwapInterval
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, 4);
            window?.SetSwapInterval(field);
        }
    }

    /// <summary>
    /// True while the UI is drawn: shaders then output sRGB colours, which are blended in sRGB space.
    /// </summary>
    internal bool ShadersEncode
    {
        get;
        set => Globals.Switch("UI_SIMULATE_GAMMA", field = value);
    }

    /// <summary>
    /// The back buffer. It keeps the last frame until the next one begins, so it can be read at any time.
    /// </summary>
    internal RenderTexture Screen { get; private set; }

    private RenderTexture NewScreen() => new(Width, Height, linear: Pipeline.ScreenNeedsEncoding) { Name = "Screen" };

    /// <summary>Resizes the screen, and the window if there is one. The user can also resize the window.</summary>
    public void Resize(int width, int height)
    {
        window?.Resize(width, height);
        ResizeScreen(width, height);
    }

    private void ResizeScreen(int width, int height)
    {
        (Width, Height) = (Math.Max(1, width), Math.Max(1, height));
        if ((Screen.Width, Screen.Height, Screen.IsLinear) == (Width, Height, Pipeline.ScreenNeedsEncoding))
            return;
        // Without this, dragging the window's edge would leave a set of pooled targets behind in every frame.
        Targets.Empty();
        StageObject.DestroyNow(Screen);
        Screen = NewScreen();
        Listeners.Raise(ScreenResized);
    }

    internal void FitWindow()
    {
        if (window is not null)
            ResizeScreen(window.Width, window.Height);
    }

    /// <param name="isHidden">The window is minimised: what was submitted for this frame is dropped undrawn.</param>
    internal void Render(bool isHidden)
    {
        if (isHidden)
        {
            frame.DropSubmitted();
            return;
        }
        ResizeScreen(Width, Height);
        stats = default;
        frame.Render();
    }

    internal void Render(Camera camera) => frame.Render(camera);

    internal void UpdatePictures() => frame.UpdatePictures();

    internal bool IsDrawing(Camera camera) => frame.IsDrawing(camera);

    internal Camera.CameraCallback? CameraWillCull;
    internal Camera.CameraCallback? CameraWillRender;
    internal Camera.CameraCallback? CameraDidRender;

    internal static void Raise(Camera.CameraCallback? listeners, Camera camera) =>
        Listeners.Raise(listeners, camera, static (listener, camera) => listener(camera));

    internal void RaiseFrameBegins() =>
        Listeners.Raise(FrameBegins, Commands, static (listener, commands) => listener(commands));

    internal void RaiseCameraBegins(Camera camera) =>
        Listeners.Raise(CameraBegins, camera, static (listener, camera) => listener(camera));

    /// <summary>Raises <see cref="CameraDraws"/>. Returns false if it has no handlers.</summary>
    internal bool RaiseCameraDraws(CameraStep step, CameraView view)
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
        if (mesh == null || material == null)
            return;
        DrawCall call = new()
        {
            Mesh = mesh,
            SubMesh = subMesh,
            Matrix = matrix,
            Material = material,
        };
        LooseDraws.Add(call, mesh.Bounds.Transformed(matrix), layer, block);
    }

    /// <summary>
    /// Draws geometry in this frame, for every camera that sees the layer. The geometry is not copied, so it must stay
    /// unchanged until the frame has been rendered.
    /// </summary>
    public void DrawGeometry(
        DynamicGeometry geometry,
        SceneMaterial material,
        int layer = 0,
        PropertyBlock? block = null
    )
    {
        if (geometry.IsEmpty || material == null)
            return;
        DrawCall call = new()
        {
            Geometry = geometry,
            Matrix = Matrix4x4.Identity,
            Material = material,
        };
        LooseDraws.Add(call, geometry.CalculateBounds(), layer, block);
    }

    internal void Draw(UiDrawing canvas)
    {
        foreach (UiBatch batch in canvas.Batches)
            Draw(canvas, batch);
    }

    internal void Draw(UiDrawing canvas, in UiBatch batch)
    {
        if (batch.IndexCount == 0)
            return;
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

    /// <summary>
    /// Executes a recorded buffer, drawing to the current camera's target or else to the active target.
    /// </summary>
    public void Execute(CommandBuffer buffer)
    {
        if (CurrentCamera == null)
            Commands.SetRenderTarget(ActiveTarget);
        if (buffer is RecordedCommands recorded)
            recorded.Play(Commands);
    }

    /// <summary>
    /// Draws a texture over the whole of a target (null means the screen), which becomes the active target.
    /// </summary>
    public void Blit(Texture? source, RenderTexture? target, SceneMaterial? material = null, int pass = 0)
    {
        Commands.SetRenderTarget(ActiveTarget = target);
        bool encodes = material == null && target == null && Screen.IsLinear;
        Commands.Blit(source, default, material, encodes ? BuiltIn.EncodePass : pass);
    }

    /// <summary>Shows the frame in the window. Until then, code can still read it or draw on it.</summary>
    internal void Present(bool isHidden)
    {
        Targets.EndFrame();
        Device.Sweep(Canvases);
        if (!isHidden)
            Device.Present(Screen);
    }

    /// <summary>
    /// A folder in which the kinds of all draws are recorded, as lists for <see cref="PrepareDraws"/>. Nothing is prepared
    /// then.
    /// </summary>
    public string? DrawLists { get; set; }

    /// <summary>False without a window, and for runs that do not depend on time.</summary>
    public bool PreparesDraws => Device is GlDevice && (options.Step is null || DrawLists is not null);

    /// <summary>True for a driver that draws on the processor.</summary>
    public bool IsSoftware => Device.IsSoftware;

    /// <summary>True while the driver compiles listed draws, which slows everything down.</summary>
    public bool IsPreparingDraws => preparation is { IsBusy: true };

    /// <summary>The same, but only until the draws above the list's first empty line are prepared.</summary>
    public bool IsPreparingFirstDraws => preparation is { IsUrgent: true };

    /// <summary>
    /// Lets the driver compile in another process what the game is going to draw, so that it does not stop for that later.
    /// What an earlier list has left goes. Call this again when shaders have been replaced.
    /// </summary>
    /// <param name="name">The list's name, by which it is recorded.</param>
    /// <param name="list">The list as it was recorded, or an empty text.</param>
    public void PrepareDraws(string name, string list)
    {
        if (Device is not GlDevice device)
            return;
        if (DrawLists is { } folder)
            device.Record(Path.Combine(folder, name + ".txt"));
        else
            (preparation ??= new(device, options.Content)).Replace(list);
    }

    /// <summary>Called between frames, with the seconds until the next one is due.</summary>
    internal void UseRest(double seconds) => preparation?.Run(seconds);

    /// <summary>Returns a copy of the last frame.</summary>
    public Texture2D Capture()
    {
        Texture2D picture = new(Width, Height, TextureFormat.Rgb8, false);
        Device.Read(Screen, 0, 0, Width, Height).CopyTo(picture.Raw);
        return picture;
    }

    public void Dispose()
    {
        preparation?.Dispose();
        DebugLog.Guard(frame.Post.Cleanup);
        Device.Dispose();
    }
}
