using System.Runtime.InteropServices;

namespace Stage.Graphics;

/// <summary>Draws one frame: cameras by depth, each with what it sees in order, then the overlay canvases.</summary>
internal sealed class FrameRenderer(GraphicsWorld world)
{
    private const int LastOpaqueQueue = 2500;
    private static readonly int CameraPosition = Shader.PropertyToId("_CameraPosition"), ScreenSize = Shader.PropertyToId("_ScreenSize"),
        TimeId = Shader.PropertyToId("_Time");

    private readonly ImmediateCommands commands = world.Commands;
    private int number;

    /// <summary>Something to draw, with the number that sorts it among the others.</summary>
    private record struct Item(ulong Key, Renderer? Renderer, UiDrawing? Canvas, SceneMaterial? Material, int SubMesh);

    public void Render()
    {
        number++;
        float time = Time.Now;
        Shader.SetGlobalVector(TimeId, new(time / 20f, time, time * 2f, time * 3f));
        world.TellFrameBegins();
        commands.SetRenderTarget(world.Screen);
        commands.ClearRenderTarget(true, true, Color.Black);
        // Textures first, so that the others see this frame's.
        foreach (Camera camera in world.Cameras.OrderBy(c => c.TargetTexture == null).ThenBy(c => c.Depth).ToArray())
            if (camera != null && camera.IsActiveAndEnabled) Render(camera);
        foreach (Renderer renderer in world.Renderers.All) renderer.IsVisible = renderer.SeenInFrame == number;
        DrawOverlays();
        commands.ReleaseAll();
    }

    /// <summary>One camera, whole. Cameras can be nested: what the outer one had bound is bound again.</summary>
    public void Render(Camera camera)
    {
        Camera? outer = world.CurrentCamera;
        List<Item> opaque = [], transparent = [];
        Collect(camera, opaque, transparent);
        world.TellCameraBegins(camera);

        world.CurrentCamera = camera;
        int width = camera.PixelWidth, height = camera.PixelHeight;
        RenderTexture color = world.Targets.Take(width, height, 24, TextureFormat.Rgba16F, 1);
        commands.SetRenderTarget(color);
        commands.ClearRenderTarget(true, true, camera.ClearFlags == CameraClear.SolidColor ? camera.BackgroundColor.Linear : Color.Black);
        SetCamera(camera, width, height);
        Draw(opaque, camera);
        Draw(transparent, camera);

        RenderTexture target = camera.TargetTexture != null ? camera.TargetTexture : world.Screen;
        commands.SetRenderTarget(target);
        commands.SetViewport(new(camera.Viewport.X * target.Width, camera.Viewport.Y * target.Height, width, height));
        commands.Blit(color, default, null, camera.TargetTexture == null ? 1 : 0);
        world.Targets.Return(color);
        world.CurrentCamera = outer;
    }

    private void SetCamera(Camera camera, int width, int height)
    {
        Vector3 at = camera.CameraToWorld.MultiplyPoint3x4(Vector3.Zero);
        commands.SetGlobalVector(CameraPosition, new(at.X, at.Y, at.Z, 1));
        commands.SetGlobalVector(ScreenSize, new(width, height, 1f / width, 1f / height));
        commands.SetViewProjection(camera.WorldToCamera, camera.Projection);
    }

