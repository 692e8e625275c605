/*
 * Checks which picture reaches the screen or a texture when several cameras take part, and how
 * command buffers, replacement shaders and lost targets affect it. A test adds cameras, whose
 * Depth sets their turn, puts quads in front of them, takes a shot and compares single pixels with
 * colours worked out beforehand. Where the order of cameras matters, a later one clears depth
 * alone or covers a part of the screen, so that the earlier picture shows through. Some tests end
 * with AssertNoErrors, which catches failures that the picture would hide.
 */
using Stage;
using Stage.Graphics;

namespace Stage.Tests;

/// <summary>Cameras, their order and their targets.</summary>
public sealed class FrameDrawnTests : FlatSceneTest
{
    /// <summary>
    /// Builds a camera that draws over the scene: it clears depth alone and so keeps the colours
    /// beneath, its Depth of 10 puts it after the cameras of 0 and 1 that it is combined with, and
    /// its mask lets through layer 5 and nothing else.
    /// </summary>
    private static Camera AddUiCamera()
    {
        Camera ui = AddCamera(default);
        ui.ClearFlags = CameraClear.Depth;
        ui.Depth = 10;
        ui.CullingMask = 1 << 5;
        ui.Owner.AddComponent<CameraData>().uiRenderType = UIRenderType.UI;
        return ui;
    }

    /// <summary>
    /// At a scale of 0.9 the interface still gets the full 320 pixels, while 0.5 gives 160 and
    /// 0.501 gives 160.32, rounded up to 161.
    /// </summary>
    [Theory]
    [InlineData(1f, true, true, 320)]
    [InlineData(0.9f, true, false, 320)]
    [InlineData(0.501f, true, true, 161)]
    [InlineData(0.5f, true, false, 160)]
    [InlineData(1f, false, true, 320)]
    public void The_interface_covers_the_scene_in_the_same_colours_whichever_way_it_takes(
        float uiScale,
        bool screenNeedsEncoding,
        bool postProcessing,
        int uiWidth
    )
    {
        (Host.Graphics.Pipeline.renderScaleUI, Host.Graphics.Pipeline.ScreenNeedsEncoding) = (
            uiScale,
            screenNeedsEncoding
        );
        Camera ui = AddUiCamera();
        Camera scene = AddCamera(new(0.2f, 0.4f, 0.6f));
        scene.Owner.AddComponent<CameraData>().PostProcessing = postProcessing;
        scene.CullingMask = 1;
        AddQuad(new(Shader.Find("UI/Default")!) { Color = new(1, 0, 0, 0.5f) }, Vector3.Zero, 6).Owner.Layer = 5;
        int drawnWidth = 0;
        // A draw by another camera sets the width back to 0, so the final value also proves that
        // the interface came last.
        Host.Graphics.CameraDraws += (_, view) => drawnWidth = view.Camera == ui ? view.Color.Width : 0;

        Texture2D shot = Shot();

        AssertNear(new(51, 102, 153, 255), shot.GetPixel(20, 20));
        // Half red is mixed with the scene in encoded values: 127.5 + 51 / 2 gives 153, 102 / 2
        // gives 51 and 153 / 2 gives 77. Mixing in linear light would give other numbers.
        AssertNear(new(153, 51, 77, 255), Middle(shot));
        Assert.Equal(uiWidth, drawnWidth);
        Assert.False(Shader.IsKeywordEnabled("UI_SIMULATE_GAMMA"));
        AssertNoErrors();
    }

    [Theory]
    [InlineData(null, true)] // a camera without CameraData does not affect pairing
    [InlineData(UIRenderType.Scene, true)]
    [InlineData(UIRenderType.Other, false)]
    public void An_interface_keeps_the_picture_only_of_the_scene_it_is_paired_with(UIRenderType? between, bool isKept)
    {
        AddCamera(Color.Red).Owner.AddComponent<CameraData>();
        Camera second = AddCamera(default);
        (second.Depth, second.ClearFlags) = (1, CameraClear.Depth);
        if (between is { } type)
            second.Owner.AddComponent<CameraData>().uiRenderType = type;
        AddUiCamera();

        // The interface camera clears no colour, so the middle shows the picture it was handed:
        // red if the pairing holds, black if a camera of another type came between.
        AssertNear(isKept ? Color.Red : Color.Black, Middle(Shot()));
    }

