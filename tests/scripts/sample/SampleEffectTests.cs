using OrxPostProcess;
using PostProcessingX;
using Stage;

namespace Scripts.Tests;

/// <summary>The sample loads its assets from archives, unlike the other tests of the screen effects.</summary>
public sealed class SampleEffectTests : SampleTest
{
    [Fact]
    public void The_town_s_camera_has_the_effects_and_finds_the_boot_content_s_noise()
    {
        EnterTown();
        QualityX.QualitySettingX.Instance.SetQuality(QualityX.QualityXLevel.HIGH);
        PostProcessingXController.Instance.Enable(Camera.Main, EImageEffectType.SandStorm, 1f);
        Frames(2);
        SandStorm storm = Host.Graphics.Volumes.Get<SandStorm>();
        Assert.True(storm.IsActive() && storm.NoiseTex.Value != null);
    }
}
