/*
 * Checks light and shadow on solid objects, often by comparing two shots of one scene that differ
 * in a single setting. Tests that work with pixel coordinates start with LookDown, which sets the
 * size of the window, aims a camera at flat ground and fixes the scale that those coordinates rely
 * on. Objects and lamps are then added, and Shot draws them. Quality settings, render settings and
 * shader globals are static, so a value set in a test applies to its later shots as well. The last
 * test builds its own view and compares the whole image with a named picture.
 */
using Stage;
using Stage.Graphics;

namespace Stage.Tests;

public sealed class LitSceneDrawnTests : DrawnTest
{
    /// <summary>
    /// Builds a ball of radius 0.5 from rings + 1 rows of 2 * rings + 1 vertices, 33 by 65 by
    /// default. The last column repeats the positions of the first, because u is 2 there and 0 at
    /// the start.
    /// </summary>
    internal static Mesh Sphere(int rings = 32)
    {
        List<Vector3> vertices = [];
        List<Vector4> uv = [];
        List<int> triangles = [];
        for (int y = 0; y <= rings; y++)
        for (int x = 0; x <= rings * 2; x++)
        {
            float a = y * MathF.PI / rings;
            float b = x * MathF.PI / rings;
            vertices.Add(
                new(MathF.Sin(a) * MathF.Cos(b) * 0.5f, MathF.Cos(a) * 0.5f, MathF.Sin(a) * MathF.Sin(b) * 0.5f)
            );
            uv.Add(new((float)x / rings, 1f - (float)y / rings, 0, 0));
            // The last row and column begin no square, since their neighbours would lie in the
            // wrong row or outside the mesh.
            if (x == rings * 2 || y == rings)
                continue;
            int i = y * (rings * 2 + 1) + x;
            int below = i + rings * 2 + 1;
            triangles.AddRange([i, i + 1, below, i + 1, below + 1, below]);
        }
        Mesh mesh = new()
        {
            Vertices = [.. vertices],
            Normals = [.. vertices.Select(v => v.Normalized)],
            Uv = [.. uv],
            Triangles = [.. triangles],
        };
        mesh.RecalculateTangents();
        return mesh;
    }

    /// <summary>
    /// Gives every face four vertices of its own, 24 in all, so that each corner can have three
    /// different normals and the edges stay sharp.
    /// </summary>
    internal static Mesh Box()
    {
        List<Vector3> vertices = [];
        List<Vector3> normals = [];
        List<int> triangles = [];
        foreach (
            Vector3 n in (Vector3[])
                [new(1, 0, 0), new(-1, 0, 0), new(0, 1, 0), new(0, -1, 0), new(0, 0, 1), new(0, 0, -1)]
        )
        {
            // u must not be parallel to n, or the cross product is zero and the face shrinks to a
            // line. For n = +z, u is up and r is +x, and half of n ± r ± u gives the corners of a
            // box with side 1.
            Vector3 u = MathF.Abs(n.Y) > 0 ? Vector3.Right : Vector3.Up;
            Vector3 r = Vector3.Cross(u, n);
            int i = vertices.Count;
            foreach (var (x, y) in ((float, float)[])[(-1, -1), (-1, 1), (1, 1), (1, -1)])
            {
                vertices.Add((n + r * x + u * y) * 0.5f);
                normals.Add(n);
            }
            triangles.AddRange([i, i + 2, i + 1, i, i + 3, i + 2]);
        }
        return new()
        {
            Vertices = [.. vertices],
            Normals = [.. normals],
            Triangles = [.. triangles],
        };
    }

    /// <summary>
    /// Every call creates its own material, so a test can change the properties of one object
    /// without touching the others.
    /// </summary>
    private static SceneObject Add(
        Mesh mesh,
        Vector3 at,
        Vector3 scale,
        Color color,
        float metal = 0,
        float gloss = 0.4f
    )
    {
        SceneObject o = new("Thing");
        o.AddComponent<MeshFilter>().SharedMesh = mesh;
        SceneMaterial material = new(Shader.Find("Stage/Lit")!) { Color = color };
        material.SetFloat("_Metallic", metal);
        material.SetFloat("_Glossiness", gloss);
        o.AddComponent<MeshRenderer>().SharedMaterial = material;
        (o.Node.Position, o.Node.LocalScale) = (at, scale);
        return o;
    }

