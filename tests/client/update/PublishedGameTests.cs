using Pack;
using Stage;

namespace Client.Tests;

/// <summary>A game that was shipped with archives, and two updates of everything that an author may change.</summary>
public sealed class PublishedGameTests()
    : UpdateTest([
        ("pack.json", """{ "archives": {} }"""),
        (
            "files/Config/Application.ini",
            File.ReadAllText(Repository.File("content/boot/files/Config/Application.ini"))
                .Replace("EnableUseBundle = false", "EnableUseBundle = true")
                .Replace("http://localhost:6688", UpdateServer.ThisServer)
        ),
        .. Game("shipped", 2),
    ])
{
    /// <summary>At its start the game tells what its script, template, picture and scene hold.</summary>
    private static (string, string)[] Game(string word, int size) =>
        [
            (
                "scripts/Logic/GameMain.lua",
                $$"""
                GameMain = { OnApplicationFocus = function() end }
                function GameMain.StartUp()
                    local Resources = VQ.Manager.VQ_ResourceManager
                    local tree = Resources.LoadAsset("plants/Tree{{word}}", 0)
                    local picture = Resources.LoadAsset("plants/leaf", 5)
                    Resources.GetInstance():LoadScene("Wood{{word}}", function()
                        StartRoutine(function()
                            WaitFor(Stage.Scenes.SceneManager.LoadSceneAsync("Wood{{word}}"))
                            local rock = Stage.SceneObject.Find("Rock")
                            print("> {{word}} " .. tree.Tag .. " " .. picture.Width .. " " .. rock.Tag)
                            print("> StartUp")
                        end)
                    end)
                end
                """
            ),
            ($"plants/Tree{word}.template.json", $$"""{ "tag": "{{word}}" }"""),
            ("plants/leaf.picture.json", $$"""{ "Size": [{{size}}, 2], "Shapes": [] }"""),
            ($"Wood{word}.scene.json", $$"""{ "objects": [{ "name": "Rock", "tag": "{{word}}" }] }"""),
        ];

    [Fact]
    public void Two_updates_bring_new_scenes_pictures_templates_and_scripts_to_old_and_new_players()
    {
        Publish("1.0.0.0");
        Start();
        UntilGame();
        Assert.Equal("shipped shipped 2 shipped", Heard[0]);

        Publish("1.0.0.1", Game("first", 3));
        Install();
        Assert.Equal("first first 3 first", Heard[0]);

        Publish("1.0.0.2", Game("second", 4));
        Install();
        Assert.Equal("second second 4 second", Heard[0]);

        Running.Dispose();
        Directory.Delete(Host.Options.Data, true);
        Install();
        Assert.Equal("second second 4 second", Heard[0]);
    }

    [Theory]
    [InlineData("AssetArchives/woodfirst.stage.bundle")]
    [InlineData("vq_manifest.bundle")]
    public void A_damaged_scene_or_manifest_is_told_and_the_next_start_mends_it(string name)
    {
        Publish("1.0.0.1", Game("first", 3));
        Install();
        byte[] whole = File.ReadAllBytes(Data + name);
        File.WriteAllBytes(Data + name, new byte[whole.Length]);
        Start();
        Until(() => SceneObject.Find("StartFailure") != null);
        Assert.Contains(
            "The next start fetches it again.",
            SceneObject.Find("StartFailure")!.GetComponentInChildren<Stage.UI.Text>()!.TextValue
        );
        Install();
        Assert.Equal("first first 3 first", Heard[0]);
        Assert.Equal(whole, File.ReadAllBytes(Data + name));
    }

    [Fact]
    public void A_damaged_part_of_a_world_is_missing_and_the_game_goes_on()
    {
        Publish("1.0.0.1", [.. Game("first", 3), ("Marsh.scene.json", """{ "objects": [] }""")]);
        Install();
        string marsh = Data + "AssetArchives/marsh.stage.bundle";
        File.WriteAllBytes(marsh, new byte[new FileInfo(marsh).Length]);
        Start();
        UntilGame();
        Lua.DoString(
            """
            StartRoutine(function()
                VQ.Manager.VQ_ResourceManager.GetInstance():LoadScene("Marsh", function() print("> called back") end)
                WaitFor(Stage.Scenes.SceneManager.LoadSceneAsync("Marsh", Stage.Scenes.SceneLoadMode.Additive))
                print("> gone on")
            end)
            """
        );
        Until(() => Heard[^1] == "gone on");
        Wait(0.1f);
        Assert.Equal("called back", Heard[^2]);
        Assert.True(SceneObject.Find("StartFailure") == null && SceneObject.Find("Rock") != null);
    }

    private void Publish(string version, params (string Path, string Text)[] changes)
    {
        foreach (var (path, text) in changes)
            WholeFile.Write($"{Folder}/next/{path}", text);
        string[] shipped = [Repository.File("content/boot"), Path.Combine(Host.Options.Content, "../sources")];
        Assert.Empty(Publisher.Publish(shipped, [.. shipped, Folder + "/next"], Folder + "/server", version));
    }
}
