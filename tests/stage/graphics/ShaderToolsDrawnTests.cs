using Stage;

namespace Tests;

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
    public void The_overdraw_shader_is_brighter_where_surfaces_hide_each_other()
    {
        AddCamera(Color.Black).SetReplacementShader(Shader.Find("test/overdraw"), "");
        AddQuad(Unlit(Color.White), default, 8);
        AddQuad(Unlit(Color.White), new(0, 0, 1), 2);
        Texture2D shot = Shot();
        Assert.InRange(shot.GetPixel(190, 90).R, 0.05f, shot.GetPixel(160, 90).R - 0.05f);
    }
}
