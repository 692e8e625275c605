using System.Diagnostics.CodeAnalysis;
using Silk.NET.OpenGL;
using Stage.Profiling;

namespace Stage.Graphics.Gl;

/// <summary>
/// The OpenGL 3.3 device. Textures, meshes and shaders are uploaded when first drawn, and again when they change.
/// </summary>
internal sealed unsafe class GlDevice : Device
{
    /// <summary>
    /// The texture unit used for creating and updating textures. No shader samples it: this is the last of the 48 that
    /// every driver has for all stages together.
    /// </summary>
    internal const int ScratchUnit = 47;

    /// <summary>
    /// A software driver rasterizes on threads of its own, but only what was flushed. With a flush after this many draws
    /// they work while the main thread prepares the next ones.
    /// </summary>
    private const int DrawsPerFlush = 24;
    private static readonly string[] SoftwareNames = ["llvmpipe", "softpipe", "software"];

    internal readonly GL Api;
    internal readonly GraphicsWorld World;
    internal readonly GlPoses Poses;
    internal readonly GlPrograms Programs = new();
    internal readonly int MaxBones;
    internal readonly int MaxAnisotropy;
    internal readonly bool Compresses;
    internal int Live;
    internal long TargetBytes;

    private readonly IDisplay window;
    private readonly GlState state;
    private readonly List<(WeakReference Owner, GpuCopy Copy)> copies = [];
    private readonly Dictionary<(string Name, bool IsCube), GlTexture> plain = [];
    private readonly uint[] units = new uint[ScratchUnit + 1];

    /// <summary>
    /// A software driver draws the screen straight into the window's buffer, which saves a copy. Its buffer also keeps
    /// the frame after it was shown.
    /// </summary>
    private bool drawsOnWindow;
    private readonly uint mixedFrame;
    private readonly bool readsEncoded;
    private GlDynamicGeometry? stream;
    private DrawRecorder? recorder;
    private GlTarget? boundFirst;
    private GlTarget? boundSecond;
    private uint boundFrame;
    private uint programInUse;
    private int sweptTo;
    private int activeUnit = -1;
    private int drawsSinceFlush;

    /// <summary>True while the interface is drawn, whose pictures stay sharp at every quality.</summary>
    internal bool DrawsInterface { get; private set; }

    public GlDevice(GraphicsWorld world, IDisplay window)
    {
        (World, this.window) = (world, window);
        Api = GL.GetApi(window.GetProcAddress);
        state = new(Api, world);
        Api.Enable(EnableCap.TextureCubeMapSeamless);
        Api.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        Api.PixelStore(PixelStoreParameter.PackAlignment, 1);
        // Defaults for missing vertex attributes: a normal towards the viewer, a tangent along x, and white.
        Api.VertexAttrib3(1, 0f, 0f, -1f);
        Api.VertexAttrib4(2, 1f, 0f, 0f, -1f);
        Api.VertexAttrib4(3, 1f, 1f, 1f, 1f);
        string name = Api.GetStringS(StringName.Renderer);
        IsSoftware = SoftwareNames.Any(known => name.Contains(known, StringComparison.OrdinalIgnoreCase));
        PrefersEdgeFilter = IsSoftware && Api.IsExtensionPresent("GL_ARB_gpu_shader5");
        drawsOnWindow = IsSoftware && window.CanBeDrawnInto && WindowStencilBits() == 8;
        readsEncoded = IsSoftware && Api.IsExtensionPresent("GL_EXT_texture_sRGB_decode");
        Compresses =
            Api.IsExtensionPresent("GL_EXT_texture_compression_s3tc") && Api.IsExtensionPresent("GL_EXT_texture_sRGB");
        MaxSamples = Api.GetInteger((GetPName)GLEnum.MaxSamples);
        MaxBones = Math.Min(1024, Api.GetInteger(GetPName.MaxUniformBlockSize) / sizeof(Matrix4x4));
        bool hasAnisotropy = !IsSoftware && Api.IsExtensionPresent("GL_EXT_texture_filter_anisotropic");
        MaxAnisotropy = hasAnisotropy ? (int)Api.GetFloat((GetPName)GLEnum.MaxTextureMaxAnisotropy) : 1;
        Poses = new(this);
        mixedFrame = Api.GenFramebuffer();
        Live++;
    }

