namespace Stage.Graphics;

/// <summary>
/// Draws the main light's shadow map: the distance that has shadows in parts, each a tile, the nearest the finest. The
/// parts are shells around the camera, so a point stays in its part while the camera turns.
/// </summary>
internal sealed class SunShadows(GraphicsWorld world)
{
    /// <summary>Casters may stand this far towards the light from all that the camera sees.</summary>
    private const float CasterReach = 150f;

    /// <summary>A wide thing whose shadow is shorter than this casts none.</summary>
    private const float Shortest = 0.15f;

    /// <summary>Pixels around a tile's shell, for the filter and the step off the surface.</summary>
    private const float Border = 4f;
    private static readonly int Map = Shader.PropertyToId("_ShadowMap");
    private static readonly int WorldToSun = Shader.PropertyToId("_WorldToSun");
    private static readonly int Tiles = Shader.PropertyToId("_ShadowTiles");
    private static readonly int Ends = Shader.PropertyToId("_ShadowEnds");
    private static readonly int Params = Shader.PropertyToId("_ShadowParams");
    private static readonly int Bias = Shader.PropertyToId("_ShadowBias");

    private readonly record struct Caster(
        Renderer Renderer,
        SceneMaterial Material,
        int SubMesh,
        int Pass,
        Bounds Bounds
    );

    private readonly List<Caster> casters = [];
    private RenderTexture? map;

    /// <summary>Where each part ends, in shares of the whole distance.</summary>
    private static ReadOnlySpan<float> Parts(int count) =>
        count switch
        {
            >= 4 => [0.14f, 0.3f, 0.56f, 1f],
            >= 2 => [0.33f, 1f],
            _ => [1f],
        };

    public void Render(CameraView view)
    {
        PipelineSettings pipeline = world.Pipeline;
        Light? sun = view.Lights.Sun;
        float distance = MathF.Min(pipeline.ShadowDistance, view.Camera.FarClip);
        if (
            sun == null
            || sun.Shadows == LightShadows.None
            || sun.ShadowStrength <= 0f
            || !pipeline.SupportsMainLightShadows
        )
            return;
        if (distance <= view.Camera.NearClip || view.Data != null && !view.Data.RendersShadows)
            return;

        RenderTexture target = MapOf(pipeline.ShadowResolution);
        world.Commands.SetRenderTarget(target);
        world.Commands.ClearRenderTarget(true, false, default);
        if (sun.Buffers.Run(LightStep.BeforeShadowMap))
            world.Commands.SetRenderTarget(target);
        FindCasters(view, sun);
        DrawParts(view, sun, distance, target.Width);
        casters.Clear();
        world.Globals.Values.Set(Map, target);
        sun.Buffers.Run(LightStep.AfterShadowMap);
        view.Lights.ShadowDistance = distance;
    }

    private RenderTexture MapOf(int size)
    {
        if (map != null && map.Width == size)
            return map;
        StageObject.DestroyNow(map);
        return map = new(size, size, 24, TextureFormat.Depth24Stencil8) { Name = "Shadow Map" };
    }

    /// <summary>Those parts of models whose shadow can fall on something that the camera sees.</summary>
    private void FindCasters(CameraView view, Light sun)
    {
        casters.Clear();
        int layers = view.Camera.CullingMask & sun.CullingMask;
        Vector3 light = sun.Node.Forward;
        foreach (Renderer renderer in world.Renderers.All)
        {
            int layer = renderer.Owner.Layer;
            if (
                !renderer.CastsShadows
                || renderer.HiddenByLod
                || (layers >> layer & 1) == 0
                || view.IsTooFar(layer, renderer.Bounds)
            )
                continue;
            SceneMaterial?[] materials = renderer.SharedMaterials;
            for (int i = 0; i < materials.Length; i++)
            {
                SceneMaterial? material = materials[i];
                int pass = material == null ? -1 : material.FindPass("ShadowCaster");
                if (pass < 0)
                    continue;
                Bounds bounds = renderer.BoundsOf(i);
                // A shadow ends where it has sunk below all that is seen. That of level ground is too short to show,
                // and would fill the map.
                float length =
                    light.Y < 0f ? MathF.Min((view.Lowest - bounds.Max.Y) / light.Y, CasterReach) : CasterReach;
                if (length < MathF.Min(Shortest, bounds.Extents.Length * 0.01f))
                    continue;
                if (view.Volume.Touches(bounds, light * length))
                    casters.Add(new(renderer, material!, i, pass, bounds));
            }
        }
    }

