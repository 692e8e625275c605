using Stage;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// Archives index assets by bare name, so names that are distinct among packaged resources can collide there.
/// </summary>
public sealed class ArchivedBootContentTests()
    : GameTest(("pack.json", """{ "scenes": ["Boot", "game"], "archives": {} }"""))
{
    private void StartWithArchives()
    {
        Configure(Host.Options.Data, ini => ini.Replace("EnableUseBundle = false", "EnableUseBundle = true"));
        StartGame();
        Assert.True(VQ_ResourceManager.EnableUseBundle);
    }

    [Fact]
    public void Character_effects_find_what_they_load_by_name()
    {
        StartWithArchives();
        Assert.Equal(
            ["Character/HitFlash", "Character/RimAdd", "Effect/LinkBeam"],
            new[] { HurtFlashWhite.C_MATERIAL_NAME, ModelOutline.C_MATERIAL_NAME, "Mat_LinkLightning" }.Select(name =>
                VQ_ResourceManager.LoadAsset<SceneMaterial>(name)!.Shader.Name
            )
        );
        Assert.NotNull(VQ_ResourceManager.LoadAsset<SceneMaterial>("Mat_LinkLightning")!.GetTexture("_FirstTex"));
        Assert.NotNull(VQ_ResourceManager.LoadAsset<Texture2D>("DissolveNoise"));
        Assert.NotNull(VQ_ResourceManager.LoadAsset<Shader>(Distortion.DistortionManager.ShaderName));
        Assert.NotNull(Shader.Find("01_Pelor/MotionShadow-AlphaBlend"));
    }

    [Fact]
    public void Controls_find_what_they_load_by_name()
    {
        StartWithArchives();
        Assert.All(
            ["UIBackground", "StarCell", "HoleHole", "Ui_PingMuDianJi"],
            name => Assert.NotNull(VQ_ResourceManager.LoadAsset<SceneObject>(name))
        );
        Assert.NotNull(VQ_ResourceManager.LoadAsset<Shader>("Unlit/CullingShader"));
        Assert.True(VQ_ResourceManager.LoadAsset<SceneMaterial>("BloodImage")!.HasProperty("_BloodFillAmount"));
    }

    [Fact]
    public void A_touch_still_shows_after_a_script_has_cleared_all_resources_or_all_clones()
    {
        StartWithArchives();
        foreach (Action clear in new[] { VQ_ResourceManager.Clear, VQ.AB.VQ_SceneObject_AB.Clear })
        {
            clear();
            Frames(1);
            Host.Input.FeedTouch(0, new(100, 90), TouchPhase.Began);
            Frames(1);
            Assert.Contains(
                VQ_ClickFeedbackManager.GetInstance().GetComponentsInChildren<ParticleSystem>(),
                effect => effect.IsPlaying && effect.GetComponent<ParticleRenderer>()!.SharedMaterial != null
            );
            Host.Input.FeedTouch(0, new(100, 90), TouchPhase.Ended);
            Frames(1);
        }
    }
}
