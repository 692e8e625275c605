using OrxPostProcess;
using PostProcessingX;
using Stage;

namespace Client.Tests;

/// <summary>A white square on black, 62 pixels wide, in the middle of the screen.</summary>
public class BlurDrawnTests : EffectTest
{
    public BlurDrawnTests()
        : base((320, 180)) => Card(new(0, 0, 5), 2, 2, Color.White);

    [Theory]
    [InlineData("gaussian", true, true)]
    [InlineData("gaussian mixed", true, true)]
    [InlineData("directional", false, true)]
    [InlineData("radial", true, true)]
    [InlineData("lens", true, true)]
    [InlineData("lens without distortion", false, false)]
    [InlineData("layered", true, true)]
    [InlineData("layered, masked out", false, false)]
    [InlineData("layered, two masks", true, true)]
    [InlineData("layered directional", true, false)]
    [InlineData("layered radial", true, true)]
    public void A_blur_spreads_the_edges_along_its_own_axes(string blur, bool sideways, bool upwards)
    {
        SwitchOn(blur);
        Texture2D shot = Shot();
        Assert.Equal((sideways, upwards), (shot.GetPixel(196, 90).R > 0.1f, shot.GetPixel(160, 126).R > 0.1f));
        Assert.InRange(shot.GetPixel(160, 90).R, 0.7f, 1f);
    }

    [Theory]
    [InlineData(false, 0.01f)]
    [InlineData(true, 0.06f)]
    public void A_long_smear_has_little_grain(bool lowTier, float tolerance)
    {
        Host.Graphics.Resize(640, 360);
        if (lowTier)
            Shader.EnableKeyword("PELOR_QUALITY_MID");
        On<DirectionalBlur3>().Strength.Override(4f);
        On<DirectionalBlur3>().Angle.Override(MathF.PI / 2f);
        Texture2D shot = Shot();

        // Across the square's upright edge, every column of pixels has one brightness.
        float[][] columns =
        [
            .. Enumerable.Range(370, 30).Select(x => shot.GetPixels(x, 160, 1, 40).Select(pixel => pixel.R).ToArray()),
        ];
        Assert.All(columns, column => Assert.InRange(column[0], 0.1f, 0.99f));
        Assert.InRange(columns.Average(column => column.Max() - column.Min()), 0f, tolerance);
    }

    [Fact]
    public void A_holder_draws_its_effect_from_one_texture_into_another()
    {
        Texture2D halves = new(16, 16, mipmaps: false);
        halves.SetPixels([.. Enumerable.Range(0, 256).Select(i => i % 16 < 8 ? Color.Red : Color.Black)]);
        halves.Apply();
        RenderTexture target = RenderTexturePool.Get(16, 16);
        (bool IsDrawn, Color Pixel) Draw(PostProcessXBase holder)
        {
            bool isDrawn = holder.PostProcessing(halves, target);
            Texture2D result = new(16, 16);
            RenderTexture.Active = target;
            result.ReadPixels(new(0, 0, 16, 16), 0, 0);
            return (isDrawn, result.GetPixel(8, 8));
        }

        Assert.InRange(Draw(new GaussianBlurX { Downscaling = 2f }).Pixel.R, 0.3f, 0.8f);
        Assert.Equal((false, Color.Black), Draw(new VignetteX { Intensity = 1f }));
        Assert.InRange(Draw(new SandStormX { Intensity = 1f }).Pixel.G, 0.1f, 0.9f);
        Assert.Equal((false, Color.Black), Draw(new SandStormX()));
    }

    [Theory]
    [InlineData(0f)]
    [InlineData(-3f)]
    [InlineData(1e9f)]
    public void Any_downscaling_still_gives_a_picture(float downscaling)
    {
        Eye.BackgroundColor = Color.White;
        On<GaussianBlur3>().Passes.Override(1);
        On<GaussianBlur3>().Downscaling.Override(downscaling);
        Assert.InRange(Shot().GetPixel(160, 90).R, 0.99f, 1f);
        Assert.DoesNotContain(Log, line => line.Kind != LogKind.Log);
    }

    [Fact]
    public void Depth_of_field_blurs_what_is_far_and_leaves_what_is_near_sharp_and_without_a_halo()
    {
        Card(new(-40, 0, 60), 24, 24, Color.White); // its right edge is at pixel 87
        On<FastDepthOfField>().strength.Override(1f);
        Texture2D shot = Shot();
        Assert.InRange(shot.GetPixel(90, 90).R, 0.2f, 0.9f);
        Assert.InRange(shot.GetPixel(189, 90).R, 0.99f, 1f);
        Assert.InRange(shot.GetPixel(196, 90).R, 0f, 0.15f);
    }

    [Fact]
    public void The_menu_blur_reaches_the_profile_s_component_in_both_axes_and_leaves_the_frame_sharp()
    {
        AddSmallCamera().Depth = -1; // menus never show what another camera sees
        Color32[] sharp = Shot().GetPixels32();
        MenuBlur3 menu = On<MenuBlur3>();
        Assert.Null(menu.GetBlurBuffer());

        Assert.Equal(sharp, Shot().GetPixels32());
        RenderTexture buffer = menu.m_Buffer!;
        Texture2D blurred = new(40, 22);
        RenderTexture.Active = buffer;
        blurred.ReadPixels(new(0, 0, 40, 22), 0, 0);
        Assert.InRange(blurred.GetPixel(25, 11).R, 0.05f, 0.5f);
        Assert.InRange(blurred.GetPixel(20, 16).R, 0.05f, 0.5f);

        Host.Graphics.Resize(400, 240);
        Frames(2);
        Assert.Equal((40, 22), (menu.m_Buffer!.Width, menu.m_Buffer.Height));
    }

    private void SwitchOn(string blur)
    {
        if (blur.StartsWith("layered", StringComparison.Ordinal))
        {
            SwitchOnLayered(On<Blurs>(), blur);
            return;
        }
        switch (blur)
        {
            case "gaussian" or "gaussian mixed":
                On<GaussianBlur3>().Passes.Override(1);
                On<GaussianBlur3>().Amount.Override(blur == "gaussian" ? 1f : 0.5f);
                break;
            case "directional":
                On<DirectionalBlur3>().Strength.Override(5f);
                break;
            case "radial":
                On<RadialBlur3>().Strength.Override(0.5f);
                break;
            default:
                LensDistortionBlur3 lens = On<LensDistortionBlur3>();
                lens.Scale.Override(2f);
                lens.Center.Override(new(0.5f, 0.5f));
                lens.Distortion.Override(blur == "lens" ? 20f : 0f);
                lens.CubicDistortion.Override(0f);
                break;
        }
    }

    private static void SwitchOnLayered(Blurs layered, string blur)
    {
        layered.strength.Override(0.7f);
        layered.maxRadius.Override(blur is "layered directional" ? 0.5f : 1f);
        layered.radialBlurClearRadius.Override(0f);
        layered.radialBlurTransitionRadius.Override(0.3f);
        layered.blurType.Override(
            blur switch
            {
                "layered directional" => BlurType.DirectionalBlur,
                "layered radial" => BlurType.RadialBlur,
                _ => BlurType.Blur,
            }
        );
        if (blur.Contains("mask"))
            layered.blurStrengthMap1.Override(Texture2D.Black);
        if (blur != "layered, two masks")
            return;
        layered.blurStrengthMap2.Override(Texture2D.White);
        layered.blurStrengthMap2Strength.Override(1f);
    }
}