    /// <summary>
    /// A height of 90 shines straight down. A turn of 90 sends the light towards +x, which is to
    /// the right in the view from LookDown.
    /// </summary>
    private static Light AddSun(float height, float turn)
    {
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Shadows = LightShadows.Soft;
        sun.Node.EulerAngles = new(height, turn, 0);
        return sun;
    }

    /// <summary>
    /// A hundred pixels to the unit, with the origin in the middle, on a ground that casts shadows itself.
    /// </summary>
    private Camera LookDown()
    {
        Host.Graphics.Resize(320, 180);
        QualitySettings.AntiAliasing = 1;
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Orthographic = true;
        camera.OrthographicSize = 0.9f;
        camera.Node.Position = new(0, 5, 0);
        camera.Node.EulerAngles = new(90, 0, 0);
        // The box is 1 high and centred at -0.5, so its upper face lies at y = 0. On the screen +x
        // points right and +z points up.
        Add(Box(), new(0, -0.5f, 0), new(20, 1, 20), Color.Gray, 0, 0);
        return camera;
    }

    [Theory]
    [InlineData(15, 4)]
    [InlineData(40, 2)]
    [InlineData(75, 4)]
    public void A_shadow_begins_at_the_foot_of_its_caster_and_lit_ground_stays_clean(float sunHeight, int cascades)
    {
        LookDown();
        QualitySettings.ShadowCascades = cascades;
        Light sun = AddSun(sunHeight, 90); // shadows fall to the right
        // The caster stands on x = -0.5 to 0, pixels 110 to 160, and is 2 high. Even under a sun
        // at 75 degrees its shadow is 2 / tan 75 = 0.54 units long and covers pixel 190.
        Add(Box(), new(-0.25f, 1, 0), new(0.5f, 2, 0.8f), Color.Gray);
        Texture2D shot = Shot();
        sun.Shadows = LightShadows.None;
        Texture2D plain = Shot();

        // No shadow falls to the left of the caster, so both shots must match exactly there;
        // ground that shadowed itself would show up here.
        Assert.Equal(plain.GetPixels(0, 0, 100, 180), shot.GetPixels(0, 0, 100, 180));
        // Pixel 167 lies 0.07 units from the foot, where a shadow shifted by too much bias would
        // leave a bright gap.
        AssertNear(shot.GetPixel(190, 90), shot.GetPixel(167, 90));
        Assert.True(shot.GetPixel(190, 90).R < plain.GetPixel(190, 90).R - 0.05f);
    }

    [Fact]
    public void An_object_whose_position_is_not_a_number_leaves_the_others_their_shadows()
    {
        LookDown();
        AddSun(40, 90);
        Add(Box(), new(-0.25f, 1, 0), new(0.5f, 2, 0.8f), Color.Gray);
        Texture2D shot = Shot();
        // A sum with NaN is NaN, so bounds that took this box in would be spoilt for the other
        // casters too. Not one pixel may change.
        Add(Box(), Vector3.One * float.NaN, Vector3.One, Color.Gray);
        Assert.Equal(shot.GetPixels(0, 0, 320, 180), Shot().GetPixels(0, 0, 320, 180));
    }

    [Fact]
    public void An_object_beyond_its_culling_distance_takes_its_shadow_along()
    {
        LookDown();
        AddSun(40, 90);
        Color open = Shot().GetPixel(190, 90);
        MeshRenderer box = Add(Box(), new(-0.25f, 1, 0), new(0.5f, 2, 0.8f), Color.Gray).GetComponent<MeshRenderer>()!;
        Assert.True(Shot().GetPixel(190, 90).R < open.R - 0.05f);
        // The camera is 5 above the ground and the box reaches up to 2, so even its nearest part
        // is 3 away, beyond the limit.
        box.CullDistance = 2;
        AssertNear(open, Shot().GetPixel(190, 90));
    }

    [Fact]
    public void A_surface_that_receives_no_shadows_stays_in_the_sun()
    {
        LookDown();
        AddSun(40, 90);
        Color open = Shot().GetPixel(190, 90);
        // The search has to come before the box is added, while the ground is the one renderer
        // that the test has created.
        MeshRenderer ground = StageObject.FindOne<MeshRenderer>()!;
        Add(Box(), new(-0.25f, 1, 0), new(0.5f, 2, 0.8f), Color.Gray);
        Assert.True(Shot().GetPixel(190, 90).R < open.R - 0.05f);
        ground.ReceivesShadows = false;
        AssertNear(open, Shot().GetPixel(190, 90));
    }