    private int WindowStencilBits()
    {
        Api.GetFramebufferAttachmentParameter(
            FramebufferTarget.Framebuffer,
            (FramebufferAttachment)GLEnum.Stencil,
            FramebufferAttachmentParameterName.StencilSize,
            out int bits
        );
        return bits;
    }

    public override int ObjectCount => Live;
    public override int MaxSamples { get; }
    public override bool IsSoftware { get; }
    public override bool PrefersEdgeFilter { get; }
    public override (string Name, string Vendor, string Version)? Identity =>
        (Api.GetStringS(StringName.Renderer), Api.GetStringS(StringName.Vendor), Api.GetStringS(StringName.Version));

    public override Matrix4x4 WorldToClip
    {
        get;
        set
        {
            field = value;
            ViewVersion++;
        }
    } = Matrix4x4.Identity;
    internal int ViewVersion { get; private set; }

    public override bool Compiles(Shader shader, int pass = 0, ulong variant = 0) =>
        For(shader).Program(pass, variant) is not null;

    public override void Upload(Texture2D texture) => For(texture);

    public override void Upload(Mesh mesh) => For(mesh).UploadChanges(mesh);

    public override void Create(RenderTexture target) => For(target);

    public override void GenerateMipmaps(RenderTexture target) => For(target).Resolved(withMipmaps: true);

    public override void SetTarget(RenderTexture target, RenderTexture? second = null, RenderTexture? depth = null)
    {
        if (
            drawsOnWindow
            && (second != null || depth != null)
            && (target == World.Screen || second == World.Screen || depth == World.Screen)
        )
            StopDrawingOnWindow();
        GlTarget first = For(target);
        GlTarget stencil = depth == null ? first : For(depth);
        (boundFirst, boundSecond) = (first, second == null ? null : For(second));
        boundFrame = boundSecond is null && stencil == first ? first.DrawFrame : mixedFrame;
        Rebind();
        if (boundFrame == mixedFrame)
        {
            first.AttachColor(FramebufferAttachment.ColorAttachment0);
            if (boundSecond is not null)
                boundSecond.AttachColor(FramebufferAttachment.ColorAttachment1);
            else
                Api.FramebufferRenderbuffer(
                    FramebufferTarget.Framebuffer,
                    FramebufferAttachment.ColorAttachment1,
                    RenderbufferTarget.Renderbuffer,
                    0
                );
            stencil.AttachDepth();
            Api.DrawBuffers([
                DrawBufferMode.ColorAttachment0,
                boundSecond is null ? DrawBufferMode.None : DrawBufferMode.ColorAttachment1,
            ]);
        }
        SetViewport(0, 0, target.Width, target.Height);
        recorder?.SetTarget(target, second, depth, World.Screen);
    }

    /// <summary>The window's buffers cannot be combined with others, so the screen becomes a target of its own.</summary>
    private void StopDrawingOnWindow()
    {
        drawsOnWindow = false;
        RenderTexture screen = World.Screen;
        For(screen).Dispose();
        CopyFrame(0, For(screen).DrawFrame, screen.Width, screen.Height, ClearBufferMask.ColorBufferBit);
    }

    /// <summary>The anisotropy and the mipmap bias that a texture is sampled with at the present quality.</summary>
    internal (int Anisotropy, float MipmapBias) SharpnessOf(Texture texture)
    {
        int anisotropy = texture.MipmapCount > 1 ? World.Quality.AnisotropyOf(texture) : 1;
        // Without anisotropic filtering, a negative mipmap bias keeps surfaces at grazing angles about as sharp.
        return anisotropy > 1 && MaxAnisotropy == 1
            ? (1, texture.MipmapBias - 1f)
            : (Math.Min(anisotropy, MaxAnisotropy), texture.MipmapBias);
    }

