using System.Runtime.InteropServices;

namespace Stage.Graphics;

/// <summary>Where code can join in while a camera draws. The camera's picture is bound at each, and again after it.</summary>
public enum CameraStep
{
    BeforeOpaque,
    /// <summary>Solid surfaces and sky are there, their depth can be read, see-through ones are still to come.</summary>
    AfterOpaque,
    AfterTransparent,
    /// <summary>The picture has reached its target.</summary>
    AfterEverything,
}

/// <summary>One camera while it draws: what it sees, and the picture it draws into.</summary>
public sealed class CameraView
{
    private const int LastSolidQueue = 2500;
    private readonly GraphicsWorld world;
    private readonly List<Item> solid = [], seeThrough = [];

    /// <summary>Something to draw, with the number that sorts it among the others.</summary>
    private record struct Item(ulong Key, object Source, SceneMaterial? Material, int SubMesh);

    internal CameraView(GraphicsWorld world, Camera camera)
    {
        (this.world, Camera) = (world, camera);
        Data = camera.GetComponent<CameraData>();
        (View, Projection) = (camera.WorldToCamera, camera.Projection);
        Position = View.Inverse.MultiplyPoint3x4(Vector3.Zero);
        Volume = new(View * Projection);
    }

    public Camera Camera { get; }
    public CameraData? Data { get; }
    public UIRenderType UIRenderType => Data == null ? UIRenderType.Other : Data.uiRenderType;
    public Matrix4x4 View { get; }
    public Matrix4x4 Projection { get; }
    public Vector3 Position { get; }
    internal ViewVolume Volume { get; }

    /// <summary>The picture, linear, before any screen effect.</summary>
    public RenderTexture Color { get; internal set; } = null!;
    public CommandBuffer Commands => world.Commands;

    /// <summary>Finds what the camera sees and sorts it.</summary>
    internal void Collect(int frame)
    {
        foreach (LodGroup group in world.LodGroups) group.Choose(Camera);
        float[] reach = Camera.LayerCullDistances;
        int mask = Camera.CullingMask;
        foreach (Renderer renderer in world.Renderers.All)
        {
            int layer = renderer.Owner.Layer;
            if ((mask >> layer & 1) == 0 || renderer.HiddenByLod) continue;
            Bounds bounds = renderer.Bounds;
            if (!Volume.Touches(bounds)) continue;
            float distance = -View.MultiplyPoint3x4(bounds.Center).Z;
            if (layer < reach.Length && reach[layer] > 0f && (Camera.LayerCullSpherical ? Vector3.Distance(bounds.ClosestPoint(Position), Position) : distance - bounds.Extents.Length) > reach[layer]) continue;
            renderer.SeenInFrame = frame;
            SceneMaterial?[] materials = renderer.SharedMaterials;
            for (int i = 0; i < materials.Length; i++) Add(renderer, materials[i], i, renderer.SortingLayer, renderer.SortingOrder, distance);
        }
        foreach (LooseMesh mesh in world.LooseMeshes)
            if ((mask >> mesh.Layer & 1) != 0 && mesh.Mesh.Bounds.Transformed(mesh.Matrix) is var box && Volume.Touches(box))
                Add(mesh, mesh.Material, mesh.SubMesh, 0, 0, -View.MultiplyPoint3x4(box.Center).Z);
        foreach (UiDrawing canvas in world.Canvases)
            if (canvas.Place == UiPlace.Scene && (canvas.Camera == null ? (mask >> canvas.Layer & 1) != 0 : canvas.Camera == Camera))
                seeThrough.Add(new(Key(canvas.SortingLayer, canvas.SortingOrder, 3000, View.MultiplyPoint3x4(canvas.ToWorld.MultiplyPoint3x4(Vector3.Zero)).Z), canvas, null, 0));
        Sort(solid);
        Sort(seeThrough);
    }

    private void Add(object source, SceneMaterial? material, int subMesh, int layer, int order, float distance)
    {
        if (material == null) return;
        bool isSolid = material.Queue <= LastSolidQueue;
        (isSolid ? solid : seeThrough).Add(new(Key(layer, order, material.Queue, isSolid ? distance : -distance), source, material, subMesh));
    }

