using Stage;

namespace Tests;

public sealed class ShaderToolsDrawnTests : FlatSceneTest
{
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