    [Theory]
    [InlineData(1f, true)]
    [InlineData(0.5f, true)]
    [InlineData(0.5f, false)]
    public void A_small_camera_over_the_scene_stays_small_under_the_interface(float uiScale, bool hasData)
    {
        Host.Graphics.Pipeline.renderScaleUI = uiScale;
        AddCamera(Color.Red).Owner.AddComponent<CameraData>();
        // The viewport is 80 by 45 pixels, so (20, 20) lies inside it and the middle outside. The
        // blue clear must stay within it.
        Camera small = AddCamera(Color.Blue);
        (small.Depth, small.Viewport) = (1, new(0, 0, 0.25f, 0.25f));
        if (hasData)
            small.Owner.AddComponent<CameraData>();
        AddUiCamera();

        Texture2D shot = Shot();
        AssertNear(Color.Red, Middle(shot));
        AssertNear(Color.Blue, shot.GetPixel(20, 20));
    }

    [Fact]
    public void A_camera_photographs_the_scene_also_while_the_interface_has_a_buffer()
    {
        Host.Graphics.Pipeline.renderScaleUI = 0.5f;
        Camera scene = AddCamera(Color.Red);
        scene.Owner.AddComponent<CameraData>();
        AddUiCamera();
        Frames(1);
        // Both get the same texture: Render draws into the camera's target, while ReadPixels reads
        // the active one. Both go back to null below, so that the last shot has the scene on the
        // screen again.
        RenderTexture.Active = scene.TargetTexture = new(32, 18);
        scene.Render();
        Texture2D photo = new(32, 18);
        photo.ReadPixels(new(0, 0, 32, 18), 0, 0);
        RenderTexture.Active = scene.TargetTexture = null;

        AssertNear(Color.Red, Middle(photo));
        AssertNear(Color.Red, Middle(Shot()));
        AssertNoErrors();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void What_a_camera_draws_into_a_texture_shows_in_the_same_frame(bool onRequest)
    {
        Camera main = AddCamera(Color.Black);
        Camera mirror = AddCamera(new(0.05f, 0.5f, 1f));
        mirror.TargetTexture = new(256, 256, mipmaps: true);
        mirror.CullingMask = 0;
        // Depth 5 would put the mirror after the main camera, yet its texture must be ready when
        // the main camera draws the water.
        mirror.Depth = 5;
        mirror.Enabled = !onRequest;
        MeshRenderer water = AddQuad(Unlit(Color.White, mirror.TargetTexture), Vector3.Zero, 3);
        water.WillRender += camera => camera.Render(); // a recursive render is ignored
        if (onRequest)
            water.WillRender += _ => mirror.Render();
        Camera? current = null;
        // This handler is added last and so runs after mirror.Render, which shows whether the
        // nested render gave Camera.Current back.
        water.WillRender += _ => current = Camera.Current;

        Texture2D shot = Shot();

        AssertNear(new(13, 128, 255, 255), Middle(shot));
        AssertNear(Color.Black, shot.GetPixel(20, 20));
        Assert.Same(main, current);
    }

    [Theory]
    [InlineData(1, false, false)]
    [InlineData(8, false, true)] // more samples than the driver has
    [InlineData(4, true, true)]
    public void Edges_are_smooth_at_every_size_of_the_window(int samples, bool filter, bool isSmooth)
    {
        (Host.Graphics.Pipeline.Samples, Host.Graphics.Pipeline.FiltersEdges) = (samples, filter);
        AddCamera(Color.Black);
        AddQuad(Unlit(Color.White), Vector3.Zero, 10).Node.EulerAngles = new(0, 0, 20);
        foreach (var (width, height) in ((int, int)[])[(320, 180), (201, 333), (500, 200)])
        {
            Host.Graphics.Resize(width, height);
            Texture2D shot = Shot();
            Color[] pixels = shot.GetPixels();
            Assert.Equal((width, height), (shot.Width, shot.Height));
            // The sum of red is the white area in pixels, so its root is the side of the square,
            // 10 of the 18 units that the window is high. At 201 by 333 the window cuts off two
            // corners, about 3 of 100 square units, which gives 0.547 and stays within 0.01 of
            // 0.556.
            Assert.Equal(10f / 18f, MathF.Sqrt(pixels.Sum(c => c.R)) / height, 0.01f);
            Assert.Equal(isSmooth, pixels.Count(c => c.R is > 0.1f and < 0.9f) > height);
        }
        AssertNoErrors();
    }

    [Fact]
    public void A_camera_that_has_lost_its_texture_draws_nothing_until_it_gets_another_target()
    {
        AddCamera(Color.Red);
        Camera mirror = AddCamera(Color.Blue);
        (mirror.Depth, mirror.TargetTexture) = (1, new(32, 18));
        Frames(1);
        // A destroyed target must not count as no target, or the mirror's blue would cover the
        // screen. Null set on purpose, as below, does mean the screen.
        StageObject.DestroyNow(mirror.TargetTexture);
        AssertNear(Color.Red, Middle(Shot()));
        mirror.TargetTexture = null;
        AssertNear(Color.Blue, Middle(Shot()));
    }

    [Fact]
    public void A_camera_that_is_to_see_from_its_very_place_draws_more_than_the_sky()
    {
        // With a near distance n of 0, the usual perspective depth f / (f - n) - f * n / ((f - n)
        // * z) is 1 at every z, so the quad would tie with the cleared background. It has to show
        // all the same.
        Camera camera = AddCamera(default);
        (camera.ClearFlags, camera.Orthographic, camera.NearClip) = (CameraClear.Skybox, false, 0);
        AddQuad(Unlit(Color.Red), Vector3.Zero, 20);
        AssertNear(Color.Red, Middle(Shot()));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_camera_without_high_range_keeps_dark_colours_apart(bool postProcessing)
    {
        // Stored as linear light in eight bits, 5, 8 and 11 would round to 0, 1 and 1 and come
        // back as 0, 13 and 13, well outside the tolerance of 1.
        Camera camera = AddCamera(new Color32(5, 8, 11, 255));
        camera.AllowHdr = false;
        CameraData data = camera.Owner.AddComponent<CameraData>();
        (data.PostProcessing, data.NeedsOpaqueTexture) = (postProcessing, true);
        AddQuad(
            Written(
                "#pragma queue Transparent\nuniform sampler2D _CameraOpaqueTexture;",
                "color = texture(_CameraOpaqueTexture, vec2(0.1));"
            ),
            Vector3.Zero,
            6
        );
        Texture2D shot = Shot();
        AssertNear(new(5, 8, 11, 255), shot.GetPixel(20, 20), 1);
        AssertNear(new(5, 8, 11, 255), Middle(shot), 1);
    }

    [Fact]
    public void A_second_camera_keeps_to_its_part_of_the_screen_and_draws_over_what_is_there()
    {
        AddCamera(Color.Gray).CullingMask = 0;
        Camera inset = AddCamera(default);
        inset.Depth = 1;
        inset.ClearFlags = CameraClear.Depth;
        inset.PixelRect = new(200, 100, 100, 60);
        // In the inset 60 pixels show 18 units, with the origin at pixel (250, 130). The quad runs
        // from x = 0 to 40, so it begins in the middle of the inset and would pass its right edge
        // at 300 if it were not cut.
        AddQuad(Unlit(Color.Red), new(20, 0, 0), 40);

        Texture2D shot = Shot();

        AssertNear(Color.Gray, shot.GetPixel(220, 130));
        AssertNear(Color.Red, shot.GetPixel(280, 130));
        AssertNear(Color.Gray, shot.GetPixel(310, 130));
    }

    [Fact]
    public void Transparent_surfaces_read_the_opaque_depth_and_colour_when_the_camera_asks()
    {
        Host.Graphics.Pipeline.FiltersEdges = false;
        Camera camera = AddCamera(Color.Black);
        camera.NearClip = 0;
        camera.FarClip = 20;
        camera.NeedsDepthTexture = true;
        CameraData data = camera.Owner.AddComponent<CameraData>();
        // This quad is 15 units from the camera, so its depth is 15 / 20 = 0.75. The transparent
        // one, at 10 units, would give 0.5 if it got into the depth texture.
        AddQuad(Unlit(Color.Red), new(0, 0, 5), 6);
        AddQuad(
            Written(
                "#pragma queue Transparent\nuniform sampler2D _CameraDepthTexture, _CameraOpaqueTexture; uniform float _GlobalNoOpaqueTex;",
                "color = vec4(_GlobalNoOpaqueTex, texture(_CameraOpaqueTexture, vec2(0.5)).r, texture(_CameraDepthTexture, vec2(0.5)).r, 1.0);"
            ),
            Vector3.Zero,
            6
        );

        data.NeedsOpaqueTexture = true;
        AssertNear(new(0, 255, 225, 255), Middle(Shot())); // three quarters of the depth, encoded
        data.NeedsOpaqueTexture = false;
        Assert.Equal(1, Middle(Shot()).R);
    }

    [Fact]
    public void A_buffer_on_a_camera_runs_every_frame_without_what_is_gone_and_leaves_the_picture_bound()
    {
        Camera camera = AddCamera(Color.Black);
        MeshRenderer hidden = AddQuad(Unlit(Color.Blue), Vector3.Zero, 100);
        (hidden.Owner.Layer, camera.CullingMask) = (1, 1);
        int mask = Shader.PropertyToId("_Mask");
        int other = Shader.PropertyToId("_Other");
        CommandBuffer buffer = CommandBuffer.Create("masks");
        buffer.GetTemporary(mask, 80, 45);
        buffer.GetTemporary(other, 80, 45, format: TextureFormat.R16F);
        buffer.SetRenderTarget(mask, other);
        buffer.ClearRenderTarget(true, true, Color.Black);
        // The camera's mask keeps this renderer out of the normal draw, but the buffer names it
        // directly and fills both targets with it. The quad below takes red from _Other and green
        // from _Mask, hence the yellow.
        buffer.DrawRenderer(hidden, Written("", "color = vec4(0.0, 1.0, 0.0, 1.0); second = vec4(1.0);"));
        camera.AddCommandBuffer(CameraStep.BeforeOpaque, buffer);
        AddQuad(
            Written("uniform sampler2D _Mask, _Other;", "color = vec4(texture(_Other, uv).r, texture(_Mask, uv).gba);"),
            Vector3.Zero,
            6
        );

        Frames(1);
        AssertNear(new(255, 255, 0, 255), Middle(Shot()));
        // The buffer still holds the draw of the destroyed renderer. It must skip that draw and
        // run the rest, so that the masks keep their black and the quad shows it.
        StageObject.DestroyNow(hidden.Owner);
        AssertNear(Color.Black, Middle(Shot()));
        AssertNoErrors();
    }

    [Fact]
    public void A_buffer_can_draw_on_the_screen_and_another_target_at_once()
    {
        RenderTexture other = new(320, 180);
        CommandBuffer buffer = CommandBuffer.Create("both");
        buffer.SetRenderTarget(default, other);
        buffer.SetViewport(new(0, 0, 100, 180));
        // With identity matrices the quad spans clip space from -1 to 1 and so fills the viewport,
        // the left 100 pixels.
        buffer.SetViewProjection(Matrix4x4.Identity, Matrix4x4.Identity);
        buffer.DrawMesh(
            Mesh.Quad(2, 2),
            Matrix4x4.Identity,
            Written("#pragma pass Both test=Always cull=Off", "color = vec4(0.0, 1.0, 0.0, 1.0); second = vec4(1.0);")
        );
        AddCamera(Color.Red).AddCommandBuffer(CameraStep.AfterEverything, buffer);

        for (int frame = 0; frame < 2; frame++)
        {
            Texture2D shot = Shot();
            AssertNear(Color.Green, shot.GetPixel(50, 90));
            AssertNear(Color.Red, Middle(shot));
        }
        AssertNoErrors();
    }

    [Fact]
    public void A_replacement_shader_draws_by_tag_and_leaves_the_rest_out()
    {
        Camera camera = AddCamera(Color.Black);
        SceneMaterial retagged = Unlit(Color.Red);
        retagged.SetOverrideTag("RenderType", "Leaves");
        AddQuad(Unlit(Color.Red), Vector3.Zero, 6);
        AddQuad(retagged, new(8, 0, 0), 6);
        // An object is drawn if the value of its RenderType tag matches the replacement. The
        // retagged quad has the same shader as the other but says Leaves, so its place at pixel
        // 240 stays black.
        camera.SetReplacementShader(Written("#pragma pass Opaque", "color = vec4(1.0);").Shader, "RenderType");

        Texture2D shot = Shot();

        AssertNear(Color.White, Middle(shot));
        AssertNear(Color.Black, shot.GetPixel(240, 90));
    }

    [Fact]
    public void A_copy_of_a_camera_draws_its_view_with_another_shader_only_once()
    {
        Camera seen = AddCamera(Color.Blue);
        Camera copy = new SceneObject("Copy").AddComponent<Camera>();
        AddQuad(Unlit(Color.Red), Vector3.Zero, 6);
        copy.CopyFrom(seen);
        (copy.Enabled, copy.TargetTexture) = (false, new(32, 18));
        Texture2D read = new(32, 18);
        (Color, Color) Drawn()
        {
            RenderTexture.Active = copy.TargetTexture;
            read.ReadPixels(new(0, 0, 32, 18), 0, 0);
            // One pixel is one unit here and the origin is at x = 16, so the quad covers 13 to 19:
            // 14 lies on it, 11 beside it.
            return (read.GetPixel(14, 9), read.GetPixel(11, 9));
        }

        copy.RenderWithShader(Written("", "color = vec4(1.0);").Shader, "");
        Assert.Equal((Color.White, Color.Blue), Drawn());
        copy.Render();
        Assert.Equal((Color.Red, Color.Blue), Drawn());
    }
}
