using Distortion;
using OrxPostProcess;
using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>The effects that lay something over a plain grey frame, or change its exposure.</summary>
public class OverlayDrawnTests : EffectTest
{
    public OverlayDrawnTests()
        : base((320, 180)) => Eye.BackgroundColor = Color.Gray;

    private Color Middle => Shot().GetPixel(160, 90);

    [Fact]
    public void An_overlay_lands_on_the_frame_although_the_menu_blur_ran_before_it()
    {
        On<MenuBlur3>();
        DecalFade3 decal = On<DecalFade3>();
        decal.Alpha.Override(1f);
        decal.TexRes.Override(Texture2D.Black);
        decal.ColorAdd.Override(Color.Red);
        Assert.Equal(Color.Red, Middle);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_transition_ends_exactly_white_whatever_the_grading(bool withTemplate)
    {
        On<ToneCurve>().Exposure.Override(-3f);
        On<ScreenTransition>().strength.Override(1f);
        On<ScreenTransition>().templateMap.Override(withTemplate ? Texture2D.LinearGray : null);
        Assert.All(Shot().GetPixels(), pixel => Assert.Equal(Color.White, pixel));
    }

    [Fact]
    public void The_eye_shows_the_middle_until_it_is_shut_also_together_with_a_transition()
    {
        On<ScreenTransition>().strength.Override(1f);
        On<OpenEye>().strength.Override(1f);
        On<OpenEye>().openPercent.Override(0.5f);
        Assert.Equal((Color.White, Color.Black), (Middle, Shot().GetPixel(160, 175)));
        On<OpenEye>().openPercent.Override(0f);
        Assert.Equal(Color.Black, Middle);
    }

    [Fact]
    public void A_burn_has_a_glowing_edge_and_in_the_end_covers_everything()
    {
        BurnEffect3 burn = On<BurnEffect3>();
        burn.LineWidth.Override(0.2f);
        burn.BurnAmount.Override(0.4f);
        Color[] halfway = Shot().GetPixels();
        Assert.Contains(halfway, pixel => pixel is { R: > 0.9f, G: > 0.7f, B: < 0.3f });
        Assert.Contains(halfway, pixel => pixel.B > 0.49f);
        burn.BurnAmount.Override(1f);
        Assert.All(Shot().GetPixels(), pixel => Assert.Equal(Color.Black, pixel));
    }

    [Theory]
    [InlineData("frost")]
    [InlineData("flow")]
    public void A_border_effect_leaves_the_middle_clear(string effect)
    {
        Texture2D before = Shot();
        EffectGallery.Effects[effect](Profile);
        Texture2D after = Shot();
        Assert.Equal(before.GetPixels(150, 85, 20, 10), after.GetPixels(150, 85, 20, 10));
        Assert.All(after.GetPixels(0, 0, 8, 8), pixel => Assert.True(pixel.B > pixel.R + 0.03f));
    }

    [Fact]
    public void A_sequence_shows_each_cell_for_its_time_and_survives_a_shorter_one()
    {
        Texture2D sheet = new(2, 2, mipmaps: false);
        sheet.SetPixels([Color.Blue, Color.White, Color.Red, Color.Green]); // the bottom row first
        sheet.Apply();
        Sequence3 sequence = On<Sequence3>();
        sequence.TargetTex.Override(sheet);
        sequence.SequenceCol.Override(2);
        sequence.SequenceRow.Override(2);
        sequence.SequenceIndexArray.OverrideByCopy([1, 2]);
        sequence.SequenceIntervalArray.OverrideByCopy([0.045f, 0.045f]);
        AddSmallCamera(); // it shows the same step, and does not hurry the sequence
        string shown = string.Concat(Enumerable.Range(0, 8).Select(_ => Middle == Color.Green ? 'G' : 'B'));
        Assert.Equal("GGGBBGGB", shown);

        sequence.SequenceIndexArray.OverrideByCopy([0]);
        sequence.SequenceIntervalArray.OverrideByCopy([1f]);
        Assert.Equal(Color.Red, Middle);
        sequence.Loop.Override(false);
        Assert.Equal(0.5f, Middle.G, 0.01f);
    }

    [Fact]
    public void A_flare_fades_in_and_is_hidden_by_what_stands_before_its_light_but_not_by_what_stands_behind()
    {
        AddFlare();
        Assert.Equal(0.5f, Middle.R, 0.01f); // the camera has no depth texture
        Eye.NeedsDepthTexture = true;
        SceneNode wall = Card(new(0, 0, 20), 50, 50, Color.Black).Node;
        float first = Middle.R;
        Frames(20);
        Assert.InRange(first, 0.1f, Middle.R - 0.1f);
        wall.Position = new(0, 0, 5);
        Assert.Equal(Color.Black, Middle);
    }

    [Theory]
    [InlineData(false, 0, true)]
    [InlineData(true, 0, false)]
    [InlineData(false, 4, false)]
    public void Without_a_depth_texture_a_solid_collider_fades_a_flare_out(bool isTrigger, int layer, bool hides)
    {
        AddFlare().m_IgnoreLayers = 1 << 4;
        On<FlareLayer>().shelterByDepthTex.Override(false);
        Frames(20);
        SceneObject wall = new("Wall") { Layer = layer };
        wall.Node.Position = new(0, 0, 5);
        wall.AddComponent<BoxCollider>().IsTrigger = isTrigger;
        Assert.InRange(Middle.R, 0.9f, 1f);
        Frames(20);
        Assert.Equal(hides ? 0.5f : 1f, Middle.R, 0.01f);
    }

    [Theory]
    [InlineData(EyeAdaptation.Progressive, false)]
    [InlineData(EyeAdaptation.Fixed, true)]
    public void Auto_exposure_brightens_a_scene_that_turns_dark(EyeAdaptation adaptation, bool atOnce)
    {
        On<AutoExposure>().enable.Override(true);
        On<AutoExposure>().eyeAdaptation.Override(adaptation);
        On<AutoExposure>().speedDown.Override(5f);
        Assert.Equal(0.5f, Middle.R, 0.01f);

        // A linear 0.051 is 1.82 stops below middle grey, three quarters of which are made up for.
        Eye.BackgroundColor = new(0.25f, 0.25f, 0.25f);
        Assert.Equal(atOnce ? 0.397f : 0.25f, Middle.R, 0.01f);
        Frames(60);
        Assert.Equal(0.397f, Middle.R, 0.01f);
        On<AutoExposure>().enable.Override(false);
        Assert.Equal(0.25f, Middle.R, 0.01f);
    }

    [Theory]
    [InlineData(1280, 720, 320, 228)]
    [InlineData(64, 64, 16, 20)]
    [InlineData(30, 30, 8, 12)]
    public void The_exposure_atlas_follows_the_frame(int width, int height, int atlasWidth, int atlasHeight)
    {
        On<AutoExposure>().enable.Override(true);
        Frames(1);
        Host.Graphics.Resize(width, height);
        Frames(2);
        Texture atlas = Shader.GetGlobalTexture("_AutoExposureTex")!;
        Assert.Equal((atlasWidth, atlasHeight), (atlas.Width, atlas.Height));
        Assert.Equal(width < 64, Log.Contains((LogKind.Warning, $"Unexpected width and height: {width}, {height}")));
    }

    [Fact]
    public void The_distortion_mask_shows_its_renderers_and_follows_the_main_camera()
    {
        SceneObject heat = new("Heat");
        heat.Node.Position = new(0, 0, 2);
        heat.AddComponent<ParticleSystem>().Emit(1);
        Renderer particles = heat.GetComponent<ParticleRenderer>()!;
        DistortionManager manager = DistortionManager.Instance;
        for (int i = 0; i < 21; i++)
            manager.AddDistortion(particles);
        Assert.Single(Log, line => line.Text == "Distortion leak @@@tolbrin");
        for (int i = 0; i < 20; i++)
            manager.RemoveDistortion(particles);
        Assert.Equal(0.5f, Shot().GetPixel(5, 5).R, 0.01f);
        Texture2D mask = new(80, 45);
        RenderTexture.Active = manager.MaskRT;
        mask.ReadPixels(new(0, 0, 80, 45), 0, 0);
        Assert.Equal((1f, 0f), (mask.GetPixel(40, 22).B, mask.GetPixel(5, 5).B));

        Camera next = AddSmallCamera();
        (Eye.Owner.Tag, next.Owner.Tag) = ("Untagged", "MainCamera");
        Frames(1);
        Assert.Equal((0, 1), (Eye.CommandBufferCount, next.CommandBufferCount));
        manager.RemoveDistortion(particles);
        Assert.Null(manager.MaskRT);
        Assert.Equal(0, next.CommandBufferCount);
    }

    /// <summary>A lamp ten units ahead of the camera.</summary>
    private LensFlare AddFlare()
    {
        LensFlare lamp = new SceneObject("Lamp").AddComponent<LensFlare>();
        lamp.m_Flare = PackagedResources.Load<FlareDef>("effects/SunFlare");
        lamp.m_Directional = lamp.m_MainLight = false;
        lamp.Node.Position = new(0, 0, 10);
        On<FlareLayer>().strength.Override(1f);
        return lamp;
    }
}
