using LuaRuntime;
using ScriptApi;
using Stage;

namespace Client.Tests;

/// <summary>Draws for real, because the bend texture is computed by a shader.</summary>
public sealed class GrassTests : DrawnTest
{
    private readonly GrassInteraction grass;
    private readonly GrassInteractionApply apply;
    private readonly SceneNode hero;

    public GrassTests()
        : base(32, 32)
    {
        hero = new SceneObject("Hero").Node;
        grass = new SceneObject("Grass").AddComponent<GrassInteraction>();
        apply = AddApply();
        hero.Position = new(100, 0, 200);
    }

    private static Vector4 Placement => Shader.GetGlobalVector("_GrassGlobalObstacleTexUVParams");
    private static Texture? Published => Shader.GetGlobalTexture("_GrassGlobalObstacleTex");

    [Fact]
    public void The_texture_follows_a_moving_target_and_is_dropped_when_it_rests()
    {
        grass.EnableGrassInteraction(hero);
        Frames(1);
        Walk(new(0.04f, 0, 0), 1);
        Assert.Same(Texture2D.Black, Published);

        Walk(new(0.06f, 0, 0), 1);
        AssertClose(new(0.02083f, 0.02083f, -1.58333f, -3.66667f), Placement);
        AssertClose(new(-0.01f, 0.1f, -48f, 1f), Shader.GetGlobalVector("_Params"));
        Frames(112);
        AssertClose(new(-0.01f, 0.1f, 0f, 0f), Shader.GetGlobalVector("_Params"));
        Assert.IsType<RenderTexture>(Published);
        Frames(4);
        Assert.Equal(Vector4.Zero, Placement);
        Assert.Same(Texture2D.Black, Published);
    }

    [Fact]
    public void A_target_that_jumps_far_stays_on_the_texture()
    {
        grass.EnableGrassInteraction(hero);
        Walk(new(0.1f, 0, 0), 2);
        Walk(new(200, 0, -200), 1);
        AssertClose(new(1, 1, -(300 - 45), -(0 - 2)), Placement * 48f);
    }

    [Fact]
    public void A_trail_stays_where_it_was_made_while_the_texture_moves_and_fades_in_two_seconds()
    {
        grass.m_InteractiveRange = 1.5f;
        grass.EnableGrassInteraction(hero);
        Walk(new(0.25f, 0, 0), 40);
        Assert.InRange(BendAt(101.5f, 200.5f).Y, 0.1f, 0.8f);
        Assert.InRange(BendAt(105.5f, 200.5f).Y, 0.2f, 0.8f);
        Assert.InRange(BendAt(105.5f, 199.5f).Y, -0.8f, -0.2f);
        Assert.Equal(Vector2.Zero, BendAt(105.5f, 203.5f));
        Assert.Equal(Vector2.Zero, BendAt(97.5f, 200.5f));
        Frames(105);
        Assert.Equal(Vector2.Zero, BendAt(109.5f, 200.5f));
    }

    [Theory]
    [InlineData(180, 104.5f, 200.5f, 0.6f, 0.15f)] // the centre lies 2 m in front, which is +x
    [InlineData(180, 99.5f, 200.5f, -0.6f, 0.15f)]
    [InlineData(180, 102.5f, 204.5f, 0f, 0f)] // the area is narrower than it is long
    [InlineData(60, 104.5f, 200.5f, 0.6f, 0.15f)]
    [InlineData(60, 99.5f, 200.5f, 0f, 0f)]
    public void An_area_bends_outwards_within_its_shape(float angle, float x, float z, float bendX, float bendZ)
    {
        hero.Rotation = Quaternion.Euler(0, 90, 0);
        GrassInteraction.AddGrassAnimAreaS(hero, new(0, 0, 2), new(3, 6), 0.62f, angle);
        Frames(1);
        Assert.InRange(Vector2.Distance(new(bendX, bendZ), BendAt(x, z)), 0f, 0.04f);
        Assert.Single(grass.GrassAnimAreas);
        Frames(1);
        Assert.Empty(grass.GrassAnimAreas);
    }

    [Fact]
    public void Scripts_set_the_target_and_add_areas()
    {
        using LuaState state = new();
        LuaBinder.Install();
        LuaBinder.Bind(state);
        string code = """
            local hero = Stage.SceneObject.Find('Hero').Node
            local here, radius = setmetatable({ x = 0, y = 0, z = 0 }, Vector3), setmetatable({ x = 6, y = 6 }, Vector2)
            GrassInteraction.Instance:EnableGrassInteraction(hero)
            GrassInteraction.AddGrassAnimAreaS(hero, here, radius, 1, 60, 40)
            GrassInteraction.Instance:AddGrassAnimArea(hero, here, radius, 1)
            return GrassInteraction.ObstacleAnimSpeed .. ' ' .. tostring(GrassInteraction.Instance.GrassAnimAreas ~= nil)
            """;
        Assert.Equal("5 true", state.DoString<string>(code, "test"));
        Frames(1);
        Assert.Same(hero, grass.m_TargetTrans);
        Assert.Equal([new(40, 60), new(180, 180)], grass.GrassAnimAreas.Select(area => area.fadeAngles));
    }

