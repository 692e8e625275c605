using Packer;
using Stage;
using Stage.Scenes;
using Tests;
using VQ.AB;
using VQ.IO;
using VQ.Manager;

namespace Client.Tests;

/// <summary>What the packer writes is what the client reads.</summary>
public sealed class PackedArchivesTests : HostTest
{
    private const string Ini = "[Engine]\nAssetKey=sixteen letters!\n";

    private static readonly (string, string)[] Sources =
    [
        ("pack.json", """{ "archives": { "commonatlas": { "holds": ["UI/common/"], "permanent": true }, "icons": { "holds": ["UI/icons/"] } } }"""),
        ("files/Config/Application.ini", Ini),
        ("things/Sword.template.json", """{ "SpriteRenderer": { "Sprite": "UI/icons/blade", "SharedMaterials": ["looks/steel"] } }"""),
        ("looks/steel.asset.json", """{ "class": "SceneMaterial", "Shader": "Sprites/Default", "_Color": "#808080" }"""),
        ("UI/common/hint.txt", "common"),
        ("world/Camp.scene.json", """{ "objects": [{ "name": "Tent" }] }"""),
    ];

    private static string Pack()
    {
        string root = Directory.CreateTempSubdirectory("stage-archives-").FullName;
        foreach (var (path, text) in Sources)
        {
            string file = Path.Combine(root, "source", path);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, text);
        }
        Directory.CreateDirectory(Path.Combine(root, "source/UI/icons"));
        File.WriteAllBytes(Path.Combine(root, "source/UI/icons/blade.png"), new Texture2D(4, 2).EncodeToPng());
        Assert.Empty(ContentPacker.Pack([Path.Combine(root, "source")], Path.Combine(root, "out")));
        return Path.Combine(root, "out");
    }

    public PackedArchivesTests() : base(Pack()) => VQ_Config.GetInstance().LoadConfigINI(System.Text.Encoding.UTF8.GetBytes(Ini));

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(Path.GetDirectoryName(Host.Options.Content)!, true);
    }

    [Fact]
    public void Assets_sprites_and_scenes_are_found_with_all_they_need()
    {
        var resources = VQ_ResourceManager_AB.GetInstance();
        resources.Init(null);
        SceneObject sword = resources.LoadAsset<SceneObject>("things/Sword")!;
        var renderer = sword.GetComponent<SpriteRenderer>()!;
        Assert.Equal((new Rect(0, 0, 4, 2), 4), (renderer.Sprite!.Rect, renderer.Sprite.Texture.Width));
        Assert.Equal(0.5f, renderer.SharedMaterials[0]!.Color.R, 2);
        Assert.Same(renderer.Sprite, resources.LoadAsset<Sprite>("Blade"));
        Assert.Equal("common", resources.LoadAsset<TextAsset>("hint")!.Text);

        bool open = false;
        resources.LoadSceneAsync("camp", () => open = true);
        StepUntil(() => open);
        SceneManager.LoadScene("camp"); // packaged scenes go by their exact name, so this one is the archive's
        Frames(1);
        Assert.True(SceneObject.Find("Tent") != null);
    }
}
