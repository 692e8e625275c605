/*
 * Draws the depth of shadow casters, seen along the light, into one square map and hands it to
 * shaders as global values. Render decides whether shadows are wanted and walks the parts from
 * near to far. For each part Fit computes the light's box and stores its sphere and texel size,
 * then DrawCasters draws what touches that box. The arrays are reused between calls, so matrices
 * and texel sizes of parts not in use keep their old values.
 */
namespace Stage.Graphics;

/// <summary>Draws the main light's shadow map: the distance that has shadows in parts, each a tile, the nearest the finest.</summary>
internal sealed class SunShadows(GraphicsWorld world)
{
    private static readonly int Map = Shader.PropertyToId("_ShadowMap"), Matrices = Shader.PropertyToId("_ShadowMatrices"),
        Spheres = Shader.PropertyToId("_ShadowSpheres"), Params = Shader.PropertyToId("_ShadowParams"), Texels = Shader.PropertyToId("_ShadowTexels");

    private RenderTexture? map;
    private readonly Matrix4x4[] matrices = new Matrix4x4[4];
    private readonly Vector4[] spheres = new Vector4[4];
    private readonly float[] texels = new float[4];

    /// <summary>
    /// Where each part ends, as a fraction of the way from the near plane to the shadow distance. A
    /// count of 3 gives two parts.
    /// </summary>
    private static float[] Parts(int count) => count switch { >= 4 => [0.067f, 0.2f, 0.467f, 1f], >= 2 => [0.25f, 1f], _ => [1f] };

    public void Render(CameraView view, Light? sun)
    {
        PipelineSettings pipeline = world.Pipeline;
        float distance = MathF.Min(pipeline.ShadowDistance, view.Camera.FarClip);
        bool wanted = sun != null && sun.Shadows != LightShadows.None && sun.ShadowStrength > 0f && pipeline.SupportsMainLightShadows && distance > view.Camera.NearClip
            && (view.Data == null || view.Data.RendersShadows);
        // Only the parameters are cleared, which makes the strength zero; the map and the other
        // globals stay as they were.
        if (!wanted) { world.Globals.Values.Set(Params, Vector4.Zero); return; }

        int size = pipeline.ShadowResolution;
        if (map == null || map.Width != size)
        {
            StageObject.DestroyNow(map);
            map = new(size, size, 24, TextureFormat.Depth24Stencil8) { Name = "Shadow Map" };
        }
        ImmediateCommands commands = world.Commands;
        commands.SetRenderTarget(map);
        commands.ClearRenderTarget(true, false, default);
        float[] parts = Parts(pipeline.ShadowCascades);
        // Two parts also get half-size tiles and fill one row: a map of 2048 has them at x = 0 and
        // x = 1024.
        int columns = parts.Length > 1 ? 2 : 1, tile = size / columns;
        float from = view.Camera.NearClip;
        for (int i = 0; i < 4; i++)
        {
            // The last component is a squared radius, and no squared distance is as low as -1, so
            // no point lies inside.
            if (i >= parts.Length) { spheres[i] = new(0, 0, 0, -1); continue; }
            // With a near plane of 0.3, a distance of 50.3 and four parts, the ends are 3.65,
            // 10.3, 23.65 and 50.3.
            float to = view.Camera.NearClip + (distance - view.Camera.NearClip) * parts[i];
            int x = i % columns, y = i / columns;
            commands.SetViewport(new(x * tile, y * tile, tile, tile));
            Matrix4x4 toLight = Fit(view.Camera, sun!, from, to, tile, i);
            // Factors apply from left to right: clip space from -1 to 1 becomes 0 to 1, then
            // shrinks to the tile's share and moves to its place. In the second of four tiles x
            // runs from 0.5 to 1.
            Matrix4x4 place = Matrix4x4.Scale(new(0.5f, 0.5f, 0.5f)) * Matrix4x4.Translate(new(0.5f, 0.5f, 0.5f))
                * Matrix4x4.Scale(new((float)tile / size, (float)tile / size, 1)) * Matrix4x4.Translate(new((float)(x * tile) / size, (float)(y * tile) / size, 0));
            matrices[i] = toLight * place;
            // Drawn without the placing matrix, because the viewport already puts the result into
            // the tile.
            DrawCasters(toLight, view.Camera);
            from = to;
        }
        ShaderValues globals = world.Globals.Values;
        globals.Set(Map, map);
        globals.Set(Matrices, matrices);
        globals.Set(Spheres, spheres);
        globals.Set(Texels, new Vector4(texels[0], texels[1], texels[2], texels[3]));
        globals.Set(Params, new Vector4(sun!.ShadowStrength, 1f / size, sun.Shadows == LightShadows.Soft ? 1f : 0f, distance));
    }

