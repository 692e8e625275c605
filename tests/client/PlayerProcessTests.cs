using System.Diagnostics;
using Stage;

namespace Client.Tests;

/// <summary>The program as a user starts it. Its scripts print what happens to them.</summary>
public sealed class PlayerProcessTests()
    : GameTest(
        (
            "scripts/Logic/GameMain.lua",
            """
            GameMain = {}
            function GameMain.StartUp()
                print('> StartUp', Stage.SystemInfo.DeviceModel, Stage.StoredSettings.GetInt('Level'), Stage.Screen.Width)
                VQ.Base.VQ_Scheduler.Interval(function() if Stage.Input.GetKey(Stage.KeyCode.Q) then Stage.Application.Quit(7) end end, 1, -1)
            end
            function GameMain.OnWantsToQuit() print('> asked') end
            function GameMain.OnApplicationQuit() print('> quit') end
            """
        )
    )
{
    private Timer? limit;

    private Process Start(Action<IDictionary<string, string?>>? environment, params string[] options)
    {
        string data = Path.Combine(Folder, "own");
        Configure(data, text => text);
        ProcessStartInfo start = new(
            Path.Combine(AppContext.BaseDirectory, "Player"),
            ["--content", Host.Options.Content, "--data", data, .. options]
        )
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        environment?.Invoke(start.Environment);
        Process program = Process.Start(start)!;
        limit = new(_ => program.Kill(), null, 90_000, Timeout.Infinite);
        return program;
    }

    public override void Dispose()
    {
        limit?.Dispose();
        base.Dispose();
    }

    /// <summary>What scripts print, line by line as it comes.</summary>
    private static IEnumerable<string> Said(Process program)
    {
        while (program.StandardOutput.ReadLine() is { } line)
            if (line.StartsWith("> "))
                yield return string.Join(' ', line[2..].Split('\t', ' '));
        program.WaitForExit();
    }

    [Fact]
    public void A_signal_enters_at_the_quit_request_and_the_last_frame_is_written()
    {
        string shot = Path.Combine(Folder, "new folder/last.png");
        using Process program = Start(
            null,
            "--log",
            "--size",
            "320x200",
            "--set",
            "model=Tablet",
            "--set",
            "Level=4",
            "--screenshot",
            shot
        );
        Assert.Equal("StartUp Tablet 4 320", Said(program).First());
        Process.Start("sh", ["-c", $"kill -TERM {program.Id}"]).WaitForExit();
        Assert.Equal(["asked", "quit"], Said(program));
        Assert.Equal(0, program.ExitCode);
        Assert.True(Texture2D.TryDecode(File.ReadAllBytes(shot), out Texture2D? last) && last!.Height == 200);
    }

    [Fact]
    public void Played_input_reaches_the_scripts_and_their_exit_code_the_caller()
    {
        string input = Path.Combine(Folder, "input");
        File.WriteAllLines(input, Enumerable.Range(1, 600).Select(second => $"{second} key Q"));
        using Process program = Start(null, "--headless", "--log", "--step", "0.1", "--input", input);
        Assert.Equal(["asked", "quit"], Said(program).Skip(1));
        Assert.Equal(7, program.ExitCode);
    }

    [Fact]
    public void The_terminal_shows_prints_errors_and_missing_content_and_folds_repeats()
    {
        StringWriter output = new();
        StringWriter errors = new();
        using Player.Terminal terminal = new(output, errors, "logs");
        Player.ClientProgram.Start(Host);
        StepUntil(() => Heard.Length > 0);
        Assert.Equal((1, ""), (output.ToString().Count('\n'), errors.ToString()));

        Lua.DoString(
            "VQ.Manager.VQ_ResourceManager.LoadAsset('Nobody', 0) UpdateBeat:Add(function() local x x.y = 1 end)"
        );
        Frames(150);
        string[] lines = errors.ToString().Split('\n');
        Assert.StartsWith("chunk:1: The SceneObject \"Nobody\" was not found", lines[0]);
        Assert.StartsWith("The whole log is in logs/", lines[1]);
        Assert.Equal(
            ["", "(10 times)", "(100 times)"],
            lines
                .Where(line => line.Contains("attempt to index"))
                .Select(line => line[..(line.IndexOf("times)") is >= 0 and var at ? at + 6 : 0)])
        );
    }

    [Fact]
    public void The_terminal_tells_why_and_where_a_download_failed_without_a_trace()
    {
        StringWriter errors = new();
        static void Fail(string message, Exception? cause) => throw new IOException(message, cause);
        Exception cause = Assert.Throws<IOException>(() => Fail("The server says:\nno", null));
        Exception error = Assert.Throws<IOException>(() => Fail("No answer", cause));
        using (new Player.Terminal(TextWriter.Null, errors, "logs"))
            DebugLog.Error($"[ Exception ] {error} => http://host/a.zip");
        Assert.StartsWith(
            """
            [ Exception ] System.IO.IOException: No answer
             ---> System.IO.IOException: The server says:
            no => http://host/a.zip
            The whole log is in
            """,
            errors.ToString()
        );
    }

    [Theory]
    [InlineData("--frames 3 --headless", 0, "")]
    [InlineData("--frame 3", 2, "usage:")]
    [InlineData("--frames 3", 1, "No window can be opened")]
    [InlineData("--headless --content /proc/sys", 1, "holds no packaged content")]
    [InlineData("--headless --data /proc/none", 1, "/proc/none")]
    public void Without_a_display_it_ends_with_a_code_and_a_plain_word(string options, int code, string word)
    {
        using Process program = Start(
            environment =>
            {
                environment.Remove("DISPLAY");
                environment["WAYLAND_DISPLAY"] = "none";
            },
            options.Split(' ')
        );
        string errors = program.StandardError.ReadToEnd();
        program.WaitForExit();
        Assert.Equal(code, program.ExitCode);
        Assert.Contains(word, errors);
        Assert.DoesNotContain("   at ", errors);
    }
}