    // Canvases at the same place must keep their order, so the sort is a stable one where it matters.
    private static void Sort(List<Item> items)
    {
        Span<Item> span = CollectionsMarshal.AsSpan(items);
        for (int i = 0; i < span.Length; i++) span[i].SubMesh |= i << 8;
        span.Sort(static (a, b) => a.Key != b.Key ? a.Key.CompareTo(b.Key) : a.SubMesh.CompareTo(b.SubMesh));
        for (int i = 0; i < span.Length; i++) span[i].SubMesh &= 255;
    }

    /// <summary>Layer, order, queue, distance: each counts only between equals of the one before.</summary>
    private static ulong Key(int layer, int order, int queue, float distance)
    {
        uint bits = BitConverter.SingleToUInt32Bits(distance);
        bits = (bits & 0x80000000) != 0 ? ~bits : bits | 0x80000000; // so that floats sort as whole numbers
        return (ulong)(byte)Math.Clamp(layer + 128, 0, 255) << 56 | (ulong)(ushort)Math.Clamp(order + 32768, 0, 65535) << 40 | (ulong)(uint)Math.Clamp(queue, 0, 8191) << 27 | bits >> 5;
    }

    /// <summary>Tells each visible renderer that somebody listens to.</summary>
    internal void TellRenderers()
    {
        foreach (List<Item> items in (ReadOnlySpan<List<Item>>)[solid, seeThrough])
            foreach (Item item in items) if (item.Source is Renderer renderer && item.SubMesh == 0 && renderer != null) renderer.TellWillRender(Camera);
    }

    internal void DrawSolid() => Draw(solid, "Forward");
    internal void DrawSeeThrough() => Draw(seeThrough, "Forward");

    /// <summary>Draws what the camera sees once more: those passes of its shaders that carry this light mode, or all of it with another material.</summary>
    /// <param name="layers">Only objects on these layers.</param>
    public void DrawAgain(bool seeThrough, int layers, string lightMode = "Forward", SceneMaterial? instead = null) => Draw(seeThrough ? this.seeThrough : solid, lightMode, layers, instead);

    private void Draw(List<Item> items, string lightMode, int layers = -1, SceneMaterial? instead = null)
    {
        foreach (Item item in items)
        {
            if (item.Source is UiDrawing canvas) { if (layers == -1) world.Draw(canvas); continue; }
            SceneMaterial material = instead == null ? item.Material! : instead;
            if (material == null) continue; // a callback may have destroyed it
            DrawCall call = new() { Material = material, SubMesh = item.SubMesh };
            if (item.Source is Renderer renderer)
            {
                if (renderer == null || (layers >> renderer.Owner.Layer & 1) == 0) continue;
                call.Block = renderer.DrawnBlock;
                if (!renderer.Fill(ref call, Camera)) continue;
            }
            else
            {
                var loose = (LooseMesh)item.Source;
                if ((layers >> loose.Layer & 1) == 0) continue;
                (call.Mesh, call.Matrix, call.Block) = (loose.Mesh, loose.Matrix, loose.Block);
            }
            Shader? other = Camera.ReplacementShader;
            if (other != null)
            {
                // Its passes carry the values of the tag that they stand in for.
                call.Shader = other;
                call.Pass = Camera.ReplacementTag.Length == 0 ? 0 : other.FindPass(material.Shader.GetTag(Camera.ReplacementTag));
                if (call.Pass >= 0) world.Device.Draw(call);
                continue;
            }
            for (int pass = material.Shader.FindPass(lightMode); pass >= 0; pass = material.Shader.FindPass(lightMode, pass + 1))
            {
                call.Pass = pass;
                world.Device.Draw(call);
            }
        }
    }
}

/// <summary>A mesh to be drawn in this frame only, without an object.</summary>
internal sealed record LooseMesh(Mesh Mesh, int SubMesh, Matrix4x4 Matrix, SceneMaterial Material, int Layer, PropertyBlock? Block);
