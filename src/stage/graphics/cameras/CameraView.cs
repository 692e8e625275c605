namespace Stage.Graphics;

/// <summary>
/// The points at which code can add draws to a camera. The camera's colour target is bound at each, and is bound again
/// afterwards.
/// </summary>
public enum CameraStep
{
    BeforeOpaque,

    /// <summary>
    /// Opaque geometry and the sky are drawn and their depth can be read; transparent geometry comes next.
    /// </summary>
    AfterOpaque,
    AfterTransparent,

    /// <summary>The image has been copied to its final target, which is bound.</summary>
    AfterEverything,
}

/// <summary>
/// The state of one camera while it renders: its visible objects and its colour target. Instances are pooled, so do not
/// keep one beyond the callback that passed it.
/// </summary>
public sealed class CameraView
{
    private const int LastOpaqueQueue = 2500;
    private const int CanvasQueue = 3000;
    private const int AllLayers = -1;
    private const string Forward = "Forward";

    private readonly GraphicsWorld world;
    private readonly DrawList opaque = new();
    private readonly DrawList transparent = new();
    private readonly List<Renderer> listening = [];

    // Consecutive sprites with the same material and texture are batched into one draw.
    private readonly DynamicGeometry sprites = new();
    private SceneMaterial? spriteMaterial;
    private Texture? spriteTexture;

    internal CameraView(GraphicsWorld world) => (this.world, Lights) = (world, new(world));

    public Camera Camera { get; private set; } = null!;
    public CameraData? Data { get; private set; }
    public UIRenderType UIRenderType => Data == null ? UIRenderType.Other : Data.uiRenderType;
    public Matrix4x4 View { get; private set; }
    public Matrix4x4 Projection { get; private set; }
    public Vector3 Position { get; private set; }

    /// <summary>The linear colour target, before post-processing.</summary>
    public RenderTexture Color { get; internal set; } = null!;
    public CommandBuffer Commands => world.Commands;

    internal Frustum Frustum { get; private set; }
    internal SceneLights Lights { get; }

    /// <summary>The bounds of all visible objects.</summary>
    internal List<Bounds> Seen { get; } = [];

    /// <summary>The mask of the layers that have visible objects.</summary>
    public int SeenLayers { get; private set; }

    /// <summary>True if the camera or the shader of a visible object asks for a copy of the opaque scene.</summary>
    internal bool NeedsOpaqueTexture { get; private set; }

    /// <summary>Culls the scene for a camera and sorts what is visible.</summary>
    internal void Collect(Camera camera, int frame)
    {
        (Camera, Data) = (camera, camera.GetComponent<CameraData>());
        (View, Projection) = (camera.WorldToCamera, camera.Projection);
        Position = View.Inverse.MultiplyPoint3x4(Vector3.Zero);
        Frustum = new(View * Projection);
        SeenLayers = 0;
        NeedsOpaqueTexture = Data != null && Data.NeedsOpaqueTexture;
        foreach (LodGroup group in world.LodGroups)
            group.Choose(camera);
        CollectRenderers(frame);
        foreach (LooseDraw loose in world.LooseDraws.All)
        {
            if (!Sees(loose.Layer) || loose.Call.Material == null || !Frustum.Intersects(loose.Bounds))
                continue;
            SeenLayers |= 1 << loose.Layer;
            Add(new(loose, loose.Call.Material, loose.Call.SubMesh), 0, 0, loose.Bounds, 0);
        }
        foreach (UiDrawing canvas in world.Canvases)
            if (canvas.Place == UiPlace.Scene && (canvas.Camera == null ? Sees(canvas.Layer) : canvas.Camera == camera))
                transparent.AddTransparent(
                    new(canvas, null, 0),
                    canvas.SortingLayer,
                    canvas.SortingOrder,
                    CanvasQueue,
                    SortDepth(canvas.ToWorld.MultiplyPoint3x4(Vector3.Zero))
                );
        opaque.Sort();
        transparent.Sort();
    }

