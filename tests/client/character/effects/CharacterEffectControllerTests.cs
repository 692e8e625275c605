using Stage;

namespace Client.Tests;

public sealed class CharacterEffectControllerTests : FighterTest
{
    private const string Keyword = "CHARACTOR_DISSOLVE_ON";

    private readonly CharacterEffectController fighter;
    private readonly List<string> heard = [];

    public CharacterEffectControllerTests() => fighter = NewFighter();

    private Renderer Body => fighter.renderers![0]!;
    private PropertyBlock Block => BlockOf(Body);

    private Action Say(string word) => () => heard.Add(word);

    private float[] EachFrame(int frames, Func<float> read) =>
        [
            .. Enumerable
                .Range(0, frames)
                .Select(_ =>
                {
                    Frames(1);
                    return MathF.Round(read(), 2);
                }),
        ];

    [Fact]
    public void A_rim_flash_fades_in_holds_and_fades_out_in_the_property_block()
    {
        PropertyBlock dye = new();
        dye.SetFloat("_Dye", 7);
        Body.SetPropertyBlock(dye);
        fighter.SetRimEffect(Color.Blue, 1, 9, 0, 0, 1, Say("ignored"));
        fighter.SetRimEffect(Color.Red, 3, 2, 1, 0.2f, 0.5f, Say("over"));

        float[] strengths = EachFrame(12, () => Block.GetFloat("_CharactorIntensity"));

        // Rounding makes the hold one frame longer.
        Assert.Equal([1, 2, 2, 2, 2, 2, 2, 2, 1.33f, 0.67f, 0, 0], strengths);
        Assert.Equal((Color.Black, 5f), (Block.GetColor("_CharactorRimcolor"), Block.GetFloat("_CharactorRimRange")));
        Assert.Equal(["over"], heard);
        Assert.Equal((7f, 0f), (Block.GetFloat("_Dye"), Body.SharedMaterial!.GetFloat("_CharactorRimRange")));
    }

    [Fact]
    public void The_newest_flash_shows_and_older_ones_take_over_or_expire_unheard()
    {
        fighter.SetRimEffect(Color.Red, 3, 1, 2, 0, 0, Say("long"));
        fighter.SetRimEffect(Color.Green, 3, 1, 0.25f, 0, 0, Say("overtaken"));
        fighter.SetRimEffect(Color.Blue, 3, 1, 0.45f, 0, 0, Say("newest"));
        Frames(4);
        Assert.Equal(Color.Blue, Block.GetColor("_CharactorRimcolor"));
        Frames(1);
        Assert.Equal(Color.Red, Block.GetColor("_CharactorRimcolor"));
        Assert.Equal(0.75f, Block.GetFloat("_CharactorIntensity"), 0.001f);
        Frames(20);
        Assert.Equal(["newest", "long"], heard);
    }

