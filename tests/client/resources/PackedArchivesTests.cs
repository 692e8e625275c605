/*
 * Packs small source trees and checks them from both ends. The constructor hands one tree to the
 * base class, and the first test then loads its template, sprite, text and scene by name through
 * the client's resource calls. The second test writes a tree of its own full of clashing names,
 * runs the packer on it directly and looks only at the warnings, so it doesn't use the
 * constructor's tree.
 */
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
        // The template pulls in a sprite from the icons archive and a material that no archive in
        // pack.json lists, so this one load proves that links across archives are followed.
        SceneObject sword = Resources.LoadAsset<SceneObject>("things/Sword")!;
        var renderer = sword.GetComponent<SpriteRenderer>()!;
        Assert.Equal((new Rect(0, 0, 4, 2), 4), (renderer.Sprite!.Rect, renderer.Sprite.Texture.Width));
        // #808080 is 128 / 255 = 0.502 in each channel, which equals 0.5 when rounded to two
        // decimals.
        Assert.Equal(0.5f, renderer.SharedMaterials[0]!.Color.R, 2);
        // The file is blade.png, so the lookup must ignore case, and it must return the very
        // sprite the template uses rather than a second copy.
        Assert.Same(renderer.Sprite, Resources.LoadAsset<Sprite>("Blade"));
        Assert.Equal("common", Resources.LoadAsset<TextAsset>("hint")!.Text);

        bool open = false;
        // This call only makes the scene available. SceneManager can load it by name once the
        // callback has run, hence the wait in between.
        Resources.LoadSceneAsync("camp", () => open = true);
        StepUntil(() => open);
        SceneManager.LoadScene("camp");
        Frames(1);
        Assert.True(SceneObject.Find("Tent") != null);
    }

    [Fact]
    public void The_packer_warns_of_names_that_lead_to_another_asset_of_that_class()
    {
        const string Material = """{ "class": "SceneMaterial", "Shader": "Sprites/Default" }""";
        string folder = Path.Combine(Host.Options.Content, "clashes");
        Write(
            folder + "/source",
            [
                (
                    "pack.json",
                    """
                    { "archives": { "permanent": { "holds": ["first/"] }, "mainatlas": { "holds": ["second/"] },
                                    "icons": { "holds": ["icons/"] }, "parts": { "holds": ["parts/"] } } }
                    """
                ),
                ("first/a.template.json", "{}"),
                ("own/A.template.json", "{}"),
                ("first/b.txt", ""),
                ("second/b.txt", ""),
                ("own/b.template.json", "{}"), // of another class
                ("first/c.asset.json", Material),
                ("own/c.asset.json", Material),
                ("first/d.asset.json", Material),
                ("own/d.asset.json", Material), // a part of the next template
                ("own/User.template.json", """{ "MeshRenderer": { "SharedMaterials": ["own/d"] } }"""),
                ("first/e.txt", ""),
                ("parts/e.txt", ""), // never found by name
                ("first/f.txt", ""),
                ("own/f.scene.json", """{ "objects": [] }"""),
                ("icons/coin.png", ""),
                ("parts/coin.png", ""),
                ("own/coin.png", ""),
            ]
        );
        List<SourceError> warnings = [];
        // Clashes are reported through the callback and are not errors, so the returned list stays
        // empty.
        Assert.Empty(ContentPacker.Pack([folder + "/source"], folder + "/out", warn: warnings.Add));
        // Each warning names the file that loses: icons/coin.png wins over both other coins, and
        // first/b.txt over second/b.txt. The list is in ordinal order, where "A" comes before "c"
        // and "c." before "co".
        Assert.Equal(
            ["own/A.template.json", "own/c.asset.json", "own/coin.png", "parts/coin.png", "second/b.txt"],
            warnings.Select(warning => warning.File).Order(StringComparer.Ordinal)
        );
        Assert.Contains(warnings, warning => warning.Message.Contains("first/a.template.json"));
    }
}
