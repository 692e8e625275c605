using Stage;

namespace Client.Tests;

public class UiCameraComponentTests : EffectTest
{
    private static string DefaultShader => StageHost.Current.Ui.DefaultMaterial!.Shader.Name;

    [Fact]
    public void It_switches_itself_off_without_its_shaders()
    {
        Assert.False(Eye.Owner.AddComponent<UICameraCtrl>().Enabled);
        Assert.Equal("UI/Default", DefaultShader);
    }

    [Theory]
    [InlineData(5f, 0f)]
    [InlineData(7f, 7f)]
    public void It_takes_the_shader_and_the_depth_and_gives_them_back(float depthMeanwhile, float depthAfter)
    {
        UICameraCtrl control = Eye.Owner.AddComponent<UICameraCtrl>();
        control.m_UIShader = control.m_UIBlitShader = Shader.Find("Stage/Unlit");
        control.Enabled = true;
        control.EnableBlitByPostProcessing(true);
        RenderTexture texture = control.CheckAndCreateRenderTex()!;
        Assert.Equal(("Stage/Unlit", 5f, Eye.PixelWidth), (DefaultShader, Eye.Depth, texture.Width));
        Assert.Same(texture, control.CheckAndCreateRenderTex());

        Eye.Depth = depthMeanwhile;
        control.Enabled = false;
        Frames(1);
        Assert.Equal(("UI/Default", depthAfter, false), (DefaultShader, Eye.Depth, control.IsBlitByPostProcessing));
        Assert.True(texture == null);
    }
}
