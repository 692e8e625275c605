using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>Draws with OpenGL 3.3. Copies of textures, meshes and shaders are made when first drawn and follow their owners' changes.</summary>
internal sealed unsafe class GlDevice : Device
{
    internal readonly GL Api;
    internal readonly GraphicsWorld World;
    private readonly Window window;
    private readonly List<(WeakReference Owner, GpuCopy Copy)> copies = [];
    private readonly GlState state;
    private readonly Dictionary<string, GlTexture> plain = [];
    private readonly uint boneBuffer, mixedFrame;
    private int sweptTo;
    private RenderTexture? bound;
    private Matrix4x4 worldToClip = Matrix4x4.Identity;

    internal int Live;
    internal readonly int MaxBones, MaxAnisotropy;
    internal int ViewVersion { get; private set; }

    public GlDevice(GraphicsWorld world, Window window)
    {
        (World, this.window) = (world, window);
        Api = GL.GetApi(window.GetProcAddress);
        state = new(Api);
        Api.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        Api.PixelStore(PixelStoreParameter.PackAlignment, 1);
        Api.FrontFace(FrontFaceDirection.CW);
        Api.Enable(EnableCap.Multisample);
        // What a mesh lacks: a normal towards the viewer, white, and a tangent along x.
        Api.VertexAttrib3(1, 0f, 0f, -1f);
        Api.VertexAttrib4(2, 1f, 0f, 0f, -1f);
        Api.VertexAttrib4(3, 1f, 1f, 1f, 1f);
        MaxSamples = Api.GetInteger((GetPName)GLEnum.MaxSamples);
        MaxBones = Math.Min(1024, Api.GetInteger(GetPName.MaxUniformBlockSize) / sizeof(Matrix4x4));
        float anisotropy = 1f;
        if (Api.IsExtensionPresent("GL_EXT_texture_filter_anisotropic")) Api.GetFloat((GetPName)0x84FF, out anisotropy);
        MaxAnisotropy = (int)anisotropy;
        boneBuffer = Api.GenBuffer();
        Api.BindBufferBase(BufferTargetARB.UniformBuffer, 0, boneBuffer);
        mixedFrame = Api.GenFramebuffer();
        Live += 2;
    }

    public override int ObjectCount => Live;
    public override int MaxSamples { get; }
    public string Renderer => Api.GetStringS(StringName.Renderer);
    public string Vendor => Api.GetStringS(StringName.Vendor);

    public override Matrix4x4 WorldToClip { get => worldToClip; set { worldToClip = value; ViewVersion++; } }

    private T Keep<T>(object owner, T copy) where T : GpuCopy { copies.Add((new(owner), copy)); return copy; }

    public override void Sweep(List<UiDrawing> canvases)
    {
        // A few each frame: what is missed now is found a little later.
        for (int left = Math.Min(64, copies.Count); left > 0 && copies.Count > 0; left--)
        {
            if (sweptTo >= copies.Count) sweptTo = 0;
            var (owner, copy) = copies[sweptTo];
            if (owner.Target is not { } held || held is UiDrawing drawing && !canvases.Contains(drawing)) copy.Dispose();
            if (!copy.IsDisposed) { sweptTo++; continue; }
            copies[sweptTo] = copies[^1];
            copies.RemoveAt(copies.Count - 1);
        }
    }

    public override void Upload(Texture2D texture) => For(texture);

    private GlTexture For(Texture2D texture)
    {
        if (texture.OnGpu is not GlTexture { IsDisposed: false } copy) texture.OnGpu = copy = Keep(texture, new GlTexture(this, texture));
        copy.Follow(texture);
        return copy;
    }

    public override void Create(RenderTexture target) => For(target);

    private GlTarget For(RenderTexture target)
    {
        if (target.OnGpu is GlTarget { IsDisposed: false } copy) return copy;
        target.OnGpu = copy = Keep(target, new GlTarget(this, target));
        // The new one was bound to be cleared.
        if (bound != null && bound.OnGpu is GlTarget back) BindFrame(back.DrawFrame);
        return copy;
    }

    internal void BindFrame(uint frame) => Api.BindFramebuffer(FramebufferTarget.Framebuffer, frame);

