using Packer;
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

    [Fact]
    public void The_packer_warns_of_names_that_a_start_up_archive_hides()
    {
        const string Material = """{ "class": "SceneMaterial", "Shader": "Sprites/Default" }""";
        string folder = Path.Combine(Host.Options.Content, "clashes");
        Write(
            folder + "/source",
            [
                (
                    "pack.json",
                    """{ "archives": { "permanent": { "holds": ["first/"] }, "mainatlas": { "holds": ["second/"] }, "parts": { "holds": ["parts/"] } } }"""
                ),
                .. "abcdefg".Select(name => ($"first/{name}.txt", "")),
                ("own/A.template.json", "{}"),
                ("second/b.txt", ""),
                ("parts/g.png", ""), // Its sprite would be found in any archive.
                ("own/c.asset.json", Material),
                ("own/d.asset.json", Material), // a part of the next template
                ("own/User.template.json", """{ "MeshRenderer": { "SharedMaterials": ["own/d"] } }"""),
                ("parts/e.txt", ""), // never found by name
                ("own/f.scene.json", """{ "objects": [] }"""),
            ]
        );
        List<SourceError> warnings = [];
        Assert.Empty(ContentPacker.Pack([folder + "/source"], folder + "/out", warn: warnings.Add));
        Assert.Equal(
            ["own/A.template.json", "own/c.asset.json", "parts/g.png", "second/b.txt"],
            warnings.Select(warning => warning.File).Order(StringComparer.Ordinal)
        );
        Assert.Contains(warnings, warning => warning.Message.Contains("first/a.txt"));
    }
}