    private void DrawParts(CameraView view, Light sun, float distance, int size)
    {
        // The light's space: x and y in units of the world, z from 0 to 1 over all that can cast or take a shadow.
        Matrix4x4 turned = Matrix4x4.Rotate(sun.Node.Rotation.Inverse);
        float depth = 2f * distance + CasterReach;
        float nearest = turned.MultiplyVector(view.Position).Z - distance - CasterReach;
        Matrix4x4 toSun = turned * Matrix4x4.Translate(new(0, 0, -nearest)) * Matrix4x4.Scale(new(1, 1, 1f / depth));

        ReadOnlySpan<float> parts = Parts(world.Pipeline.ShadowCascades);
        Span<Vector4> tiles = stackalloc Vector4[4];
        Span<float> ends = [distance, distance, distance, distance];
        int tile = parts.Length > 1 ? size / 2 : size;
        for (int i = 0; i < parts.Length; i++)
        {
            ends[i] = distance * parts[i];
            var (center, radius) = Around(view, i == 0 ? 0f : ends[i - 1], ends[i]);
            // A tile moves in whole pixels and keeps its size, so that edges stand still.
            float pixel = MathF.Ceiling(radius * 16f) / 8f / (tile - 2f * Border);
            float width = pixel * tile;
            Vector3 middle = turned.MultiplyVector(center);
            float left = MathF.Round(middle.X / pixel) * pixel - width / 2f;
            float low = MathF.Round(middle.Y / pixel) * pixel - width / 2f;
            int x = i % 2 * tile;
            int y = i / 2 * tile;
            tiles[i..].Fill(new((x - left / pixel) / size, (y - low / pixel) / size, 1f / (pixel * size), pixel));
            world.Commands.SetViewport(new(x, y, tile, tile));
            Matrix4x4 toClip =
                toSun
                * Matrix4x4.Translate(new(-left, -low, 0))
                * Matrix4x4.Scale(new(2f / width, 2f / width, 2f))
                * Matrix4x4.Translate(-Vector3.One);
            DrawCasters(toClip, view.Camera);
        }

        ShaderValues globals = world.Globals.Values;
        globals.Set(WorldToSun, toSun);
        globals.Set(Tiles, tiles);
        globals.Set(Ends, new Vector4(ends[0], ends[1], ends[2], distance));
        globals.Set(Params, new Vector4(sun.ShadowStrength, 1f / size, size, 1f / (0.15f * distance)));
        globals.Set(Bias, new Vector4(sun.ShadowBias / depth, sun.ShadowNormalBias, 0, 0));
    }

    /// <summary>The smallest sphere around what the camera sees between two distances from itself.</summary>
    private static (Vector3 Center, float Radius) Around(CameraView view, float from, float to)
    {
        Vector3 forward = view.View.Inverse.MultiplyVector(new(0, 0, -1));
        float corner = new Vector2(1f / view.Projection[0, 0], 1f / view.Projection[1, 1]).SqrLength;
        if (view.Camera.Orthographic)
        {
            float half = (to - MathF.Sqrt(MathF.Max(0f, from * from - corner))) / 2f;
            return (view.Position + forward * (to - half), MathF.Sqrt(half * half + corner));
        }
        float cosine = 1f / MathF.Sqrt(1f + corner);
        float middle = MathF.Min((from + to) / (2f * cosine), to * cosine);
        return (view.Position + forward * middle, MathF.Sqrt(to * to + middle * middle - 2f * to * middle * cosine));
    }

    private void DrawCasters(Matrix4x4 toClip, Camera camera)
    {
        world.Device.WorldToClip = toClip;
        ViewVolume volume = new(toClip);
        foreach (Caster caster in casters)
        {
            if (!volume.Touches(caster.Bounds))
                continue;
            DrawCall call = new()
            {
                Material = caster.Material,
                SubMesh = caster.SubMesh,
                Pass = caster.Pass,
                Block = caster.Renderer.Block,
            };
            if (caster.Renderer.Fill(ref call, camera))
                world.Device.Draw(call);
        }
    }
}