    /// <summary>Makes the driver notice a new size of the window, which it only does when it shows a frame.</summary>
    internal void RefreshWindow() => window.Swap();

    internal bool IsWindow(RenderTexture target) => drawsOnWindow && target == World.Screen && target.IsLinear;

    public override void SetViewport(int x, int y, int width, int height) =>
        Api.Viewport(x, y, (uint)Math.Max(0, width), (uint)Math.Max(0, height));

    public override void Clear(bool color, bool depth, Color background)
    {
        if (BeginWriting())
            ClearFrame(color, depth, background);
    }

    /// <summary>Marks the bound targets as changed. Returns false if the bound target has been destroyed.</summary>
    private bool BeginWriting()
    {
        if (boundFirst is not { IsDisposed: false })
            return false;
        boundFirst.Changed = true;
        boundSecond?.Changed = true;
        state.SrgbWrite = boundFirst.IsEncoded && !World.ShadersEncode;
        return true;
    }

    internal void ClearFrame(bool color, bool depth, Color background)
    {
        state.AllowClear();
        Api.ClearColor(background.R, background.G, background.B, background.A);
        Api.Clear(
            (color ? ClearBufferMask.ColorBufferBit : 0)
                | (depth ? ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit : 0)
        );
    }

    public override void Draw(in DrawCall call)
    {
        GlProgram program = ProgramFor(call, out RenderState wanted);
        Draw(call, program, wanted);
    }

    /// <summary>
    /// Draws with these keywords and this state, whatever the material and the globals say. Returns false if the shader
    /// has no such pass or does not compile.
    /// </summary>
    internal bool TryDraw(in DrawCall call, IEnumerable<string> keywords, in RenderState wanted)
    {
        Shader shader = call.Material.Shader;
        if (shader.Text is not { } text || (uint)call.Pass >= (uint)text.Passes.Count)
            return false;
        if (!readsEncoded)
            keywords = keywords.Where(name => !name.StartsWith(ShaderKeywords.Encoded, StringComparison.Ordinal));
        if (For(shader).Program(call.Pass, text.Keywords.Named([.. keywords])) is not { } program)
            return false;
        Draw(call, program, wanted);
        return true;
    }

    private void Draw(in DrawCall call, GlProgram program, in RenderState wanted)
    {
        using var _ = SlowFrames.Measure("draws with", program.Text.Name);
        Use(program.Handle);
        DrawsInterface = call.Canvas is not null;
        program.Apply(call); // before the render state, because it may create or resolve targets
        if (!BeginWriting())
            return;
        state.Apply(wanted);
        state.Clips = call.Clip is not null;
        state.IsMirrored = call.Matrix.Determinant < 0f;
        if (call.Canvas is { } canvas)
            For(canvas).Draw(canvas, call.FirstIndex, call.IndexCount);
        else if (call.Geometry is { } geometry)
            (stream ??= new(this)).Draw(geometry);
        else
            For(call.Mesh!).Draw(call.Mesh!, call.SubMesh);
        if (IsSoftware && ++drawsSinceFlush == DrawsPerFlush)
        {
            Api.Flush();
            drawsSinceFlush = 0;
        }
        recorder?.Add(call, program, wanted, World.ShadersEncode);
    }

    private GlProgram ProgramFor(in DrawCall call, out RenderState wanted)
    {
        Shader shader = call.Shader == null ? call.Material.Shader : call.Shader;
        if (
            shader != null
            && shader.Text is { } text
            && (uint)call.Pass < (uint)text.Passes.Count
            && For(shader)
                .Program(
                    call.Pass,
                    call.Material.Variant(World.Globals, shader) | text.Keywords.Of(call, text.Properties, readsEncoded)
                )
                is { } program
        )
        {
            wanted = text.Passes[call.Pass].States.For(call.Material);
            return program;
        }
        Shader standIn = World.BuiltIn.Broken;
        wanted = standIn.Text!.Passes[0].States.For(call.Material);
        return For(standIn).Program(0, standIn.Text.Keywords.Of(call, standIn.Text.Properties, false))
            ?? throw new InvalidOperationException("The driver compiles no shader at all.");
    }

