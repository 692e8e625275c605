using Stage;

namespace Stage.Tests;

public sealed class ShadersAndCamerasTests : HostTest
{
    [Fact]
    public void Values_read_back_as_they_were_sent_and_copies_go_their_own_way()
    {
        Shader.SetGlobalColor("_FogColor", new(0.5f, 0.25f, 1, 1));
        Assert.Equal(new Vector4(0.5f, 0.25f, 1, 1), Shader.GetGlobalVector("_FogColor"));
        Shader.EnableKeyword("RAIN");
        Assert.True(Shader.IsKeywordEnabled("RAIN"));

        SceneMaterial material = new(Shader.Find("Stage/Unlit")!);
        Assert.Equal(Color.White, material.Color); // as the shader declares it
        Assert.Equal(Vector2.One, material.GetTextureScale("_MainTex"));
        material.SetFloat("_Undeclared", 3);
        material.EnableKeyword("A");
        SceneMaterial copy = new(material);
        copy.SetFloat("_Undeclared", 4);
        copy.DisableKeyword("A");
        Assert.Equal(
            (3f, 4f, true, false),
            (
                material.GetFloat("_Undeclared"),
                copy.GetFloat("_Undeclared"),
                material.IsKeywordEnabled("A"),
                copy.IsKeywordEnabled("A")
            )
        );
        Assert.False(material.HasProperty("_Undeclared"));
    }

    [Fact]
    public void A_renderers_block_and_own_materials_leave_the_shared_ones_alone()
    {
        SceneMaterial shared = new(Shader.Find("Stage/Unlit")!);
        MeshRenderer renderer = new SceneObject("Mesh").AddComponent<MeshRenderer>();
        renderer.SharedMaterials = [shared, shared];
        PropertyBlock block = new();
        block.SetFloat("_A", 1);
        renderer.SetPropertyBlock(block);
        block.SetFloat("_A", 2);
        renderer.GetPropertyBlock(block);
        Assert.Equal(1, block.GetFloat("_A"));

        SceneMaterial own = renderer.Material!;
        own.Color = Color.Red;
        Assert.Same(own, renderer.Materials[0]);
        Assert.Equal(Color.White, shared.Color);
        renderer.SharedMaterials = [shared];
        Assert.Same(shared, renderer.SharedMaterial);
    }

    [Fact]
    public void A_material_given_to_two_renderers_becomes_each_ones_own_and_a_copy_can_be_handed_on()
    {
        SceneMaterial given = new(Shader.Find("Stage/Unlit")!);
        MeshRenderer a = new SceneObject("A").AddComponent<MeshRenderer>();
        MeshRenderer b = new SceneObject("B").AddComponent<MeshRenderer>();
        (a.Material, b.Material) = (given, given);
        a.Material!.Color = Color.Red;
        Assert.Equal((Color.White, Color.White), (b.SharedMaterial!.Color, given.Color));

        b.Material = a.Material;
        b.Material!.Color = Color.Green;
        Assert.Equal(Color.Red, a.SharedMaterial!.Color);

        // A hidden object does not change either.
        a.Owner.SetActive(false);
        b.Material = a.Material;
        b.Material!.Color = Color.Blue;
        Assert.Equal(Color.Red, a.Material.Color);

        // Who animates the copy of a part that is replaced goes on with the new part.
        SceneMaterial flash = a.Material;
        b.Materials = [b.Material, flash];
        StageObject.Destroy(a.Owner);
        Assert.Same(flash, b.Materials[1]);
    }

