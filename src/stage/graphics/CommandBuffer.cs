/*
 * Offers one set of drawing steps with two ways of running them. RecordedCommands keeps each call
 * as a delegate, and Play makes the calls in order on another buffer; ImmediateCommands carries
 * each out at once on the device and the shader globals of its GraphicsWorld. TargetId lets a step
 * name a texture by number before it exists, because the number is looked up only when the step
 * runs. Temporaries are therefore taken first, used by number and then released; ReleaseAll
 * returns the rest.
 */
using Stage.Graphics;

namespace Stage;

/// <summary>A texture or target: itself, or the number under which one was taken as a temporary or set for all shaders.
/// None means the target that is bound.</summary>
public readonly struct TargetId
{
    private readonly Texture? texture;
    /// <summary>
    /// Zero means that no number is given, so a TargetId made from the integer 0 behaves like the
    /// default one and resolves to no texture.
    /// </summary>
    private readonly int id;

    private TargetId(Texture? texture, int id) => (this.texture, this.id) = (texture, id);
    public static implicit operator TargetId(Texture? texture) => new(texture, 0);
    public static implicit operator TargetId(int id) => new(null, id);

    /// <summary>
    /// Looked up on each read, so a recorded step that holds a number finds whatever texture is set
    /// under it at playback, not at recording.
    /// </summary>
    public Texture? Texture => id != 0 ? StageHost.Current.Graphics.Globals.Values.Texture(id) : texture;
    /// <summary>
    /// Null also for a texture that cannot be drawn into, such as a Texture2D.
    /// </summary>
    internal RenderTexture? Target => Texture as RenderTexture;
}

/// <summary>Drawing steps. The buffer that a frame hands out runs each call at once; one that code makes records them, and can be run
/// again each frame.</summary>
public abstract class CommandBuffer
{
    /// <summary>A buffer that records.</summary>
    public static CommandBuffer Create(string name) => new RecordedCommands { Name = name };

    public string Name { get; set; } = "";

    public abstract void SetGlobalFloat(int id, float value);
    public abstract void SetGlobalVector(int id, Vector4 value);
    /// <summary>
    /// Passes through SetGlobalVector, so a recorder keeps a color as a vector step and subclasses
    /// need no version of their own.
    /// </summary>
    public void SetGlobalColor(int id, Color value) => SetGlobalVector(id, value);
    public abstract void SetGlobalMatrix(int id, Matrix4x4 value);
    public abstract void SetGlobalTexture(int id, TargetId value);
    public abstract void EnableKeyword(string name);
    public abstract void DisableKeyword(string name);
    /// <param name="second">Written as the fragment shader's second output.</param>
    /// <param name="depth">Whose depth and stencil to use instead of the first target's.</param>
    public abstract void SetRenderTarget(TargetId target, TargetId second = default, TargetId depth = default);
    public abstract void SetViewport(Rect pixels);
    public abstract void ClearRenderTarget(bool depth, bool color, Color background);
    public abstract void SetViewProjection(Matrix4x4 view, Matrix4x4 projection);
    /// <param name="block">Its values count as they are now.</param>
    public abstract void DrawMesh(Mesh mesh, Matrix4x4 matrix, SceneMaterial material, int subMesh = 0, int pass = 0, PropertyBlock? block = null);
    /// <summary>A renderer that is destroyed or switched off by then is skipped.</summary>
    public abstract void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh = 0, int pass = 0);
    /// <summary>Draws the source over the whole target (none: the one that is bound), which stays bound.</summary>
    public abstract void Blit(TargetId source, TargetId target, SceneMaterial? material = null, int pass = 0);
    /// <summary>Takes a target that shaders then find as a global texture of that name.</summary>
    public abstract void GetTemporary(int id, int width, int height, int depthBits = 0, TextureFormat format = TextureFormat.Rgba8, FilterMode filter = FilterMode.Bilinear, int samples = 1);
    public abstract void ReleaseTemporary(int id);
    /// <summary>Names what follows for a profiler.</summary>
    public virtual void BeginSample(string name) { }
    /// <summary>
    /// RecordedCommands and ImmediateCommands do not override this pair, so samples are neither
    /// recorded nor played back.
    /// </summary>
    public virtual void EndSample(string name) { }
    /// <summary>Forgets what was recorded.</summary>
    public abstract void Clear();
}

