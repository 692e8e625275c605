using OrxPostProcess;
using Stage;

namespace Tests;

/// <summary>A white square on black, 62 pixels wide, in the middle of the screen.</summary>
public class BlurDrawnTests : EffectTest
{
    public BlurDrawnTests()
        : base((320, 180)) => Card(new(0, 0, 5), 2, 2, Color.White);

    [Fact]
    public void The_menu_blur_reaches_the_profile_s_component_in_both_axes_and_leaves_the_frame_sharp()
    {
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
}