    private void Collect(Camera camera, List<Item> opaque, List<Item> transparent)
    {
        Matrix4x4 view = camera.WorldToCamera;
        ViewVolume volume = new(view * camera.Projection);
        foreach (Renderer renderer in world.Renderers.All)
        {
            if ((camera.CullingMask >> renderer.Owner.Layer & 1) == 0) continue;
            Bounds bounds = renderer.Bounds;
            if (!volume.Touches(bounds)) continue;
            float distance = -view.MultiplyPoint3x4(bounds.Center).Z;
            renderer.SeenInFrame = number;
            SceneMaterial?[] materials = renderer.SharedMaterials;
            for (int i = 0; i < materials.Length; i++)
            {
                SceneMaterial? material = materials[i];
                if (material == null) continue;
                bool isSolid = material.Queue <= LastOpaqueQueue;
                (isSolid ? opaque : transparent).Add(new(Key(renderer.SortingLayer, renderer.SortingOrder, material.Queue, isSolid ? distance : -distance), renderer, null, material, i));
            }
        }
        foreach (UiDrawing canvas in world.Canvases)
            if (canvas.Place == UiPlace.Scene && (canvas.Camera == null ? (camera.CullingMask >> canvas.Layer & 1) != 0 : canvas.Camera == camera))
                transparent.Add(new(Key(canvas.SortingLayer, canvas.SortingOrder, 3000, view.MultiplyPoint3x4(canvas.ToWorld.MultiplyPoint3x4(Vector3.Zero)).Z), null, canvas, null, 0));
        Sort(opaque);
        Sort(transparent);
    }

    private static void Sort(List<Item> items) => CollectionsMarshal.AsSpan(items).Sort(static (a, b) => a.Key.CompareTo(b.Key));

    /// <summary>Layer, order, queue, distance: each counts only between equals of the one before.</summary>
    private static ulong Key(int layer, int order, int queue, float distance)
    {
        uint bits = BitConverter.SingleToUInt32Bits(distance);
        bits = (bits & 0x80000000) != 0 ? ~bits : bits | 0x80000000; // so that floats sort as whole numbers
        return (ulong)(byte)Math.Clamp(layer + 128, 0, 255) << 56 | (ulong)(ushort)Math.Clamp(order + 32768, 0, 65535) << 40 | (ulong)(uint)Math.Clamp(queue, 0, 8191) << 27 | bits >> 5;
    }

    private void Draw(List<Item> items, Camera camera)
    {
        foreach (Item item in items)
        {
            if (item.Canvas is { } canvas) { DrawCanvas(canvas); continue; }
            Renderer renderer = item.Renderer!;
            SceneMaterial material = item.Material!;
            if (renderer == null || material == null) continue; // a callback may have destroyed it
            DrawCall call = new() { Material = material, SubMesh = item.SubMesh, Block = renderer.Block };
            if (!renderer.Fill(ref call, camera)) continue;
            for (int pass = material.Shader.FindPass("Forward"); pass >= 0; pass = material.Shader.FindPass("Forward", pass + 1))
            {
                call.Pass = pass;
                world.Device.Draw(call);
            }
        }
    }

    private void DrawOverlays()
    {
        UiDrawing[] overlays = [.. world.Canvases.Where(c => c.Place == UiPlace.Overlay).OrderBy(c => c.SortingLayer).ThenBy(c => c.SortingOrder)];
        if (overlays.Length == 0) return;
        commands.SetRenderTarget(world.Screen);
        commands.ClearRenderTarget(true, false, default);
        commands.EnableKeyword("UI_SIMULATE_GAMMA");
        commands.SetViewProjection(Matrix4x4.Identity, Matrix4x4.Orthographic(0, world.Width, 0, world.Height, -100000f, 100000f));
        foreach (UiDrawing canvas in overlays) DrawCanvas(canvas);
        commands.DisableKeyword("UI_SIMULATE_GAMMA");
    }

    private void DrawCanvas(UiDrawing canvas)
    {
        foreach (UiBatch batch in canvas.Batches)
        {
            if (batch.IndexCount == 0) continue;
            SceneMaterial material = batch.Material == null ? world.BuiltIn.Ui : batch.Material;
            for (int pass = 0; pass < Math.Max(1, material.PassCount); pass++)
                world.Device.Draw(new()
                {
                    Canvas = canvas, FirstIndex = batch.FirstIndex, IndexCount = batch.IndexCount, Material = material, Pass = pass, Matrix = canvas.ToWorld,
                    MainTexture = batch.Texture == null ? world.BuiltIn.White : batch.Texture, Clip = batch.Clip,
                });
        }
    }
}