    [Theory]
    [InlineData(false, 4f / 3f)]
    [InlineData(true, 20f / 9f)]
    public void Points_go_to_the_screen_and_back(bool orthographic, float aspect)
    {
        Host.Graphics.Resize((int)(900 * aspect), 900);
        Camera camera = new SceneObject("Camera") { Tag = "MainCamera" }.AddComponent<Camera>();
        camera.Orthographic = orthographic;
        camera.Node.Position = new(1, 2, 3);
        camera.Node.EulerAngles = new(20, 130, 0);
        Vector3 ahead = camera.Node.TransformPoint(new(0.5f, 0.25f, 10));

        Vector3 screen = Camera.Main!.WorldToScreenPoint(ahead);
        Assert.Equal(10, screen.Z, 3);
        Assert.True(screen.X > camera.PixelWidth / 2f && screen.Y > 450);
        Assert.True(Vector3.Distance(ahead, camera.ScreenToWorldPoint(screen)) < 0.01f);
        Ray ray = camera.ScreenPointToRay(screen);
        Assert.True(Vector3.ProjectOnPlane(ahead - ray.Origin, ray.Direction).Length < 0.01f);
        Assert.True(camera.WorldToScreenPoint(camera.Node.TransformPoint(new(0, 0, -5))).Z < 0);
    }

    [Fact]
    public void Pictures_keep_their_pixels_through_a_file_and_wrap_as_told()
    {
        Texture2D texture = new(3, 2);
        texture.SetPixel(0, 0, Color.Red);
        texture.SetPixel(2, 1, new(0, 0, 1, 0.5f));
        Assert.True(Texture2D.TryDecode(texture.EncodeToPng(), out Texture2D? read));
        Assert.Equal(texture.GetPixels32(), read!.GetPixels32());
        Assert.Equal(Color.Red, read.GetPixel(-3, 2));
        read.WrapMode = TextureWrap.Clamp;
        Assert.Equal(Color.Red, read.GetPixel(-3, -2));
        Assert.False(Texture2D.TryDecode([1, 2, 3], out _));
        Assert.False(Texture2D.TryDecode([], out _));
    }

    /// <summary>One damaged byte in the offset of the pixels has ended the process.</summary>
    [Fact]
    public void A_bitmap_whose_pixels_lie_two_gigabytes_behind_its_header_is_refused()
    {
        byte[] bitmap = new byte[100];
        "BM"u8.CopyTo(bitmap);
        (bitmap[10], bitmap[13], bitmap[14]) = (54, 0x80, 40);
        (bitmap[18], bitmap[22], bitmap[26], bitmap[28]) = (3, 3, 1, 24);
        Assert.False(Texture2D.TryDecode(bitmap, out _, allowTruncated: false));
    }

    private static MeshRenderer Add(int layer, float z)
    {
        SceneObject thing = new("Thing") { Layer = layer };
        thing.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad();
        thing.Node.Position = new(0, 0, z);
        MeshRenderer renderer = thing.AddComponent<MeshRenderer>();
        renderer.SharedMaterial = new(Shader.Find("Stage/Lit")!);
        return renderer;
    }

