namespace Stage.Graphics;

/// <summary>A command buffer that executes each call immediately.</summary>
internal sealed class ImmediateCommands(GraphicsWorld world) : CommandBuffer
{
    private static readonly int View = Shader.PropertyToId("_WorldToView");
    private static readonly int Projection = Shader.PropertyToId("_ViewToClip");
    private readonly Dictionary<int, RenderTexture> temporaries = [];
    private Device Device => world.Device;

    public override void SetGlobalFloat(int id, float value) => world.Globals.Values.Set(id, value);

    public override void SetGlobalVector(int id, Vector4 value) => world.Globals.Values.Set(id, value);

    public override void SetGlobalMatrix(int id, Matrix4x4 value) => world.Globals.Values.Set(id, value);

    public override void SetGlobalTexture(int id, TargetId value) => world.Globals.Values.Set(id, value.Texture);

    public override void EnableKeyword(string name) => world.Globals.Switch(name, true);

    public override void DisableKeyword(string name) => world.Globals.Switch(name, false);

    public override void SetRenderTarget(TargetId target, TargetId second = default, TargetId depth = default)
    {
        RenderTexture? chosen = target.Target;
        Device.SetTarget(chosen != null ? chosen : world.Screen, second.Target, depth.Target);
    }

    public override void SetViewport(Rect pixels) =>
        Device.SetViewport((int)pixels.X, (int)pixels.Y, (int)pixels.Width, (int)pixels.Height);

    public override void ClearRenderTarget(bool depth, bool color, Color background) =>
        Device.Clear(color, depth, background);

    public override void SetViewProjection(Matrix4x4 view, Matrix4x4 projection)
    {
        SetGlobalMatrix(View, view);
        SetGlobalMatrix(Projection, projection);
        Device.WorldToClip = view * projection;
    }

    public override void DrawMesh(
        Mesh mesh,
        Matrix4x4 matrix,
        SceneMaterial material,
        int subMesh = 0,
        int pass = 0,
        PropertyBlock? block = null
    )
    {
        if (mesh == null || material == null)
            return;
        Device.Draw(
            new()
            {
                Mesh = mesh,
                Matrix = matrix,
                Material = material,
                SubMesh = subMesh,
                Pass = pass,
                Block = block,
            }
        );
    }

    public override void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh = 0, int pass = 0)
    {
        if (renderer == null || !renderer.TakesPart || material == null)
            return;
        DrawCall call = new()
        {
            Material = material,
            SubMesh = subMesh,
            Pass = pass,
            Block = renderer.BlockOf(material, subMesh),
        };
        if (renderer.Fill(ref call, world.CurrentCamera))
            Device.Draw(call);
    }

    public override void Blit(TargetId source, TargetId target, SceneMaterial? material = null, int pass = 0)
    {
        if (target.Target != null)
            SetRenderTarget(target);
        Matrix4x4 before = Device.WorldToClip;
        Device.WorldToClip = Matrix4x4.Identity;
        if (material == null)
            material = world.BuiltIn.Copy;
        Device.Draw(
            new()
            {
                Mesh = world.BuiltIn.FullScreen,
                Matrix = Matrix4x4.Identity,
                Material = material,
                Pass = pass,
                MainTexture = source.Texture,
            }
        );
        Device.WorldToClip = before;
    }

    public override void GetTemporary(
        int id,
        int width,
        int height,
        int depthBits = 0,
        TextureFormat format = TextureFormat.Rgba8,
        FilterMode filter = FilterMode.Bilinear,
        int samples = 1
    ) => Take(id, width, height, depthBits, format, filter, samples);

    public RenderTexture Take(
        int id,
        int width,
        int height,
        int depthBits,
        TextureFormat format,
        FilterMode filter = FilterMode.Bilinear,
        int samples = 1,
        bool linear = true
    )
    {
        ReleaseTemporary(id);
        RenderTexture taken = world.Targets.Take(width, height, depthBits, format, samples, linear);
        taken.FilterMode = filter;
        temporaries[id] = taken;
        SetGlobalTexture(id, taken);
        return taken;
    }

    public override void ReleaseTemporary(int id)
    {
        if (!temporaries.Remove(id, out RenderTexture? taken))
            return;
        world.Targets.Return(taken);
        if (world.Globals.Values.Texture(id) == taken)
            world.Globals.Values.Set(id, (Texture?)null);
    }

    /// <summary>Releases the temporary targets that are still held at the end of the frame.</summary>
    public void ReleaseAll()
    {
        foreach (int id in temporaries.Keys)
            ReleaseTemporary(id);
    }

    public override void BeginSample(string name) => Profiling.Profiler.BeginSample(name);

    public override void EndSample(string name) => Profiling.Profiler.EndSample();

    public override void Clear() { }
}
