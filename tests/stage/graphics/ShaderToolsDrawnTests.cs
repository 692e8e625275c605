/*
 * Checks shader variants, replacement shaders and values set per renderer by drawing and then
 * looking at pixels or at GpuObjectCount. That count is how the tests notice compiling: once
 * meshes and targets exist, it rises by one for each new program and falls when programs are
 * freed. It is therefore first read after a draw has created everything else.
 */
using Stage;

namespace Stage.Tests;

public sealed class ShaderToolsDrawnTests : FlatSceneTest
{
    [Theory]
    [InlineData(1, "WEATHER_RAIN_ON", 0)] // a shadow does not get wet
    [InlineData(1, "_ALPHATEST_ON", 1)]
    [InlineData(0, "OutLineLight", 1)]
    public void A_keyword_compiles_only_the_passes_that_mention_it(int pass, string keyword, int programs)
    {
        CommandBuffer commands = CommandBuffer.Create("passes");
        commands.SetRenderTarget(new RenderTexture(8, 8));
        Mesh quad = Mesh.Quad();
        int Draw(params string[] keywords)
        {
            SceneMaterial material = new(Shader.Find("Stage/Lit")!) { Keywords = keywords };
            commands.DrawMesh(quad, Matrix4x4.Identity, material, 0, pass);
            Host.Graphics.Execute(commands);
            return Host.Graphics.GpuObjectCount;
        }
        // The name begins with _ALPHATEST_ON, so a search for mere parts of names would take one
        // keyword for the other.
        int before = Draw("_ALPHATEST_ON_NEW");

        Assert.Equal(before + programs, Draw("_ALPHATEST_ON_NEW", keyword));
    }

    [Fact]
    public void A_warmed_up_variant_is_not_compiled_again_when_it_is_drawn()
    {
        AddCamera(Color.Black);
        SceneMaterial material = Unlit(Color.White);
        AddQuad(material, default, 4);
        Frames(2);
        int before = Host.Graphics.GpuObjectCount;

        // The entry without a shader has to be skipped, and UNKNOWN must not make a variant of its
        // own: the material later enables only the other keyword and has to find the same program.
        ShaderVariantCollection collection = new()
        {
            Variants = [new(), new() { Shader = material.Shader, Keywords = ["UI_SIMULATE_GAMMA", "UNKNOWN"] }],
        };
        collection.WarmUp();
        Assert.Equal(before + 1, Host.Graphics.GpuObjectCount);
        material.EnableKeyword("UI_SIMULATE_GAMMA");
        Frames(2);
        Assert.Equal(before + 1, Host.Graphics.GpuObjectCount);
    }

    [Fact]
    public void Of_many_variants_those_that_are_no_longer_drawn_are_freed_and_can_be_drawn_again()
    {
        const int most = 320;
        string[] keywords = [.. Enumerable.Range(0, 9).Select(bit => $"BIT{bit}")];
        string brighter = string.Concat(keywords.Select(name => $"\n#ifdef {name}\ncolor.r += 0.1;\n#endif\n"));
        SceneMaterial material = Written(
            $"#pragma keywords {string.Join(' ', keywords)}",
            $"color = vec4(0.1, 0, 0, 1); {brighter}"
        );
        // Bit n of the number turns on BITn, so 7 gives BIT0 to BIT2 and a red of 0.1 + 3 * 0.1 =
        // 0.4.
        string[] Variant(int number) => [.. keywords.Where((_, bit) => (number >> bit & 1) != 0)];
        AddCamera(Color.Black);
        AddQuad(material, default, 8);
        material.Keywords = Variant(7);
        Color before = Middle(Shot());

        material.Keywords = [];
        Frames(1);
        // Warms up 330 variants, 8 to 337, which is ten more than most; at least ten objects must
        // be gone later. Variant 7 is left out, so that it goes unused all this time.
        for (int number = 8; number < most + 18; number++)
            material.Shader.WarmUp(Variant(number));
        int held = Host.Graphics.GpuObjectCount;
        Frames(700);
        Assert.InRange(Host.Graphics.GpuObjectCount, held - most, held - 10);

        material.Keywords = Variant(7);
        Assert.Equal(before, Middle(Shot()));
    }

    [Fact]
    public void The_overdraw_shader_is_brighter_where_surfaces_hide_each_other()
    {
        AddCamera(Color.Black).SetReplacementShader(Shader.Find("test/overdraw"), "");
        AddQuad(Unlit(Color.White), default, 8);
        // Lies behind the large quad, yet still has to add to the centre. At x = 190 only the
        // large quad is drawn.
        AddQuad(Unlit(Color.White), new(0, 0, 1), 2);
        Texture2D shot = Shot();
        Assert.InRange(shot.GetPixel(190, 90).R, 0.05f, shot.GetPixel(160, 90).R - 0.05f);
    }

    [Fact]
    public void One_material_of_a_renderer_can_have_values_of_its_own()
    {
        AddCamera(Color.Black);
        SceneMaterial white = Unlit(Color.White);
        MeshRenderer renderer = AddQuad(white, default, 8);
        Mesh mesh = new() { Vertices = [new(-4, -4, 0), new(-4, 4, 0), new(4, 4, 0), new(4, -4, 0)] };
        // The first triangle is the upper left half of the square and the second the lower right,
        // and one pixel is read from each.
        mesh.SetTriangles([0, 1, 2], 0);
        mesh.SetTriangles([0, 2, 3], 1);
        renderer.GetComponent<MeshFilter>()!.SharedMesh = mesh;
        renderer.SharedMaterials = [white, white];
        PropertyBlock tint = new();
        tint.SetColor("_Color", Color.Red);
        renderer.SetPropertyBlock(tint);
        // The block is changed after it was set, so the renderer must have taken over the red by
        // then. For the second material, the block with an index wins over the general one.
        tint.SetColor("_Color", Color.Blue);
        renderer.SetPropertyBlock(tint, 1);
        Texture2D shot = Shot();
        AssertNear(Color.Red, shot.GetPixel(145, 105));
        AssertNear(Color.Blue, shot.GetPixel(175, 75));
    }
}