    [Fact]
    public void Only_the_first_component_renders_and_the_last_one_to_go_leaves_no_texture_behind()
    {
        GrassInteractionApply second = AddApply();
        grass.EnableGrassInteraction(hero);
        Walk(Vector3.One, 3);
        Assert.Equal(1, Host.Graphics.Stats.Draws);
        apply.Enabled = false;
        Walk(Vector3.One, 3);
        Assert.IsType<RenderTexture>(Published);
        StageObject.DestroyNow(second);
        Assert.Same(Texture2D.Black, Published);
        Assert.DoesNotContain(StageObject.FindAll<RenderTexture>(), texture => texture.Name.StartsWith("Grass"));
    }

    [Fact]
    public void Nothing_bends_without_a_shader_or_on_a_low_tier_but_the_wind_turns()
    {
        Assert.False(grass.Owner.AddComponent<GrassInteractionApply>().Enabled);
        GrassInteraction.s_EnableGrassObstacleAnim = false;
        grass.EnableGrassInteraction(hero);
        Walk(Vector3.One, 50);
        Assert.Same(Texture2D.Black, Published);
        AssertClose(new(0.49998f, 0.005f, 0, 0), Shader.GetGlobalVector("_GrassGlobalOffset"));

        grass.Enabled = false;
        GrassInteraction.AddGrassAnimAreaS(hero, Vector3.Zero, Vector2.One, 1f);
        grass.Enabled = true;
        Frames(1);
        Assert.Empty(grass.GrassAnimAreas);
    }

    [Fact]
    public void A_single_tuft_shakes_near_an_obstacle_and_comes_to_rest()
    {
        MeshRenderer tuft = new SceneObject("Tuft").AddComponent<MeshRenderer>();
        tuft.Node.Parent = grass.Node;
        tuft.Node.Position = new(-0.5f, 3, 32);
        tuft.SharedMaterial = new(Shader.Find("Stage/Grass")!);
        Vector3 obstacle = new(0.5f, 0, 32);
        grass.InitGrassRenderers(false);
        grass.TriggerGrassObstacleAnim(0.1f, obstacle, 2f);
        grass.TriggerGrassObstacleAnim(0.1f, obstacle, 2f);
        grass.UpdateGrassObstacleAnims(0.1f, obstacle, 2f, isMoving: false);
        PropertyBlock block = new();
        tuft.GetPropertyBlock(block);
        AssertClose(new(1f, 0.2f, -1f, 0f), block.GetVector("_GrassObstacleProcess"));
        Assert.Equal(0.2f * MathF.Sin(1f) * 0.7f, block.GetFloat("_GrassObstacleAmplitude"), 1e-4f);
        grass.UpdateGrassObstacleAnims(0.5f, obstacle, 2f, isMoving: false);
        Assert.False(tuft.HasPropertyBlock);
    }

    private static void AssertClose(Vector4 expected, Vector4 actual) =>
        Assert.All([0, 1, 2, 3], i => Assert.Equal(expected[i], actual[i], 1e-4f));

    /// <summary>Reads and decodes the texel at a world position.</summary>
    private static Vector2 BendAt(float x, float z)
    {
        Texture2D copy = new(48, 48, TextureFormat.Rgba8, false, true);
        RenderTexture.Active = (RenderTexture)Published!;
        copy.ReadPixels(new(0, 0, 48, 48), 0, 0);
        RenderTexture.Active = null;
        Color c = copy.GetPixel((int)(x + Placement.Z * 48f), (int)(z + Placement.W * 48f));
        return new(c.G - c.B, (2f * c.R - c.G - c.B) / MathF.Sqrt(3f));
    }

    private static GrassInteractionApply AddApply()
    {
        GrassInteractionApply added = new SceneObject("Apply").AddComponent<GrassInteractionApply>();
        added.m_ShaderGrassAnimRT = Shader.Find("Hidden/GrassBend");
        added.Enabled = true;
        return added;
    }

    private void Walk(Vector3 step, int frames)
    {
        while (frames-- > 0)
        {
            hero.Position += step;
            Frames(1);
        }
    }
}