    public override void CopyDepth(RenderTexture from, RenderTexture to) =>
        Copy(from, to, ClearBufferMask.DepthBufferBit);

    public override void CopyColor(RenderTexture from, RenderTexture to) =>
        Copy(from, to, ClearBufferMask.ColorBufferBit);

    public override void CopyToSide(RenderTexture from, RenderTexture cube, int side) =>
        For(cube).CopyToSide(For(from), side);

    private void Copy(RenderTexture from, RenderTexture to, ClearBufferMask what)
    {
        GlTarget target = For(to);
        CopyFrame(For(from).DrawFrame, target.DrawFrame, from.Width, from.Height, what);
        target.Changed = true;
    }

    internal void CopyFrame(uint from, uint to, int width, int height, ClearBufferMask what, bool upsideDown = false)
    {
        state.SrgbWrite = false;
        Api.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        Api.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        var (low, high) = upsideDown ? (height, 0) : (0, height);
        Api.BlitFramebuffer(0, 0, width, height, 0, low, width, high, what, BlitFramebufferFilter.Nearest);
        Rebind();
    }

    /// <summary>Rebinds the current render target after another framebuffer was bound temporarily.</summary>
    internal void Rebind() =>
        Api.BindFramebuffer(FramebufferTarget.Framebuffer, boundFirst is { IsDisposed: false } ? boundFrame : 0);

    public override Color32[] Read(RenderTexture from, int x, int y, int width, int height)
    {
        Color32[] pixels = new Color32[width * height];
        Api.BindFramebuffer(FramebufferTarget.ReadFramebuffer, For(from).Resolved().Frame);
        fixed (Color32* to = pixels)
            Api.ReadPixels(x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, to);
        Rebind();
        return pixels;
    }

    public override void Present(RenderTexture screen)
    {
        if (For(screen).DrawFrame is not 0 and uint frame)
            CopyFrame(frame, 0, screen.Width, screen.Height, ClearBufferMask.ColorBufferBit);
        window.Swap();
    }

    private GlTexture For(Texture2D texture)
    {
        if (texture.OnGpu is not GlTexture { IsDisposed: false } copy)
            texture.OnGpu = copy = Keep(texture, new GlTexture(this, texture));
        copy.UploadChanges(texture);
        return copy;
    }

    private GlTexture For(TextureArray array)
    {
        if (array.OnGpu is not GlTexture { IsDisposed: false } copy)
            array.OnGpu = copy = Keep(array, new GlTexture(this, array));
        return copy;
    }

    private GlTarget For(RenderTexture target)
    {
        if (target.OnGpu is GlTarget { IsDisposed: false } copy)
            return copy;
        target.OnGpu = copy = Keep(target, new GlTarget(this, target));
        Rebind();
        return copy;
    }

    private GlMesh For(Mesh mesh)
    {
        if (mesh.OnGpu is not GlMesh { IsDisposed: false } copy)
            mesh.OnGpu = copy = Keep(mesh, new GlMesh(this));
        return copy;
    }

    private GlCanvas For(UiDrawing canvas)
    {
        if (canvas.OnGpu is not GlCanvas { IsDisposed: false } copy)
            canvas.OnGpu = copy = Keep(canvas, new GlCanvas(this));
        return copy;
    }

    private GlShader For(Shader shader)
    {
        Shader.Compilation compiled = shader.Compiled;
        if (compiled.OnGpu is not GlShader { IsDisposed: false } copy)
            compiled.OnGpu = copy = Keep(compiled, new GlShader(this, shader.Text!));
        return copy;
    }

    private T Keep<T>(object owner, T copy)
        where T : GpuCopy
    {
        copies.Add((new(owner), copy));
        return copy;
    }