    /// <summary>A box of the light around one part of what the camera sees. It moves in steps of whole pixels and never changes its size
    /// while the camera turns, so that edges stand still.</summary>
    private Matrix4x4 Fit(Camera camera, Light sun, float from, float to, int tile, int part)
    {
        float height = camera.Orthographic ? 0f : MathF.Tan(camera.FieldOfView * Maths.DegToRad * 0.5f), width = height * camera.Aspect;
        Vector2 corner(float z) => camera.Orthographic ? new(camera.OrthographicSize * camera.Aspect, camera.OrthographicSize) : new(width * z, height * z);
        // The sphere around both ends of the part has its centre on the view's axis.
        float near = corner(from).SqrLength, far = corner(to).SqrLength;
        // The point equally far from the near and far corners. In a wide view it would lie beyond
        // the far end, where the far corners alone decide the radius, so it stops there.
        float middle = MathF.Min(to, (to * to - from * from + far - near) / (2f * (to - from)));
        float radius = MathF.Ceiling(MathF.Sqrt(far + (to - middle) * (to - middle)) * 16f) / 16f;
        Vector3 center = camera.Node.Position + camera.Node.Forward * middle;
        texels[part] = 2f * radius / tile;
        spheres[part] = new(center.X, center.Y, center.Z, radius * radius);

        Quaternion turn = sun.Node.Rotation;
        Vector3 inLight = turn.Inverse * center;
        // Rounds only across the light's direction: with texels of 0.05, an X of 1.23 becomes
        // 1.25.
        inLight = new(MathF.Round(inLight.X / texels[part]) * texels[part], MathF.Round(inLight.Y / texels[part]) * texels[part], inLight.Z);
        float before = radius + 100f; // casters stand between the light and what the camera sees
        Matrix4x4 toLight = Matrix4x4.Trs(turn * (inLight - Vector3.Forward * before), turn, Vector3.One).Inverse * Matrix4x4.Scale(new(1, 1, -1));
        // The box starts 100 units before the sphere and ends behind it; a radius of 20 makes it
        // 140 deep.
        return toLight * Matrix4x4.Orthographic(-radius, radius, -radius, radius, 0f, before + radius);
    }

    private void DrawCasters(Matrix4x4 toLight, Camera camera)
    {
        world.Device.WorldToClip = toLight;
        ViewVolume volume = new(toLight);
        foreach (Renderer renderer in world.Renderers.All)
        {
            // Bounds are tested against the light's box, not the camera's view, so a caster off
            // screen can still throw its shadow into the picture.
            if (!renderer.CastsShadows || renderer.HiddenByLod || (camera.CullingMask >> renderer.Owner.Layer & 1) == 0 || !volume.Touches(renderer.Bounds)) continue;
            SceneMaterial?[] materials = renderer.SharedMaterials;
            for (int i = 0; i < materials.Length; i++)
            {
                SceneMaterial? material = materials[i];
                if (material == null) continue;
                int pass = material.Shader.FindPass("ShadowCaster");
                if (pass < 0) continue;
                DrawCall call = new() { Material = material, SubMesh = i, Pass = pass, Block = renderer.Block };
                // Draws at once, since Fill may hand out a batch that the next renderer
                // overwrites.
                if (renderer.Fill(ref call, camera)) world.Device.Draw(call);
            }
        }
    }
}
