using Stage;
using Stage.Scenes;

namespace Client.Tests;

/// <summary>What the packer writes is what the client reads.</summary>
public sealed class PackedArchivesTests()
    : ArchiveTest(
        (
            "pack.json",
            """{ "archives": { "commonatlas": { "holds": ["UI/common/"], "permanent": true }, "icons": { "holds": ["UI/icons/"] } } }"""
        ),
        (
            "things/Sword.template.json",
            """{ "SpriteRenderer": { "Sprite": "UI/icons/blade", "SharedMaterials": ["looks/steel"] } }"""
        ),
        (
            "looks/steel.asset.json",
            """{ "class": "SceneMaterial", "Shader": "Sprites/Default", "_Color": "#808080" }"""
        ),
        ("UI/icons/blade.png", ""),
        ("UI/common/hint.txt", "common"),
        ("world/Camp.scene.json", """{ "objects": [{ "name": "Tent" }] }""")
    )
{
    [Fact]
    public void Assets_sprites_and_scenes_are_found_with_all_they_need()
    {
        SceneObject sword = Resources.LoadAsset<SceneObject>("things/Sword")!;
        var renderer = sword.GetComponent<SpriteRenderer>()!;
        Assert.Equal((new Rect(0, 0, 4, 2), 4), (renderer.Sprite!.Rect, renderer.Sprite.Texture.Width));
        Assert.Equal(0.5f, renderer.SharedMaterials[0]!.Color.R, 2);
        Assert.Same(renderer.Sprite, Resources.LoadAsset<Sprite>("Blade"));
        Assert.Equal("common", Resources.LoadAsset<TextAsset>("hint")!.Text);

        bool open = false;
        Resources.LoadSceneAsync("camp", () => open = true);
        StepUntil(() => open);
        SceneManager.LoadScene("camp");
        Frames(1);
        Assert.True(SceneObject.Find("Tent") != null);
    }
}