    public override void SetTarget(RenderTexture target, RenderTexture? second = null, RenderTexture? depth = null)
    {
        GlTarget first = For(target);
        if (second == null && depth == null) BindFrame(first.DrawFrame);
        else
        {
            GlTarget? other = second == null ? null : For(second), stencil = depth == null ? first : For(depth);
            BindFrame(mixedFrame);
            first.AttachColor(FramebufferAttachment.ColorAttachment0);
            if (other is null) Api.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, RenderbufferTarget.Renderbuffer, 0);
            else { other.AttachColor(FramebufferAttachment.ColorAttachment1); other.Changed = true; }
            stencil.AttachDepth();
            Api.DrawBuffers(other is null ? [DrawBufferMode.ColorAttachment0] : [DrawBufferMode.ColorAttachment0, DrawBufferMode.ColorAttachment1]);
        }
        first.Changed = true;
        bound = target;
        state.SrgbWrite = !target.IsLinear;
        SetViewport(0, 0, target.Width, target.Height);
    }

    public override void SetViewport(int x, int y, int width, int height) => Api.Viewport(x, y, (uint)Math.Max(0, width), (uint)Math.Max(0, height));

    public override void Clear(bool color, bool depth, Color background)
    {
        state.AllowClear();
        Api.ClearColor(background.R, background.G, background.B, background.A);
        Api.Clear((color ? ClearBufferMask.ColorBufferBit : 0) | (depth ? ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit : 0));
    }

    public override void CopyDepth(RenderTexture from, RenderTexture to)
    {
        GlTarget source = For(from), target = For(to);
        Api.BindFramebuffer(FramebufferTarget.ReadFramebuffer, source.DrawFrame);
        Api.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target.DrawFrame);
        Api.BlitFramebuffer(0, 0, from.Width, from.Height, 0, 0, from.Width, from.Height, ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
        if (bound != null) BindFrame(For(bound).DrawFrame);
    }

    public override void MakeMipmaps(RenderTexture target)
    {
        BindTexture(Scratch, TextureTarget.Texture2D, For(target).Resolved().Handle);
        Api.GenerateMipmap(TextureTarget.Texture2D);
    }

    public override Color32[] Read(RenderTexture from, int x, int y, int width, int height)
    {
        Color32[] pixels = new Color32[width * height];
        Api.BindFramebuffer(FramebufferTarget.ReadFramebuffer, For(from).Resolved().Frame);
        fixed (Color32* to = pixels) Api.ReadPixels(x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, to);
        if (bound != null) BindFrame(For(bound).DrawFrame);
        return pixels;
    }

    public override void Present(RenderTexture screen)
    {
        Api.BindFramebuffer(FramebufferTarget.ReadFramebuffer, For(screen).Resolved().Frame);
        Api.BindFramebuffer(FramebufferTarget.DrawFramebuffer, 0);
        Api.BlitFramebuffer(0, 0, screen.Width, screen.Height, 0, 0, screen.Width, screen.Height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        window.Swap();
        bound = null;
    }

    public override void Draw(in DrawCall call)
    {
        GlProgram program = ProgramFor(call, out bool isStandIn);
        Api.UseProgram(program.Handle); // the driver skips what is in use already
        program.Apply(call);
        if (isStandIn) state.ApplyStandIn(); else state.Apply((call.Shader == null ? call.Material.Shader : call.Shader).Text!.Passes[call.Pass].States.For(call.Material));
        if (call.Canvas is { } canvas)
        {
            if (canvas.OnGpu is not GlCanvas { IsDisposed: false } copy) canvas.OnGpu = copy = Keep(canvas, new GlCanvas(this));
            copy.Follow(canvas);
            Api.DrawElements(PrimitiveType.Triangles, (uint)call.IndexCount, DrawElementsType.UnsignedInt, (void*)(call.FirstIndex * sizeof(int)));
            return;
        }
        For(call.Mesh!).Draw(call.Mesh!, call.SubMesh);
    }

    public override void Upload(Mesh mesh) => For(mesh).Follow(mesh);

    private GlMesh For(Mesh mesh)
    {
        if (mesh.OnGpu is not GlMesh { IsDisposed: false } copy) mesh.OnGpu = copy = Keep(mesh, new GlMesh(this));
        return copy;
    }

    private const ulong Skinned = 1ul << 63, Clipped = 1ul << 62;

    private GlProgram ProgramFor(in DrawCall call, out bool isStandIn)
    {
        Shader shader = call.Shader == null ? call.Material.Shader : call.Shader;
        ulong traits = (call.Bones is null ? 0 : Skinned) | (call.Clip is null ? 0 : Clipped);
        isStandIn = false;
        if (shader != null && shader.Text is not null && call.Pass < shader.PassCount)
        {
            GlProgram? program = For(shader).Program(call.Pass, call.Material.Variant(World.Globals, shader) | traits);
            if (program is not null) return program;
        }
        isStandIn = true;
        return For(World.BuiltIn.Broken).Program(0, traits) ?? throw new InvalidOperationException("The driver compiles no shader at all.");
    }

    private GlShader For(Shader shader)
    {
        if (shader.OnGpu is not GlShader { IsDisposed: false } copy) shader.OnGpu = copy = Keep(shader, new GlShader(this, shader.Text!));
        return copy;
    }

    internal static IEnumerable<string> Traits(ulong variant)
    {
        if ((variant & Skinned) != 0) yield return "SKINNED";
        if ((variant & Clipped) != 0) yield return "CLIPPED";
    }

    internal void UploadBones(Matrix4x4[] bones)
    {
        Api.BindBuffer(BufferTargetARB.UniformBuffer, boneBuffer);
        // New memory each time, so that the driver need not wait for the draw before.
        Api.BufferData(BufferTargetARB.UniformBuffer, (nuint)(MaxBones * sizeof(Matrix4x4)), null, BufferUsageARB.StreamDraw);
        fixed (Matrix4x4* from = bones)
            Api.BufferSubData(BufferTargetARB.UniformBuffer, 0, (nuint)(Math.Min(MaxBones, bones.Length) * sizeof(Matrix4x4)), from);
    }

    /// <summary>Textures are made and changed at this place, where no shader reads.</summary>
    internal const int Scratch = 15;
    private readonly uint[] units = new uint[Scratch + 1];
    private int activeUnit = -1;

    internal void BindTexture(int unit, TextureTarget target, uint handle)
    {
        if (units[unit] == handle) { if (activeUnit != unit) Activate(unit); return; }
        Activate(unit);
        Api.BindTexture(target, handle);
        units[unit] = handle;
    }
    private void Activate(int unit) { if (activeUnit == unit) return; Api.ActiveTexture(TextureUnit.Texture0 + unit); activeUnit = unit; }
    internal void Unbind(uint texture) { for (int i = 0; i < units.Length; i++) if (units[i] == texture) units[i] = 0; }

    /// <summary>Binds a texture for sampling; one that is missing gives the plain one of that name.</summary>
    internal void Sample(int unit, Texture? texture, string fallback, bool compares)
    {
        if (texture is Texture2D picture && picture != null) For(picture).Bind(unit, picture, compares);
        else if (texture is RenderTexture target && target != null) For(target).Resolved().Bind(unit, target, compares);
        else Plain(compares ? "depth" : fallback).Bind(unit, null, compares);
    }

    private GlTexture Plain(string name)
    {
        if (plain.TryGetValue(name, out GlTexture? texture)) return texture;
        Color32 color = name switch
        {
            "black" => new(0, 0, 0, 255), "clear" => default, "gray" or "grey" => new(128, 128, 128, 255),
            "bump" => new(128, 128, 255, 255), _ => new(255, 255, 255, 255),
        };
        return plain[name] = new(this, color, name == "depth");
    }

    public override void Dispose()
    {
        foreach (var (_, copy) in copies) copy.Dispose();
        copies.Clear();
        foreach (GlTexture texture in plain.Values) texture.Dispose();
        Api.DeleteBuffer(boneBuffer);
        Api.DeleteFramebuffer(mixedFrame);
        Live -= 2;
        Api.Dispose();
    }
}