    [Fact]
    public void A_camera_sees_by_layer_distance_and_level_of_detail_and_a_quiet_frame_allocates_next_to_nothing()
    {
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Owner.AddComponent<CameraData>().PostProcessing = true;
        (camera.CullingMask, camera.LayerCullDistances) = (~2, [0, 0, 20]);
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        (sun.Type, sun.Shadows) = (LightType.Directional, LightShadows.Soft);
        MeshRenderer[] things = [Add(0, 30), Add(0, -5), Add(1, 5), Add(2, 15), Add(2, 30), Add(0, 10), Add(0, 10)];
        things[5].Owner.AddComponent<LodGroup>().Levels =
        [
            new() { ScreenHeight = 0.1f, Renderers = [things[5]] },
            new() { Renderers = [things[6]] },
        ];

        Frames(1);
        Assert.Equal([true, false, false, true, false, false, true], things.Select(thing => thing.IsVisible));
        QualitySettings.LodBias = 2;
        Frames(1);
        Assert.Equal((true, false), (things[5].IsVisible, things[6].IsVisible));

        long before = GC.GetAllocatedBytesForCurrentThread();
        camera.Render();
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 500);
    }

    [Fact]
    public void A_mesh_without_bones_is_seen_where_its_blend_shape_can_move_it()
    {
        new SceneObject("Camera").AddComponent<Camera>();
        SkinnedRenderer skin = new SceneObject("Skin").AddComponent<SkinnedRenderer>();
        skin.SharedMesh = Mesh.Quad();
        skin.SharedMesh.AddBlendShape("back", [.. Enumerable.Repeat(Vector3.Right * -50, 4)]);
        skin.Node.Position = new(50, 0, 10);
        Frames(1);
        Assert.True(skin.IsVisible);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_level_of_detail_group_that_lets_go_of_its_levels_shows_what_it_hid(bool isSwitchedOff)
    {
        new SceneObject("Camera").AddComponent<Camera>();
        MeshRenderer[] things = [Add(0, 10), Add(0, 10)];
        LodGroup group = things[0].Owner.AddComponent<LodGroup>();
        group.Levels = [new() { ScreenHeight = 0.1f, Renderers = [things[0]] }, new() { Renderers = [things[1]] }];
        Frames(2);
        Assert.Equal([false, true], things.Select(thing => thing.IsVisible));
        if (isSwitchedOff)
            group.Enabled = false;
        else
            group.Levels = [];
        Frames(2);
        Assert.Equal([true, true], things.Select(thing => thing.IsVisible));
    }

    [Fact]
    public void A_target_that_is_released_twice_is_handed_out_once()
    {
        RenderTexture target = RenderTexture.GetTemporary(64, 64);
        RenderTexture.ReleaseTemporary(target);
        RenderTexture.ReleaseTemporary(target);
        Assert.NotSame(RenderTexture.GetTemporary(64, 64), RenderTexture.GetTemporary(64, 64));
    }

    [Fact]
    public void The_lighting_of_a_scene_that_goes_takes_only_its_own_along()
    {
        SceneLighting old = new SceneObject("Old").AddComponent<SceneLighting>();
        SceneLighting next = new SceneObject("Next").AddComponent<SceneLighting>();
        RenderSettings.Fog = true;

        StageObject.DestroyNow(old.Owner);
        Assert.NotEqual(Vector4.Zero, Shader.GetGlobalVector("_GlobalFogParams"));
        StageObject.DestroyNow(next.Owner);
        Assert.Equal(Vector4.Zero, Shader.GetGlobalVector("_GlobalFogParams"));
    }

    [Fact]
    public void Pictures_that_nothing_mirrors_or_projects_any_more_can_be_unloaded()
    {
        Light lamp = new SceneObject("Lamp").AddComponent<Light>();
        WeakReference[] shown = Show(lamp);
        (lamp.Picture, RenderSettings.ReflectionPicture) = (null, null);
        Frames(1);
        GC.Collect();
        Assert.DoesNotContain(shown, picture => picture.IsAlive);
    }

    [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
    private WeakReference[] Show(Light lamp)
    {
        Texture2D[] pictures = [new(4, 4), new(4, 4)];
        (lamp.Picture, RenderSettings.ReflectionPicture) = (pictures[0], pictures[1]);
        Frames(1);
        RenderTexture cube = new(4, 4) { IsCube = true };
        RenderSettings.ReflectionPicture = cube;
        Frames(1);
        return [.. pictures.Append<Texture>(cube).Select(picture => new WeakReference(picture))];
    }

    [Theory]
    [InlineData(64, 1)]
    [InlineData(16, 2)]
    public void An_atlas_holds_each_picture_where_it_says_and_shrinks_them_to_fit(int maximumSize, int shrink)
    {
        Texture2D[] pictures = [new(16, 4), new(8, 20), new(8, 8)];
        Color[] colors = [Color.Red, Color.Green, Color.Blue];
        foreach (var (picture, color) in pictures.Zip(colors))
            picture.Raw.Fill(color);
        Texture2D atlas = new(1, 1);

        Rect[] places = atlas.PackTextures(pictures, 1, maximumSize);

        foreach (var (picture, color, place) in pictures.Zip(colors, places))
        {
            Assert.Equal(picture.Width / shrink, place.Width * atlas.Width);
            Assert.All(
                atlas.GetPixels(
                    (int)(place.X * atlas.Width),
                    (int)(place.Y * atlas.Height),
                    picture.Width / shrink,
                    picture.Height / shrink
                ),
                c => Assert.Equal(color, c)
            );
        }
    }
}
