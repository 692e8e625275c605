namespace Stage.Graphics;

/// <summary>
/// Where code can join in while a camera draws. The camera's picture is bound at each, and again after it.
/// </summary>
public enum CameraStep
{
    BeforeOpaque,

    /// <summary>
    /// Solid surfaces and sky are there, their depth can be read, see-through ones are still to come.
    /// </summary>
    AfterOpaque,
    AfterTransparent,

    /// <summary>The picture has reached its target, and that is bound.</summary>
    AfterEverything,
}

/// <summary>
/// One camera while it draws: what it sees, and the picture it draws into. It serves the next camera afterwards, so
/// nobody keeps it.
/// </summary>
public sealed class CameraView
{
    private const int LastSolidQueue = 2500;
    private const int CanvasQueue = 3000;
    private const int AllLayers = -1;
    private const string Forward = "Forward";

    private readonly GraphicsWorld world;
    private readonly DrawList solid = new();
    private readonly DrawList seeThrough = new();
    private readonly List<Renderer> listening = [];
    private readonly SpriteBatch sprites = new();

    internal CameraView(GraphicsWorld world) => (this.world, Lights) = (world, new(world));

    public Camera Camera { get; private set; } = null!;
    public CameraData? Data { get; private set; }
    public UIRenderType UIRenderType => Data == null ? UIRenderType.Other : Data.uiRenderType;
    public Matrix4x4 View { get; private set; }
    public Matrix4x4 Projection { get; private set; }
    public Vector3 Position { get; private set; }

    /// <summary>The picture, linear, before any screen effect.</summary>
    public RenderTexture Color { get; internal set; } = null!;
    public CommandBuffer Commands => world.Commands;

    internal ViewVolume Volume { get; private set; }
    internal SceneLights Lights { get; }

    /// <summary>The layers on which it found something.</summary>
    internal int SeenLayers { get; private set; }

    /// <summary>The height of the lowest point of all that it found.</summary>
    internal float Lowest { get; private set; }

    /// <summary>Finds what a camera sees and sorts it.</summary>
    internal void Collect(Camera camera, int frame)
    {
        (Camera, Data) = (camera, camera.GetComponent<CameraData>());
        (View, Projection) = (camera.WorldToCamera, camera.Projection);
        Position = View.Inverse.MultiplyPoint3x4(Vector3.Zero);
        Volume = new(View * Projection);
        SeenLayers = 0;
        Lowest = float.MaxValue;
        foreach (LodGroup group in world.LodGroups)
            group.Choose(camera);
        CollectRenderers(frame);
        foreach (LooseMesh mesh in world.LooseMeshes)
        {
            if (!Sees(mesh.Layer) || mesh.Material == null || !Volume.Touches(mesh.Bounds))
                continue;
            SeenLayers |= 1 << mesh.Layer;
            Add(mesh, mesh.Material, mesh.SubMesh, 0, 0, mesh.Bounds);
        }
        foreach (UiDrawing canvas in world.Canvases)
            if (canvas.Place == UiPlace.Scene && (canvas.Camera == null ? Sees(canvas.Layer) : canvas.Camera == camera))
                seeThrough.Add(
                    canvas,
                    null,
                    0,
                    canvas.SortingLayer,
                    canvas.SortingOrder,
                    CanvasQueue,
                    -Ahead(canvas.ToWorld.MultiplyPoint3x4(Vector3.Zero))
                );
        solid.Sort();
        seeThrough.Sort();
    }

    private void CollectRenderers(int frame)
    {
        ViewVolume volume = Volume;
        foreach (Renderer renderer in world.Renderers.All)
        {
            int layer = renderer.Owner.Layer;
            if (!Sees(layer) || renderer.HiddenByLod)
                continue;
            Bounds bounds = renderer.Bounds;
            if (!volume.Touches(bounds) || IsTooFar(layer, bounds))
                continue;
            renderer.SeenInFrame = frame;
            SeenLayers |= 1 << layer;
            if (renderer.HasListeners)
                listening.Add(renderer);
            if (renderer.ShadowsOnly)
                continue;
            SceneMaterial?[] materials = renderer.SharedMaterials;
            for (int i = 0; i < materials.Length; i++)
            {
                SceneMaterial? material = materials[i];
                if (material == null)
                    continue;
                // See-through parts of one model keep the order of its materials.
                bool byPart = materials.Length > 1 && material.Queue <= LastSolidQueue;
                Add(
                    renderer,
                    material,
                    i,
                    renderer.SortingLayer,
                    renderer.SortingOrder,
                    byPart ? renderer.BoundsOf(i) : bounds
                );
            }
        }
    }

    private bool Sees(int layer) => (Camera.CullingMask >> layer & 1) != 0;

    private float Ahead(Vector3 point) => -View.MultiplyPoint3x4(point).Z;

    internal bool IsTooFar(int layer, in Bounds bounds)
    {
        float[] reach = Camera.LayerCullDistances;
        if (layer >= reach.Length || reach[layer] <= 0f)
            return false;
        return reach[layer]
            < (
                Camera.LayerCullSpherical
                    ? Vector3.Distance(bounds.ClosestPoint(Position), Position)
                    : Ahead(bounds.Center) - bounds.Extents.Length
            );
    }

