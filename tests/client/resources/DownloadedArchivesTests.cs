/*
 * Starts the whole game on content that was packed as a download and checks that scripts and
 * scenes find it. The constructor writes the sources, packs them through Download and only then
 * calls StartGame, so the archives are in place before the first script runs. The tests then act
 * through Lua, as the game's own scripts do, and look at the resulting objects.
 */
using Stage;
using Stage.Scenes;
using Stage.UI;

namespace Client.Tests;

/// <summary>
/// The real program with archives on: its package has none of the game's assets, they all lie in the data folder.
/// </summary>
public sealed class DownloadedArchivesTests : GameTest
{
    private const string Key = "AssetKey = sixteen letters!";

    /// <summary>
    /// The content forms chains across archives. The scene "Camp" needs "Sword", which needs a mesh
    /// and a material, and the material needs a shader and a picture from "icons". "Bag" needs a
    /// picture from "commonatlas" and a font.
    /// </summary>
    private static readonly (string Path, string Text)[] Game =
    [
        ("files/Config/Application.ini", "[Engine]\n" + Key),
        (
            "pack.json",
            """{ "archives": { "icons": { "holds": ["icons/"] }, "commonatlas": { "holds": ["common/"] } } }"""
        ),
        (
            "UI/Bag.template.json",
            """
            { "RectNode": {}, "Image": { "Sprite": "common/border" },
              "children": [{ "name": "Title", "RectNode": {}, "Text": { "Font": "fonts/Runes" } }] }
            """
        ),
        (
            "things/Sword.template.json",
            """{ "MeshFilter": { "SharedMesh": "things/edge" }, "MeshRenderer": { "SharedMaterials": ["things/steel"] } }"""
        ),
        ("things/edge.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Box" }] }"""),
        (
            "things/steel.asset.json",
            """{ "class": "SceneMaterial", "Shader": "Game/Steel", "_MainTex": "icons/blade" }"""
        ),
        ("world/Camp.scene.json", """{ "objects": [{ "template": "things/Sword" }] }"""),
        ("scenes/game.scene.json", """{ "objects": [{ "name": "Updated" }] }"""),
        ("icons/blade.png", ""),
        ("common/border.png", ""),
    ];

    public DownloadedArchivesTests()
    {
        string sources = Path.Combine(Folder, "game");
        ArchiveTest.Write(sources, Game);
        WholeFile.Write(
            sources + "/fonts/Runes.otf",
            File.ReadAllBytes(Repository.File("content/boot/fonts/BootSans.otf"))
        );
        // The copied shader gets the name that the material "steel" asks for, so finding
        // "Game/Steel" later shows that the downloaded shader was used.
        WholeFile.Write(
            sources + "/shaders/steel.glsl",
            File.ReadAllText(Repository.File("content/boot/shaders/unlit.glsl")).Replace("Stage/Unlit", "Game/Steel")
        );
        // The scripts stay in the package.
        WholeFile.Write(sources + "/scripts/Main.lua", "function Main() end");
        Download(Key, sources);
        // Has to follow Download, since Directory.Delete throws if the folder is missing, and
        // precede StartGame, which would otherwise find scripts there.
        Directory.Delete(Host.Options.Data + "/hostdata/lua", true);
        StartGame();
    }

    [Fact]
    public void Scripts_get_views_sprites_and_scenes_with_all_they_need()
    {
        Lua.DoString(
            """
            VQ.Manager.VQ_ViewManager.Open('UI/Bag', {})
            print('> ' .. tostring(VQ.Manager.VQ_ResourceManager.LoadAsset('Blade', 1)))
            VQ.AB.VQ_ResourceManager_AB.GetInstance():LoadSceneAsync('Camp', function() print('> ready') end)
            """
        );
        // The scene's callback is the last of the three outputs to be requested. The sprite is
        // printed before that load even starts, so it has been heard by now.
        StepUntil(() => Heard.Contains("ready"));
        Assert.Contains("blade (Sprite)", Heard);
        Text title = StageObject.FindAll<Text>().Single(text => text.Name == "Title");
        Assert.Equal(
            ("Runes", "border"),
            (title.Font!.Name, title.Node.Parent!.Owner.GetComponent<Image>()!.Sprite!.Name)
        );

        // Comes after "ready", because the scene and all it needs must be open by then.
        SceneManager.LoadScene("Camp");
        Frames(5);
        SceneObject sword = SceneObject.Find("Sword")!;
        SceneMaterial steel = sword.GetComponent<MeshRenderer>()!.SharedMaterials[0]!;
        Assert.Equal(
            ("edge", "Game/Steel", "blade"),
            (sword.GetComponent<MeshFilter>()!.SharedMesh!.Name, steel.Shader.Name, steel.GetTexture("_MainTex")!.Name)
        );
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Exception || line.Text.StartsWith("There is no"));
    }

    [Fact]
    public void A_scene_of_an_open_archive_comes_before_the_packaged_one()
    {
        // An object named "Updated" exists in the downloaded "game" scene, so waiting for it tells
        // that scene from the packaged one of the same name.
        Lua.DoString("VQ.Manager.VQ_ResourceManager.GetInstance():LoadScene('game', function() end)");
        SceneManager.LoadScene("game", SceneLoadMode.Additive);
        StepUntil(() => SceneObject.Find("Updated") != null);
    }
}