    [Fact]
    public void A_long_shadow_runs_through_all_cascades_and_down_a_step()
    {
        Camera camera = LookDown();
        (camera.Orthographic, camera.FieldOfView) = (false, 60);
        (camera.Node.Position, camera.Node.EulerAngles) = (new(-2, 3, 0), new(20, 10, 0));
        QualitySettings.ShadowDistance = 25;
        Light sun = AddSun(12, 0); // the shadow falls away from the camera
        Add(Box(), new(0, 2.5f, 3), new(0.6f, 5, 0.6f), Color.Gray);
        // This lower ground has its surface at y = -1 and begins to show at z = 10, where the
        // upper one ends. The upper edge shades it up to 10 + 1 / tan 12 = 14.7, so the place at z
        // = 18 is dark because of the tall box, whose shadow is 5 / tan 12 = 23.5 units long.
        Add(Box(), new(0, -1.5f, 20), new(20, 1, 20), Color.Gray, 0, 0);
        Texture2D shot = Shot();
        sun.Shadows = LightShadows.None;
        Texture2D plain = Shot();

        foreach (Vector3 place in (Vector3[])[new(0, 0, 4), new(0, 0, 6), new(0, 0, 9), new(0, -1, 18)])
        {
            Vector3 at = camera.WorldToScreenPoint(place);
            var (x, y) = ((int)at.X, (int)at.Y);
            Assert.True(shot.GetPixel(x, y).R < plain.GetPixel(x, y).R - 0.05f, $"{place} is in the sun");
        }
    }

    [Fact]
    public void A_buffer_on_the_sun_can_wipe_its_shadows_out()
    {
        LookDown();
        Light sun = AddSun(40, 90);
        Color open = Shot().GetPixel(190, 90);
        Add(Box(), new(-0.25f, 1, 0), new(0.5f, 2, 0.8f), Color.Gray);
        CommandBuffer wipe = CommandBuffer.Create("wipe");
        wipe.ClearRenderTarget(true, false, default);

        // Wiping the depth before the casters are drawn takes nothing away. The same buffer after
        // them leaves an empty map, and the ground is open again.
        sun.AddCommandBuffer(LightStep.BeforeShadowMap, wipe);
        Assert.True(Shot().GetPixel(190, 90).R < open.R - 0.05f);
        sun.AddCommandBuffer(LightStep.AfterShadowMap, wipe);
        AssertNear(open, Shot().GetPixel(190, 90));
    }

    [Fact]
    public void A_suppressed_renderer_stays_hidden_when_it_is_enabled()
    {
        LookDown();
        Renderer box = Add(Box(), new(0, 1, 0), Vector3.One, Color.Gray).GetComponent<MeshRenderer>()!;
        box.IsSuppressed = true;
        // Enabling must not lift the suppression. A frame has to pass before IsVisible is read,
        // since it follows from what was drawn.
        box.Enabled = true;
        Frames(1);
        Assert.False(box.IsVisible);
        box.IsSuppressed = false;
        Frames(1);
        Assert.True(box.IsVisible);
    }

    [Fact]
    public void The_edges_of_shadows_stand_still_while_the_camera_moves()
    {
        Camera camera = LookDown();
        AddSun(50, 63);
        Add(Sphere(), new(-0.6f, 0.8f, -0.3f), Vector3.One, Color.Gray).GetComponent<MeshRenderer>()!.ShadowsOnly =
            true;
        Color[] before = Shot().GetPixels(60, 0, 200, 180);
        // Without this contrast the comparison below would also pass on evenly lit ground.
        Assert.True(before.Max(c => c.R) - before.Min(c => c.R) > 0.15f);

        camera.Node.Position += new Vector3(0.13f, 0, 0);

        // A move of 0.13 units shifts the ground 13 pixels to the left, so the columns from 47 now
        // show what those from 60 showed before. The shadow's texels must therefore stay fixed to
        // the world and not slide with the camera.
        foreach (var (then, now) in before.Zip(Shot().GetPixels(47, 0, 200, 180)))
            AssertNear(then, now);
    }