    private void Add(object source, SceneMaterial material, int subMesh, int layer, int order, in Bounds bounds)
    {
        int queue = material.Queue;
        Lowest = MathF.Min(Lowest, bounds.Center.Y - bounds.Extents.Y);
        // Solid things count by their far end: the ground comes after all that stands on it, and is not shaded where
        // that covers it.
        if (queue <= LastSolidQueue)
            solid.Add(source, material, subMesh, layer, order, queue, Ahead(bounds.Center) + bounds.Extents.Length);
        else
            seeThrough.Add(source, material, subMesh, layer, order, queue, -Ahead(bounds.Center));
    }

    /// <summary>Lets go of all that was seen.</summary>
    internal void Forget()
    {
        solid.Clear();
        seeThrough.Clear();
        listening.Clear();
        sprites.Begin(null, null);
    }

    /// <summary>Tells each visible renderer that somebody listens to.</summary>
    internal void TellRenderers()
    {
        foreach (Renderer renderer in listening)
            if (renderer != null)
                renderer.TellWillRender(Camera);
    }

    internal void DrawSolid() => Draw(solid, Forward, AllLayers, null, true);

    internal void DrawSeeThrough() => Draw(seeThrough, Forward, AllLayers, null, true);

    /// <summary>
    /// Draws what the camera sees once more: those passes of its shaders that carry this light mode, or all of it with
    /// another material.
    /// </summary>
    /// <param name="layers">Only objects on these layers.</param>
    public void DrawAgain(bool seeThrough, int layers, string lightMode = Forward, SceneMaterial? instead = null) =>
        Draw(seeThrough ? this.seeThrough : solid, lightMode, layers, instead, false);

    private void Draw(DrawList list, string lightMode, int layers, SceneMaterial? instead, bool isFirstTime)
    {
        foreach (ref readonly DrawList.Item item in list.Items)
        {
            if (item.Source is UiDrawing canvas)
            {
                DrawSprites();
                if (isFirstTime)
                    world.Draw(canvas);
                continue;
            }
            SceneMaterial material = instead == null ? item.Material! : instead;
            if (material == null)
                continue; // a callback may have destroyed it
            if (isFirstTime && item.Source is SpriteRenderer { HasPropertyBlock: false } sprite)
                Gather(sprite, material);
            else
                DrawOne(item, material, lightMode, layers);
        }
        DrawSprites();
    }

    private void Gather(SpriteRenderer sprite, SceneMaterial material)
    {
        Texture? texture = sprite.TakesPart ? sprite.Follow() : null;
        if (texture == null)
            return;
        if (!sprites.Takes(material, texture))
        {
            DrawSprites();
            sprites.Begin(material, texture);
        }
        sprites.Add(sprite.Corners);
    }

    private void DrawSprites()
    {
        if (sprites.IsEmpty)
            return;
        DrawCall call = new()
        {
            Sprites = sprites,
            Material = sprites.Material!,
            MainTexture = sprites.Texture,
            Matrix = Matrix4x4.Identity,
        };
        DrawPasses(ref call, Forward);
        sprites.Begin(null, null);
    }

    private void DrawOne(in DrawList.Item item, SceneMaterial material, string lightMode, int layers)
    {
        var loose = item.Source as LooseMesh;
        var renderer = item.Source as Renderer;
        if (loose is null ? renderer == null || !renderer.TakesPart : loose.Mesh == null)
            return;
        int layer = loose?.Layer ?? renderer!.Owner.Layer;
        if ((layers >> layer & 1) == 0)
            return;
        DrawSprites();
        DrawCall call = new() { Material = material, SubMesh = item.SubMesh };
        if (loose is not null)
        {
            call.Mesh = loose.Mesh;
            call.Matrix = loose.Matrix;
            call.Block = loose.Block;
            call.Light = Lights.On(loose.Bounds, layer);
        }
        else if (renderer!.Fill(ref call, Camera))
            (call.Block, call.Light) = (renderer.Block, Lights.On(renderer, item.SubMesh));
        else
            return;
        DrawPasses(ref call, lightMode);
    }

    private void DrawPasses(ref DrawCall call, string lightMode)
    {
        SceneMaterial own = call.Material;
        Shader? other = Camera.ReplacementShader;
        if (other == null)
        {
            for (
                call.Pass = own.FindPass(lightMode);
                call.Pass >= 0;
                call.Pass = own.NextPass(lightMode, call.Pass + 1)
            )
                world.Device.Draw(call);
            return;
        }
        // Its passes carry the values of the tag that they stand in for.
        call.Shader = other;
        call.Pass = Camera.ReplacementTag.Length == 0 ? 0 : other.FindPass(own.GetTag(Camera.ReplacementTag));
        if (call.Pass >= 0 && lightMode == Forward)
            world.Device.Draw(call);
    }
}

/// <summary>A mesh to be drawn in this frame only, without an object.</summary>
internal sealed record LooseMesh(
    Mesh Mesh,
    int SubMesh,
    Matrix4x4 Matrix,
    SceneMaterial Material,
    int Layer,
    PropertyBlock? Block
)
{
    public Bounds Bounds { get; } = Mesh.Bounds.Transformed(Matrix);
}