/// <summary>Remembers the calls and makes them again on another buffer.</summary>
internal sealed class RecordedCommands : CommandBuffer
{
    /// <summary>
    /// Each step captures its arguments. Meshes, materials and textures are held by reference, so
    /// changes made to them before playback show in the result.
    /// </summary>
    private readonly List<Action<CommandBuffer>> steps = [];

    /// <summary>
    /// Runs over a copy, so a step that adds to or clears this buffer during playback does not
    /// break the loop. The steps stay, ready for the next Play.
    /// </summary>
    public void Play(CommandBuffer on) { foreach (var step in steps.ToArray()) step(on); }

    public override void SetGlobalFloat(int id, float value) => steps.Add(on => on.SetGlobalFloat(id, value));
    public override void SetGlobalVector(int id, Vector4 value) => steps.Add(on => on.SetGlobalVector(id, value));
    public override void SetGlobalMatrix(int id, Matrix4x4 value) => steps.Add(on => on.SetGlobalMatrix(id, value));
    public override void SetGlobalTexture(int id, TargetId value) => steps.Add(on => on.SetGlobalTexture(id, value));
    public override void EnableKeyword(string name) => steps.Add(on => on.EnableKeyword(name));
    public override void DisableKeyword(string name) => steps.Add(on => on.DisableKeyword(name));
    public override void SetRenderTarget(TargetId target, TargetId second = default, TargetId depth = default) => steps.Add(on => on.SetRenderTarget(target, second, depth));
    public override void SetViewport(Rect pixels) => steps.Add(on => on.SetViewport(pixels));
    public override void ClearRenderTarget(bool depth, bool color, Color background) => steps.Add(on => on.ClearRenderTarget(depth, color, background));
    public override void SetViewProjection(Matrix4x4 view, Matrix4x4 projection) => steps.Add(on => on.SetViewProjection(view, projection));
    public override void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh = 0, int pass = 0) => steps.Add(on => on.DrawRenderer(renderer, material, subMesh, pass));
    public override void Blit(TargetId source, TargetId target, SceneMaterial? material = null, int pass = 0) => steps.Add(on => on.Blit(source, target, material, pass));
    public override void ReleaseTemporary(int id) => steps.Add(on => on.ReleaseTemporary(id));
    public override void Clear() => steps.Clear();

    public override void DrawMesh(Mesh mesh, Matrix4x4 matrix, SceneMaterial material, int subMesh = 0, int pass = 0, PropertyBlock? block = null)
    {
        // Copied at recording, because a caller may refill one block for each draw: with red for
        // the first mesh and blue for the second, a shared reference would paint both blue at
        // playback.
        PropertyBlock? held = block is null ? null : new();
        held?.CopyFrom(block);
        steps.Add(on => on.DrawMesh(mesh, matrix, material, subMesh, pass, held));
    }

    /// <summary>
    /// Takes nothing yet; the target exists only from the playback of this step, so later steps
    /// have to refer to it by id.
    /// </summary>
    public override void GetTemporary(int id, int width, int height, int depthBits = 0, TextureFormat format = TextureFormat.Rgba8, FilterMode filter = FilterMode.Bilinear, int samples = 1) =>
        steps.Add(on => on.GetTemporary(id, width, height, depthBits, format, filter, samples));
}

/// <summary>Makes each call at once.</summary>
internal sealed class ImmediateCommands(GraphicsWorld world) : CommandBuffer
{
    private static readonly int View = Shader.PropertyToId("_WorldToView"), Projection = Shader.PropertyToId("_ViewToClip");
    /// <summary>
    /// Targets taken and not yet returned, at most one for each id.
    /// </summary>
    private readonly Dictionary<int, RenderTexture> temporaries = [];
    private Device Device => world.Device;

    /// <summary>What is bound now.</summary>
    public RenderTexture Target { get; private set; } = null!;

    public override void SetGlobalFloat(int id, float value) => world.Globals.Values.Set(id, value);
    public override void SetGlobalVector(int id, Vector4 value) => world.Globals.Values.Set(id, value);
    public override void SetGlobalMatrix(int id, Matrix4x4 value) => world.Globals.Values.Set(id, value);
    /// <summary>
    /// Resolves the value now: if it names id 7, this id keeps the texture found there even when 7
    /// is set to another one later.
    /// </summary>
    public override void SetGlobalTexture(int id, TargetId value) => world.Globals.Values.Set(id, value.Texture);
    public override void EnableKeyword(string name) => world.Globals.Switch(name, true);
    public override void DisableKeyword(string name) => world.Globals.Switch(name, false);

