using CustomPSCtrl;
using Stage;
using Stage.Graphics;

namespace Client.Tests;

public sealed class SmallRenderComponentTests : ProbeTest
{
    [Fact]
    public void Enemy_areas_show_on_request_until_their_effect_is_disabled()
    {
        SceneObject area = Add<EnemyCommonArea>().Owner;
        Frames(1);
        Assert.Empty(area.GetComponents<EnemyCommonArea>());
        area.SetActive(false);

        var effect = Add<PSEnemyCommonAreaController>(added => added.m_EnemyCommonAreas = [null, area.Node]);
        effect.ShowEnemyCommonArea();
        Assert.True(area.ActiveSelf);
        effect.Enabled = false;
        Assert.False(area.ActiveSelf);
    }

    [Fact]
    public void An_outline_light_shines_only_while_it_is_enabled()
    {
        var light = Add<OutLineLight>(added => added.Intensity = 2f);
        Assert.Equal((true, 2f), State());
        light.Enabled = false;
        Assert.Equal((false, 0f), State());

        static (bool, float) State() =>
            (Shader.IsKeywordEnabled("OutLineLight"), Shader.GetGlobalFloat("_OutLineLightIntensity"));
    }

    [Fact]
    public void The_effect_finder_says_what_is_missing()
    {
        Assert.Null(PostProcessingFinder.FindPostProcessing<Bloom>());
        Add<Volume>(added => added.SharedProfile = new());
        Assert.Null(PostProcessingFinder.FindPostProcessing<Bloom>());
        Assert.Equal(["Not Find PostProcessVolume !!!", "Volume:No Bloom Effect !!!"], Errors);
    }

    [Fact]
    public void A_scene_sets_its_sky_when_it_starts()
    {
        var sky = Add<CameraSceneSkybox>(added => added.SkyboxMat = new(Shader.Find("Particles/Additive")!));
        Frames(1);
        Assert.Same(sky.SkyboxMat, RenderSettings.Skybox);
        Assert.Equal(0.6f, RenderSettings.ReflectionIntensity);
    }
}