    private void CollectRenderers(int frame)
    {
        Frustum frustum = Frustum;
        foreach (Renderer renderer in world.Renderers.All)
        {
            int layer = renderer.Owner.Layer;
            if (!Sees(layer) || renderer.HiddenByLod || renderer.IsOverlay)
                continue;
            Bounds bounds = renderer.Bounds;
            if (!frustum.Intersects(bounds) || IsTooFar(renderer, bounds))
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
                if (material.Shader.Text?.CoatStrength is { } strength)
                {
                    if (material.GetFloat(strength) != 0f)
                        AddCoat(renderer, material, bounds, i);
                    continue;
                }
                // The transparent sub-meshes of one model share its bounds, so they stay in material order.
                bool byPart = materials.Length > 1 && material.Queue <= LastOpaqueQueue;
                int coat = i == 0 ? 0 : i + 1 - renderer.SubMeshCount;
                Add(
                    new(renderer, material, i),
                    renderer.SortingLayer,
                    renderer.SortingOrder,
                    byPart ? renderer.BoundsOf(i) : bounds,
                    coat
                );
            }
        }
    }

    private void AddCoat(Renderer renderer, SceneMaterial material, in Bounds bounds, int coat)
    {
        for (int subMesh = 0; subMesh < renderer.SubMeshCount; subMesh++)
            Add(new(renderer, material, subMesh), renderer.SortingLayer, renderer.SortingOrder, bounds, coat);
    }

    private bool Sees(int layer) => (Camera.CullingMask >> layer & 1) != 0;

    private float ViewDepth(Vector3 point) => -View.MultiplyPoint3x4(point).Z;

    private float SortDepth(Vector3 point) =>
        Camera.TransparentSortAxis == Vector3.Zero ? ViewDepth(point) : Vector3.Dot(Camera.TransparentSortAxis, point);

    private float DistanceTo(in Bounds bounds) => Vector3.Distance(bounds.ClosestPoint(Position), Position);

    /// <summary>Whether a renderer is beyond its own culling distance or that of its layer.</summary>
    internal bool IsTooFar(Renderer renderer, in Bounds bounds)
    {
        if (renderer.CullDistance > 0f && DistanceTo(bounds) > renderer.CullDistance)
            return true;
        int layer = renderer.Owner.Layer;
        float[] reach = Camera.LayerCullDistances;
        if (layer >= reach.Length || reach[layer] <= 0f)
            return false;
        return reach[layer]
            < (Camera.LayerCullSpherical ? DistanceTo(bounds) : ViewDepth(bounds.Center) - bounds.Extents.Length);
    }

    private void Add(in DrawList.Item item, int layer, int order, in Bounds bounds, int coat)
    {
        int queue = item.Material!.Queue;
        int priority = item.Source is Renderer renderer ? renderer.Priority : 0;
        NeedsOpaqueTexture |= item.Material.Shader.Text is { NeedsOpaqueTexture: true };
        Seen.Add(bounds);
        // Opaque objects are sorted by their far end. The ground is then drawn after what stands on it, and the depth
        // test saves shading its hidden pixels.
        if (queue <= LastOpaqueQueue)
            opaque.AddOpaque(
                item,
                layer,
                order,
                queue,
                ViewDepth(bounds.Center) + bounds.Extents.Length,
                coat,
                priority
            );
        else
            transparent.AddTransparent(item, layer, order, queue, SortDepth(bounds.Center), priority);
    }

    /// <summary>Drops the references to all visible objects.</summary>
    internal void Clear()
    {
        opaque.Clear();
        transparent.Clear();
        listening.Clear();
        Seen.Clear();
        sprites.Clear();
        (spriteMaterial, spriteTexture) = (null, null);
    }

    /// <summary>Raises <see cref="Renderer.WillRender"/> on the visible renderers that have handlers.</summary>
    internal void RaiseWillRender()
    {
        foreach (Renderer renderer in listening)
            if (renderer != null)
                renderer.RaiseWillRender(Camera);
    }

    internal void DrawOpaque() => Draw(opaque, Forward, AllLayers, null, true);

    internal void DrawTransparent() => Draw(transparent, Forward, AllLayers, null, true);

    /// <summary>
    /// Draws the visible objects again, using the passes with the given light mode, optionally with an override
    /// material.
    /// </summary>
    /// <param name="layers">Only objects on the layers of this mask are drawn.</param>
    public void DrawAgain(bool transparent, int layers, string lightMode = Forward, SceneMaterial? instead = null) =>
        Draw(transparent ? this.transparent : opaque, lightMode, layers, instead, false);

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
        Texture? texture = sprite.TakesPart ? sprite.UpdateVertices() : null;
        if (texture == null)
            return;
        if (!ReferenceEquals(material, spriteMaterial) || !ReferenceEquals(texture, spriteTexture))
        {
            DrawSprites();
            (spriteMaterial, spriteTexture) = (material, texture);
        }
        sprite.AppendTo(sprites);
    }

    private void DrawSprites()
    {
        if (sprites.IsEmpty)
            return;
        DrawCall call = new()
        {
            Geometry = sprites,
            Material = spriteMaterial!,
            MainTexture = spriteTexture,
            Matrix = Matrix4x4.Identity,
        };
        DrawPasses(ref call, Forward);
        sprites.Clear();
    }

    private void DrawOne(in DrawList.Item item, SceneMaterial material, string lightMode, int layers)
    {
        var loose = item.Source as LooseDraw;
        var renderer = item.Source as Renderer;
        if (
            loose is null
                ? renderer == null || !renderer.TakesPart
                : loose.Call.Geometry is null && loose.Call.Mesh == null
        )
            return;
        int layer = loose?.Layer ?? renderer!.Owner.Layer;
        if ((layers >> layer & 1) == 0)
            return;
        DrawSprites();
        DrawCall call = new() { Material = material, SubMesh = item.SubMesh };
        if (loose is not null)
            call = loose.Call with { Material = material, Light = Lights.On(loose.Bounds, layer) };
        else if (renderer!.Fill(ref call, Camera))
            (call.Block, call.Light, call.LodFade) = (
                renderer.BlockOf(item.Material, item.SubMesh),
                Lights.On(renderer, item.SubMesh),
                renderer.LodFade
            );
        else
            return;
        using (UI.Mask.RestoreStencil(renderer, material))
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
        // The passes of a replacement shader are named after the tag values that they replace.
        call.Shader = other;
        call.Pass = Camera.ReplacementTag.Length == 0 ? 0 : other.FindPass(own.GetTag(Camera.ReplacementTag));
        if (call.Pass >= 0 && lightMode == Forward)
            world.Device.Draw(call);
    }
}
