/*
 * Checks what the player sees when a start breaks off. The tests let it fail at different steps,
 * by a script error, a throwing API, a closed interpreter or a missing scene, mostly by changing
 * something after ClientProgram.Start has returned and before frames are stepped. Shows then waits
 * for the notice and looks for the reason. Damaged files in the data folder are different: the
 * start must recover from them with the packaged configuration, and ends on the screen if that is
 * unusable, too.
 */
using LuaRuntime;
using Player;
using Stage;
using Stage.UI;

namespace Client.Tests;

/// <summary>A start that cannot go on says so on the screen. The scripts of this game fail, too.</summary>
public sealed class StartFailureTests()
    : GameTest(
        (
            "scripts/Logic/GameMain.lua",
            "GameMain = { OnApplicationQuit = function() print('> quit') end } error('no land in sight')"
        )
    )
{
    /// <summary>
    /// Steps frames until the notice exists. The reason must stand both in its text and in an error
    /// line of the log, so that player and maintainer learn the same.
    /// </summary>
    private void Shows(string reason)
    {
        StepUntil(() => SceneObject.Find("StartFailure") != null, "the notice");
        Text text = SceneObject.Find("StartFailure")!.GetComponentInChildren<Text>()!;
        Assert.Contains(reason, text.TextValue);
        Assert.Contains(Log, line => line.Kind == LogKind.Error && line.Text.Contains(reason));
    }

    [Fact]
    public void An_error_in_an_entry_script()
    {
        ClientProgram.Start(Host);
        Shows("no land in sight");
        Application.Quit();
        Host.Dispose();
        // GameMain has its OnApplicationQuit before the script fails, yet it must not be called,
        // since the game never started.
        Assert.Empty(Heard);
        string log = string.Concat(Directory.GetFiles(Host.Options.Data + "/hostdata/Log").Select(File.ReadAllText));
        // The pattern allows no hyphen between the heading and the script's name, which ties the
        // name to that traceback and not to some later text.
        Assert.Matches(@"stack traceback:[^-]*Logic/GameMain", log);
    }

    [Theory]
    [InlineData("Quit")]
    [InlineData("Repair")]
    public void The_player_can_repair_the_game_or_leave(string button)
    {
        ClientProgram.Start(Host);
        Shows("no land in sight");
        string data = AppFrame.Util.DataPath;
        // Serves as the trace of an installed update. Both buttons end the program, but Repair
        // deletes this file, so that its absence tells them apart.
        WholeFile.Write(data + "update.txt", "");
        Frames(1);
        InputReplay.Parse(["0 click StartFailure/" + button]).Step();
        StepUntil(() => Host.WantsToEnd, "the end");
        Assert.Equal(button == "Quit", File.Exists(data + "update.txt"));
    }

    [Fact]
    public void A_script_interface_that_cannot_be_set_up()
    {
        ClientProgram.Start(Host);
        // Set after Start has returned, while no frame has been stepped yet, so that the
        // registration meets this version.
        ScriptRegistry.Api = _ => throw new InvalidOperationException("no such class");
        Shows("no such class");
    }

    /// <summary>
    /// The first text is no valid line and is reported by its number. The second can be read but
    /// lacks the servers. In both cases the start goes on with the packaged file.
    /// </summary>
    [Theory]
    [InlineData("half a li", "Line 1 ")]
    [InlineData("", "It does not say which servers to use")]
    public void A_damaged_configuration_in_the_data_folder_gives_way_to_the_packaged_one(string text, string complaint)
    {
        Configure(Host.Options.Data, _ => text);
        ClientProgram.Start(Host);
        StepUntil(() => Log.Any(line => line.Text.Contains("Application.ini: " + complaint)), "the complaint");
        StepUntil(
            () => VQ.IO.VQ_Config.GetInstance().GetValue("Engine@NetworkModel") == "Local",
            "the packaged configuration"
        );
        Assert.True(SceneObject.Find("StartFailure") == null);
    }

    [Fact]
    public void A_step_of_the_start_that_fails()
    {
        ClientProgram.Start(Host);
        StepUntil(() => AppFrame.ApplicationFrame.Scripts != null, "the script host");
        // Closing the interpreter as soon as its host exists leaves the next step of the start
        // without one.
        AppFrame.ApplicationFrame.Scripts!.Close();
        Shows("The script interpreter did not start.");
    }

    [Fact]
    public void A_game_scene_that_does_not_load()
    {
        ClientProgram.Start(Host);
        Host.Scenes.Sources.Clear();
        Shows("The scene \"game\" did not load.");
    }

    [Fact]
    public void A_failure_while_the_script_archives_load()
    {
        ClientProgram.Start(Host);
        StepUntil(() => AppFrame.ApplicationFrame.Game != null, "the managers");
        // The handler runs at the first progress report, in the middle of loading, and takes the
        // state away from the code that goes on using it.
        VQ.Manager.VQ_DownloadManager.GetInstance().OnPrepareResourceProcess += (_, _) =>
            AppFrame.ApplicationFrame.Scripts!.Close();
        // The message is taken from a new exception because the runtime may word it in another
        // language.
        Shows(new NullReferenceException().Message);
    }
}

/// <summary>
/// The packaged configuration itself has an empty section here, so there is nothing left to fall
/// back on. The content is given to the base constructor, which is why this case needs a class of
/// its own.
/// </summary>
public sealed class UnusableConfigurationTests() : GameTest(("files/Config/Application.ini", "[Engine]"))
{
    [Fact]
    public void Without_a_usable_copy_the_start_ends_on_the_screen()
    {
        ClientProgram.Start(Host);
        StepUntil(() => SceneObject.Find("StartFailure") != null, "the notice");
        // The notice has to name the missing setting, not just say that the start failed.
        Assert.Contains(
            "Engine@NetworkModel",
            SceneObject.Find("StartFailure")!.GetComponentInChildren<Text>()!.TextValue
        );
    }
}