    [Fact]
    public void The_simulated_light_shines_up_to_its_range_and_no_further()
    {
        LookDown();
        Texture2D dark = Shot();
        Shader.EnableKeyword("POINT_LIGHT_SIMULATION");
        Shader.SetGlobalVector("_PLColor", new(4, 0, 0, 1));
        Shader.SetGlobalVector("_PLAngleAtten", new(0, 0, 0, 1));
        // Half a unit above the ground, with a range of 0.9.
        Shader.SetGlobalMatrix(
            "_PLOffsetTrans",
            Matrix4x4.Scale(-Vector3.One) * Matrix4x4.Translate(new(0, 0.5f, 0)) * Matrix4x4.Scale(Vector3.One / 0.3f)
        );
        Texture2D lit = Shot();

        // From a height of 0.5, a range of 0.9 reaches sqrt(0.81 - 0.25) = 0.75 units along the
        // ground, up to pixel 235. So 200 lies inside and 240 outside.
        Assert.True(lit.GetPixel(160, 90).R > dark.GetPixel(160, 90).R + 0.2f);
        Assert.True(lit.GetPixel(200, 90).R > dark.GetPixel(200, 90).R + 0.05f);
        AssertNear(dark.GetPixel(240, 90), lit.GetPixel(240, 90));
        AssertNear(dark.GetPixel(10, 90), lit.GetPixel(10, 90));
    }

    [Fact]
    public void Lights_reach_their_range_cone_and_layers_and_a_lightmap_replaces_the_surroundings()
    {
        LookDown();
        (RenderSettings.AmbientIntensity, RenderSettings.Lightmaps) = (0, [Texture2D.White]);
        foreach (
            var (type, x, color, layers) in ((LightType, float, Color, int)[])
                [
                    (LightType.Point, -1, Color.Red, -1),
                    (LightType.Spot, 1, Color.Green, -1),
                    (LightType.Point, 0, Color.Blue, ~1),
                ]
        )
        {
            Light light = new SceneObject("Light").AddComponent<Light>();
            light.Type = type;
            light.Color = color;
            light.CullingMask = layers;
            light.Range = 0.9f;
            light.Intensity = 20;
            (light.Node.Position, light.Node.EulerAngles) = (new(x, 0.5f, 0), new(90, 0, 0));
        }
        Add(Box(), new(0, 0, 0.8f), Vector3.One * 0.2f, Color.Gray).GetComponent<MeshRenderer>()!.LightmapIndex = 0;

        Texture2D shot = Shot();

        Assert.True(shot.GetPixel(60, 90) is { R: > 0.5f, G: 0, B: 0 });
        Assert.True(shot.GetPixel(260, 90) is { R: 0, G: > 0.5f, B: 0 });
        AssertNear(Color.Black, shot.GetPixel(285, 90)); // within the spot's range, beside its cone
        // The blue lamp hangs right above this pixel, but its mask ~1 leaves out layer 0. The red
        // one reaches 0.75 units along the ground and ends at pixel 135.
        AssertNear(Color.Black, shot.GetPixel(160, 90));
        // The green spot is too far from the small box to reach it, so this green comes from the
        // white lightmap.
        Assert.True(shot.GetPixel(160, 170).G > 0.5f);
    }

    [Fact]
    public void Where_one_lamp_ends_the_others_go_on()
    {
        LookDown();
        RenderSettings.AmbientIntensity = 0;
        Light[] lamps = [.. Enumerable.Range(0, 6).Select(_ => new SceneObject("Light").AddComponent<Light>())];
        foreach (var (i, lamp) in lamps.Index())
        {
            (lamp.Color, lamp.Range) = (i % 2 == 0 ? Color.Red : Color.Green, 0.4f + i * 0.13f);
            lamp.Node.Position = new(i * 0.45f - 1.1f, 0.2f, i % 3 * 0.4f - 0.4f);
        }
        Color[] together = Shot().GetPixels();
        Color[] sum = new Color[together.Length];
        foreach (Light shown in lamps)
        {
            foreach (Light lamp in lamps)
                lamp.Enabled = lamp == shown;
            // Light adds up in linear values, so the single shots are summed there and encoded
            // again for the comparison. Ambient light is off, or the sum would contain it six
            // times.
            foreach (var (i, color) in Shot().GetPixels().Index())
                sum[i] += color.Linear;
        }
        for (int i = 0; i < sum.Length; i++)
            AssertNear(sum[i].Gamma, together[i], 8, $"pixel {i % 320}, {i / 320}");
    }

    [Fact]
    public void A_second_directional_light_adds_to_the_sun_on_its_layers()
    {
        LookDown();
        RenderSettings.AmbientIntensity = 0;
        SceneObject box = Add(Box(), Vector3.Zero, Vector3.One * 0.5f, Color.Gray);
        box.Layer = 3;
        Light sun = AddSun(90, 0);
        Light second = AddSun(90, 0);
        (sun.Color, second.Color, second.Intensity) = (Color.Green, Color.Red, 0.5f);
        second.CullingMask = 1 << 3;

        Texture2D shot = Shot();

        Assert.True(shot.GetPixel(160, 90) is { R: > 0.2f, G: > 0.3f });
        Assert.True(shot.GetPixel(20, 90) is { R: 0, G: > 0.3f });
    }