    [Theory]
    [InlineData(false, false, "old")]
    [InlineData(true, false, "")]
    [InlineData(false, true, "next old")]
    [InlineData(true, true, "next")]
    public void A_flash_callback_may_reset_the_flashes_and_queue_another(bool resets, bool queues, string expected)
    {
        void Over()
        {
            if (resets)
                fighter.ResetRimEffect();
            if (queues)
                fighter.SetRimEffect(Color.Red, 3, 1, 0.2f, 0, 0, Say("next"));
        }
        fighter.SetRimEffect(Color.Red, 3, 1, 1, 0, 0, Say("old"));
        fighter.SetRimEffect(Color.Red, 3, 1, 0.1f, 0, 0, Over);
        Frames(15);
        Assert.Equal(expected, string.Join(' ', heard));
        Assert.Equal(0f, Block.GetFloat("_CharactorIntensity"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_dissolve_can_pause_and_leaves_the_character_whole_after_its_callback()
    {
        float Intensity() => Body.Material!.GetFloat("_DissolveIntensity");
        (fighter.m_DissolveTexTilling, fighter.m_DissolveMaxScale) = (new(2, 3, 0, 0), 0.2f);
        fighter.StartDissolveEffect(0.1f, Say("replaced"));
        fighter.StartDissolveEffect(
            0.4f,
            () =>
            {
                heard.Add($"gone {Intensity()}");
                fighter.StartDissolveEffect(0.1f, Say("cancelled"));
            }
        );
        Assert.All(Body.Materials, material => Assert.True(material!.IsKeywordEnabled(Keyword)));
        Assert.Equal("DissolveNoise", Body.Material!.GetTexture("_DissolveTex")!.Name);
        Assert.Equal(new(2, 3, 0, 0), Body.Material.GetVector("_DissolveTexTilling"));
        Assert.Equal(0.2f, Body.Material.GetFloat("_DissolveMaxScale"));
        Assert.Equal(fighter.m_DissolveInColor, Body.Material.GetColor("_DissolveInColor"));
        Assert.Equal(fighter.m_DissolveOutColor, Body.Material.GetColor("_DissolveOutColor"));
        Assert.Equal([0.25f, 0.5f], EachFrame(2, Intensity));
        fighter.PauseDissolveEffect(true);
        Assert.Equal([0.5f, 0.5f], EachFrame(2, Intensity));
        fighter.PauseDissolveEffect(false);
        Assert.Equal([0.75f, 0, 0, 0], EachFrame(4, Intensity));
        Assert.Equal(["gone 1"], heard);
        Assert.False(Body.Material.IsKeywordEnabled(Keyword));
    }

    [Fact]
    public void A_fade_in_shows_a_hidden_character_even_without_the_noise()
    {
        fighter.m_DissolveTexName = "Missing";
        fighter.SetRenderVisiable(false);
        Assert.False(Body.Enabled);
        fighter.StartDissolveEffect(0.4f, Say("here"), fadeIn: true);
        Assert.Equal([0.75f, 0.5f, 0.25f, 0], EachFrame(4, () => Body.Material!.GetFloat("_DissolveIntensity")));
        Assert.Equal((true, "here"), (Body.Enabled, heard.Single()));
    }

    [Fact]
    public void A_part_that_is_put_on_during_a_dissolve_joins_it()
    {
        Renderer hat = fighter.renderers![1]!;
        hat.Owner.SetActive(false);
        fighter.RefreshRenderers();
        fighter.StartDissolveEffect(0.4f, null, fadeIn: true);
        Frames(1);
        hat.Owner.SetActive(true);
        fighter.RefreshRenderers();
        Assert.Equal(0.75f, hat.Material!.GetFloat("_DissolveIntensity"), 1e-3f);
        Assert.True(hat.Material.IsKeywordEnabled(Keyword));
    }

    [Fact]
    public void A_dissolve_without_duration_waits_for_a_frame_that_takes_time()
    {
        Time.Scale = 0;
        fighter.StartDissolveEffect(0, Say("gone"));
        Assert.Equal([0, 0], EachFrame(2, () => Body.Material!.GetFloat("_DissolveIntensity")));
        Assert.Empty(heard);
        Time.Scale = 1;
        Frames(1);
        Assert.Equal(["gone"], heard);
    }

    private int StartBeam(SceneNode to, Camera camera, SceneMaterial material) =>
        fighter.StartLinkEffectX(fighter.Node, to, camera, material, new(0, -0.8f, 0.3f, 0), new(1, 2, 3, 4), 0.5f, 0);

    [Fact]
    public void A_beam_spans_its_ends_faces_the_camera_and_scrolls()
    {
        Camera camera = NewNode(new(0, 9, 1)).Owner.AddComponent<Camera>();
        SceneMaterial material = NewBeamMaterial();
        LinkEffectData beam = fighter.linkEffectDataDic[StartBeam(NewNode(new(0, 0, 6)), camera, material)]!;
        Frames(20);

        Assert.Equal(0, Vector3.Distance(new(-0.5f, 0, 6), beam.matrix.MultiplyPoint3x4(new(1, 1, 0))), 0.001f);
        Assert.Equal(0, beam.matrix.MultiplyPoint3x4(new(0, -1, 0)).Length, 0.001f);
        Assert.Equal(1, beam.matrix.MultiplyVector(Vector3.Forward).Y, 0.001f);
        Assert.Equal("(1.00, 2.00, 0.00, -0.60)", material.GetVector("_FirstTex_ST").ToString());
        Assert.Equal("(3.00, 4.00, 0.60, 0.00)", material.GetVector("_SecondTex_ST").ToString());
    }

    [Fact]
    public void A_keyed_beam_outlives_its_camera_but_not_its_ends()
    {
        Camera camera = new SceneObject().AddComponent<Camera>();
        SceneNode end = NewNode(Vector3.One);
        SceneMaterial material = NewBeamMaterial();
        int key = StartBeam(end, camera, material);
        int other = StartBeam(NewNode(Vector3.Up), camera, NewBeamMaterial());
        Mesh quad = fighter.meshDic[key]!;
        StageObject.DestroyNow(camera);
        Frames(1);
        Assert.True(quad != null);

        StageObject.DestroyNow(end.Owner);
        Frames(1);
        Assert.True(quad == null && material == null);
        Assert.Equal([other], fighter.linkEffectDataDic.Keys);
        fighter.StopLinkEffectX(key);
        Assert.Equal(["闪电链中传入了一个不存在的key：" + key], Errors);
    }

    [Fact]
    public void Replaced_beams_and_those_of_a_destroyed_character_free_their_meshes_and_materials()
    {
        SceneMaterial[] materials = [NewBeamMaterial(), NewBeamMaterial(), NewBeamMaterial()];
        foreach (SceneMaterial material in new[] { materials[0], materials[1], materials[1] })
            fighter.StartLinkEffect(fighter.Node, null, null, material, default, default, 1, 0);
        int key = StartBeam(fighter.Node, null!, materials[2]);
        StageObject?[] owned = [.. materials, fighter.m_TempLinkMesh, fighter.meshDic[key]];
        Frames(1);
        Assert.Equal([false, true, true, true, true], owned.Select(asset => asset != null));

        StageObject.Destroy(fighter.Owner);
        Frames(2);
        Assert.All(owned, asset => Assert.True(asset == null));
    }

    [Fact]
    public void Running_effects_allocate_nothing()
    {
        Camera camera = new SceneObject().AddComponent<Camera>();
        StartBeam(NewNode(Vector3.One), camera, NewBeamMaterial());
        fighter.StartDissolveEffect(100, null);
        fighter.SetRimEffect(Color.Red, 3, 1, 100, 0, 0);
        fighter.m_FadeTime = 100;
        fighter.SetLookAtTarget(NewNode(Vector3.One));
        fighter.EnableHeadLookAtPosition(true);
        Frames(10);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Frames(50);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }

    [Fact]
    public void Death_particles_come_from_each_mesh_and_return_to_the_pool()
    {
        fighter.m_Animator!.Culling = AnimatorCulling.CullCompletely;
        fighter.StartDeathPsEffect("yard/Embers", 40, 0.45f, Say("dead"));
        fighter.StartDeathPsEffect("yard/Embers", 40, 0.1f, Say("busy"));
        Frames(4);
        ParticleSystem[] systems = StageObject.FindAll<ParticleSystem>();
        Assert.Equal(["Body", "Hat"], systems.Select(system => system.Shape.SkinnedRenderer!.Name));
        Assert.All(systems, system => Assert.Equal(40, system.ParticleCount));
        Assert.Equal((AnimatorCulling.AlwaysAnimate, "busy"), (fighter.m_Animator.Culling, heard.Single()));

        Frames(1);
        Assert.Equal((AnimatorCulling.CullCompletely, "dead"), (fighter.m_Animator.Culling, heard[^1]));
        Assert.Empty(StageObject.FindAll<ParticleSystem>());

        // The copy that the pool would hand out next was destroyed, as by a scene change. The other is used again.
        StageObject.DestroyNow(systems[1].Owner);
        fighter.StartDeathPsEffect("yard/Embers", 40, 0, Say("never"));
        Frames(30);
        ParticleSystem[] again = StageObject.FindAll<ParticleSystem>();
        Assert.Equal((2, true), (again.Length, again.Contains(systems[0])));
        StageObject.DestroyNow(fighter.Owner);
        Assert.Contains(CharacterEffectPool.GetGO("yard/Embers"), again.Select(system => system.Owner));
        Assert.Equal(["busy", "dead"], heard);
    }

    [Theory]
    [InlineData("")]
    [InlineData("yard/Missing")]
    public void A_death_without_its_effect_is_over_at_once_and_leaves_the_culling_alone(string name)
    {
        fighter.m_Animator!.Culling = AnimatorCulling.CullCompletely;
        fighter.StartDeathPsEffect(name, 40, 1, Say("dead"));
        Assert.Equal((AnimatorCulling.CullCompletely, "dead"), (fighter.m_Animator.Culling, heard.Single()));
    }
}
