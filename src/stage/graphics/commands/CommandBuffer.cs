using Stage.Graphics;

namespace Stage;

/// <summary>
/// Identifies a texture or render target, either directly or by the property id of a temporary or global texture.
/// </summary>
public readonly struct TargetId
{
    private readonly Texture? texture;
    private readonly int id;

    private TargetId(Texture? texture, int id) => (this.texture, this.id) = (texture, id);

    public static implicit operator TargetId(Texture? texture) => new(texture, 0);

    public static implicit operator TargetId(int id) => new(null, id);

    public Texture? Texture => id != 0 ? StageHost.Current.Graphics.Globals.Values.Texture(id) : texture;
    internal RenderTexture? Target => Texture as RenderTexture;
}

/// <summary>
/// A list of rendering commands. The buffer that the frame passes to callbacks executes each call immediately; one that
/// code creates records the calls and can be executed in every frame.
/// </summary>
public abstract class CommandBuffer
{
    /// <summary>Creates a recording buffer.</summary>
    public static CommandBuffer Create(string name) => new RecordedCommands { Name = name };

    /// <summary>Takes an empty recording buffer from a pool. Return it with <see cref="GiveBack"/>.</summary>
    public static CommandBuffer Borrow(string name)
    {
        CommandBuffer buffer = StageHost.Current.Graphics.SpareBuffers.TryPop(out CommandBuffer? spare)
            ? spare
            : Create(name);
        buffer.Name = name;
        return buffer;
    }

    public static void GiveBack(CommandBuffer buffer)
    {
        Stack<CommandBuffer> spare = StageHost.Current.Graphics.SpareBuffers;
        buffer.Clear();
        if (buffer is RecordedCommands && !spare.Contains(buffer))
            spare.Push(buffer);
    }

    public string Name { get; set; } = "";

    public abstract void SetGlobalFloat(int id, float value);
    public abstract void SetGlobalVector(int id, Vector4 value);

    public void SetGlobalColor(int id, Color value) => SetGlobalVector(id, value);

    public abstract void SetGlobalMatrix(int id, Matrix4x4 value);
    public abstract void SetGlobalTexture(int id, TargetId value);
    public abstract void EnableKeyword(string name);
    public abstract void DisableKeyword(string name);

    /// <param name="target">Null or default means the screen.</param>
    /// <param name="second">Written as the fragment shader's second output.</param>
    /// <param name="depth">A target whose depth and stencil buffers are used instead of the first target's.</param>
    public abstract void SetRenderTarget(TargetId target, TargetId second = default, TargetId depth = default);
    public abstract void SetViewport(Rect pixels);
    public abstract void ClearRenderTarget(bool depth, bool color, Color background);
    public abstract void SetViewProjection(Matrix4x4 view, Matrix4x4 projection);

    /// <param name="block">Its values are copied when this is called.</param>
    public abstract void DrawMesh(
        Mesh mesh,
        Matrix4x4 matrix,
        SceneMaterial material,
        int subMesh = 0,
        int pass = 0,
        PropertyBlock? block = null
    );

    /// <summary>Draws a renderer, unless it is destroyed or disabled by the time the command executes.</summary>
    public abstract void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh = 0, int pass = 0);

    /// <summary>Draws the source over the whole target (default means the bound one), which stays bound.</summary>
    public abstract void Blit(TargetId source, TargetId target, SceneMaterial? material = null, int pass = 0);

    /// <summary>Takes a temporary render target from the pool and sets it as the global texture with this id.</summary>
    public abstract void GetTemporary(
        int id,
        int width,
        int height,
        int depthBits = 0,
        TextureFormat format = TextureFormat.Rgba8,
        FilterMode filter = FilterMode.Bilinear,
        int samples = 1
    );
    public abstract void ReleaseTemporary(int id);

    /// <summary>Begins a named profiler sample.</summary>
    public abstract void BeginSample(string name);
    public abstract void EndSample(string name);

    /// <summary>Removes all recorded commands.</summary>
    public abstract void Clear();
}