    [Fact]
    public void A_highlight_under_an_orthographic_camera_stays_the_same_from_every_distance()
    {
        Camera camera = LookDown();
        AddSun(70, 90).Shadows = LightShadows.None;
        Add(Sphere(), Vector3.Zero, Vector3.One, Color.Gray, 1, 0.8f);
        Color[] near = Shot().GetPixels();
        // Parallel rays see the ball from one direction at any height. A direction taken from the
        // camera's position would turn by about 5 degrees at the rim of the ball between the
        // heights 5 and 40, and the highlight would move with it.
        camera.Node.Position = new(0, 40, 0);
        foreach (var (then, now) in near.Zip(Shot().GetPixels()))
            AssertNear(then, now, 4);
    }

    [Fact]
    public void The_fill_light_shines_on_characters_alone()
    {
        LookDown();
        RenderSettings.AmbientIntensity = 0;
        Shader.SetGlobalVector("_GlobalCharacterFillLightDir", new(0, 1, 0, 0));
        Shader.SetGlobalVector("_GlobalCharacterFillLightColor", new(1, 0, 0, 0));
        // The box has its own material, so _Character does not reach the ground, which stays black
        // without a sun or ambient light.
        Add(Box(), Vector3.Zero, Vector3.One, Color.White)
            .GetComponent<MeshRenderer>()!
            .SharedMaterial!.SetFloat("_Character", 1);

        Texture2D shot = Shot();

        AssertNear(Color.Red, shot.GetPixel(160, 90), 8);
        AssertNear(Color.Black, shot.GetPixel(20, 90));
    }

    [Theory]
    [InlineData("lit-scene-16-9", 640, 360)]
    [InlineData("lit-scene-4-3", 480, 360)]
    [InlineData("lit-scene-20-9", 800, 360)]
    public void A_scene_under_the_sun_has_shadows_sky_and_fog(string picture, int width, int height)
    {
        Host.Graphics.Resize(width, height);
        SceneObject eye = new("Camera");
        Camera camera = eye.AddComponent<Camera>();
        eye.AddComponent<CameraData>().PostProcessing = true;
        eye.Node.Position = new(0, 3.2f, -10);
        eye.Node.EulerAngles = new(8, 0, 0);
        camera.FieldOfView = 50;
        Light sun = AddSun(38, 40);
        (sun.Intensity, sun.Color) = (1.9f, new(1, 0.93f, 0.8f));
        VolumeProfile profile = new();
        profile.Add<ToneCurve>().Mode.Override(ToneMode.Filmic);
        profile.Add<Bloom>().Intensity.Override(0.25f);
        profile.Add<Vignette>().Intensity.Override(0.18f);
        new SceneObject("Volume").AddComponent<Volume>().SharedProfile = profile;
        RenderSettings.Fog = true;
        RenderSettings.FogColor = new(0.72f, 0.80f, 0.88f);
        RenderSettings.FogStartDistance = 20;
        RenderSettings.FogEndDistance = 160;

        Mesh ball = Sphere();
        Mesh box = Box();
        Add(box, new(0, -0.5f, 40), new(200, 1, 200), new(0.45f, 0.52f, 0.33f), 0, 0.15f);
        Add(ball, new(-2.6f, 1, 0), new(2, 2, 2), new(0.80f, 0.22f, 0.16f), 0, 0.75f);
        Add(ball, new(0.2f, 1.2f, 1.5f), new(2.4f, 2.4f, 2.4f), new(0.95f, 0.78f, 0.45f), 1, 0.7f);
        Add(box, new(3.2f, 1, 0.5f), new(1.6f, 2, 1.6f), new(0.30f, 0.45f, 0.65f)).Node.EulerAngles = new(0, 30, 0);
        // The pillars are 6, 8, 10 or 12 high around a centre at y = 3, so the taller ones sink
        // into the ground and rise 6, 7, 8 or 9 above it. They stand in three rows at z = 14, 28
        // and 42, and thus in different depths of the fog.
        for (int i = 0; i < 14; i++)
            Add(box, new(-30 + i * 5, 3, 14 + i % 3 * 14), new(1.4f, 6 + i % 4 * 2, 1.4f), new(0.72f, 0.68f, 0.60f));

        AssertLooksLike(picture, Shot());
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Error);
    }
}
