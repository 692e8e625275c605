using Stage;
using Tests;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// Archives index assets by bare name, so names that are distinct among packaged resources can collide there.
/// </summary>
public sealed class ArchivedBootContentTests()
    : GameTest(("pack.json", """{ "scenes": ["Boot", "game"], "archives": {} }"""))
{
    [Fact]
    public void Controls_find_what_they_load_by_name()
    {
        Configure(Host.Options.Data, ini => ini.Replace("EnableUseBundle = false", "EnableUseBundle = true"));
        StartGame();
        Assert.True(VQ_ResourceManager.EnableUseBundle);
        Assert.All(
            ["UIBackground", "StarCell", "HoleHole", "Ui_PingMuDianJi"],
            name => Assert.NotNull(VQ_ResourceManager.LoadAsset<SceneObject>(name))
        );
        Assert.NotNull(VQ_ResourceManager.LoadAsset<Shader>("Unlit/CullingShader"));
        Assert.True(VQ_ResourceManager.LoadAsset<SceneMaterial>("BloodImage")!.HasProperty("_BloodFillAmount"));
    }
}