    public override void SetRenderTarget(TargetId target, TargetId second = default, TargetId depth = default)
    {
        RenderTexture? chosen = target.Target;
        // A target that resolves to no render texture selects the world's screen.
        Target = chosen != null ? chosen : world.Screen;
        Device.SetTarget(Target, second.Target, depth.Target);
    }

    /// <summary>
    /// The casts cut off fractions one by one: X 10.6 with width 20.6 becomes 10 and 20, so the
    /// right edge lands at 30.
    /// </summary>
    public override void SetViewport(Rect pixels) => Device.SetViewport((int)pixels.X, (int)pixels.Y, (int)pixels.Width, (int)pixels.Height);
    /// <summary>
    /// The device takes color before depth, the reverse of this method. Both are bools, so the
    /// compiler would not notice a swap.
    /// </summary>
    public override void ClearRenderTarget(bool depth, bool color, Color background) => Device.Clear(color, depth, background);

    public override void SetViewProjection(Matrix4x4 view, Matrix4x4 projection)
    {
        SetGlobalMatrix(View, view);
        SetGlobalMatrix(Projection, projection);
        // The view comes first in the product, the same order in which CameraView builds its view
        // volume. The device's matrix and the two globals have to change together, or shaders that
        // read both would disagree.
        Device.WorldToClip = view * projection;
    }

    public override void DrawMesh(Mesh mesh, Matrix4x4 matrix, SceneMaterial material, int subMesh = 0, int pass = 0, PropertyBlock? block = null)
    {
        if (mesh == null || material == null) return;
        Device.Draw(new() { Mesh = mesh, Matrix = matrix, Material = material, SubMesh = subMesh, Pass = pass, Block = block });
    }

    public override void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh = 0, int pass = 0)
    {
        if (renderer == null || !renderer.TakesPart || material == null) return;
        DrawCall call = new() { Material = material, SubMesh = subMesh, Pass = pass, Block = renderer.Block };
        // Fill completes the call for the world's current camera; when it returns false, nothing
        // is drawn.
        if (renderer.Fill(ref call, world.CurrentCamera)) Device.Draw(call);
    }

    public override void Blit(TargetId source, TargetId target, SceneMaterial? material = null, int pass = 0)
    {
        // Without a render texture to switch to, the bound target stays, unlike in
        // SetRenderTarget.
        if (target.Target != null) SetRenderTarget(target);
        // The full-screen quad is already in clip space, so it needs identity here; the old matrix
        // is put back for the draws that follow. The view and projection globals are left alone.
        Matrix4x4 before = Device.WorldToClip;
        Device.WorldToClip = Matrix4x4.Identity;
        // Without a material, the pass picks one of the Copy material's passes, so 1 is
        // BuiltIn.EncodePass.
        Device.Draw(new() { Mesh = world.BuiltIn.FullScreen, Matrix = Matrix4x4.Identity, Material = material == null ? world.BuiltIn.Copy : material, Pass = pass, MainTexture = source.Texture });
        Device.WorldToClip = before;
    }

    public override void GetTemporary(int id, int width, int height, int depthBits = 0, TextureFormat format = TextureFormat.Rgba8, FilterMode filter = FilterMode.Bilinear, int samples = 1)
    {
        // Taking an id twice would overwrite its entry and leave the first target without a way
        // back to the pool, so that one is returned first. An unused id passes through harmlessly.
        ReleaseTemporary(id);
        RenderTexture taken = world.Targets.Take(width, height, depthBits, format, samples);
        taken.FilterMode = filter;
        temporaries[id] = taken;
        SetGlobalTexture(id, taken);
    }

    public override void ReleaseTemporary(int id)
    {
        if (!temporaries.Remove(id, out RenderTexture? taken)) return;
        world.Targets.Return(taken);
        // Cleared only if the global still holds this target, so a texture set under the same id
        // since then survives. Otherwise shaders could go on reading a target that has been given
        // back.
        if (world.Globals.Values.Texture(id) == taken) world.Globals.Values.Set(id, (Texture?)null);
    }

    /// <summary>What nobody gave back by the end of the frame.</summary>
    public void ReleaseAll() { foreach (int id in temporaries.Keys.ToArray()) ReleaseTemporary(id); }

    /// <summary>
    /// Nothing is recorded here, so there is nothing to forget; temporaries stay taken.
    /// </summary>
    public override void Clear() { }
}