    public override void Sweep(List<UiDrawing> canvases)
    {
        // Check a limited number of entries per frame; freed ones do not count. The rest follow in later frames.
        for (int left = Math.Min(64, copies.Count); left > 0 && copies.Count > 0; )
        {
            if (sweptTo >= copies.Count)
                sweptTo = 0;
            var (owner, copy) = copies[sweptTo];
            if (owner.Target is not { } held || held is UiDrawing drawing && !canvases.Contains(drawing))
                copy.Dispose();
            if (copy.IsDisposed)
            {
                copies[sweptTo] = copies[^1];
                copies.RemoveAt(copies.Count - 1);
            }
            else
                (sweptTo, left) = (sweptTo + 1, left - 1);
        }
        Programs.EndFrame();
    }

    internal void Use(uint program)
    {
        if (programInUse == program)
            return;
        Api.UseProgram(programInUse = program);
        World.Stats.ShaderChanges++;
    }

    /// <summary>Binds a texture and makes its unit the active one.</summary>
    internal void BindTexture(int unit, uint handle, TextureTarget target = TextureTarget.Texture2D)
    {
        if (activeUnit != unit)
            Api.ActiveTexture(TextureUnit.Texture0 + (activeUnit = unit));
        if (units[unit] == handle)
            return;
        Api.BindTexture(target, units[unit] = handle);
        World.Stats.TextureChanges++;
    }

    internal void ForgetTexture(uint handle) => units.AsSpan().Replace(handle, 0u);

    /// <summary>
    /// Binds a texture for sampling. If it is null or is the current render target, the named fallback is bound
    /// instead.
    /// </summary>
    internal void Sample(int unit, Texture? texture, string fallback, Reading reading)
    {
        if (reading == Reading.Layered)
        {
            TextureArray array = texture is TextureArray given ? given : World.BuiltIn.GrayLayer;
            For(array).Bind(unit, array, reading);
        }
        else if (reading == Reading.Cubic)
        {
            if (texture is RenderTexture { IsCube: true } cube && !IsDrawnOn(For(cube)))
                For(cube).Resolved(cube.AutoMipmaps).Bind(unit, cube, reading);
            else
                Plain(fallback, isCube: true).Bind(unit, null, reading);
        }
        else if (texture is Texture2D picture)
            For(picture).Bind(unit, picture, reading);
        else if (texture is RenderTexture { IsCube: false } target && !IsDrawnOn(For(target)))
            For(target).Resolved(target.AutoMipmaps).Bind(unit, target, reading);
        else
            Plain(reading == Reading.Compared ? "depth" : fallback).Bind(unit, null, reading);
    }

    internal bool CanSample([NotNullWhen(true)] Texture? texture) =>
        texture != null && (texture is not RenderTexture target || !IsDrawnOn(For(target)));

    /// <summary>
    /// Sampling the current render target is undefined in OpenGL. Some targets render into separate buffers, so their
    /// textures are safe to sample.
    /// </summary>
    private bool IsDrawnOn(GlTarget target) =>
        (target == boundFirst || target == boundSecond) && !target.IsDrawnElsewhere;

    private GlTexture Plain(string name, bool isCube = false)
    {
        if (plain.TryGetValue((name, isCube), out GlTexture? texture))
            return texture;
        Color32 color = name switch
        {
            "black" => new(0, 0, 0, 255),
            "clear" => default,
            "gray" or "grey" => new(128, 128, 128, 255),
            "bump" => new(128, 128, 255, 255),
            _ => new(255, 255, 255, 255),
        };
        return plain[(name, isCube)] = new(this, color, name == "depth", isCube);
    }

    /// <summary>From now on, adds the kinds of all draws to this list.</summary>
    internal void Record(string file)
    {
        recorder?.Dispose();
        recorder = new(file);
    }

    public override void Dispose()
    {
        recorder?.Dispose();
        foreach (var (_, copy) in copies)
            copy.Dispose();
        copies.Clear();
        foreach (GlTexture texture in plain.Values)
            texture.Dispose();
        stream?.Dispose();
        Poses.Dispose();
        Api.DeleteFramebuffer(mixedFrame);
        Live--;
        Api.Dispose();
    }
}
