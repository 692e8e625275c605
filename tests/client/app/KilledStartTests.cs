/*
 * Kills the real program at random points of its start and checks that it still starts afterwards
 * and that its log has no torn lines. One undisturbed run measures how much log a start writes.
 * Then each round starts the program, waits until the log has grown by a random part of that
 * length, and kills it. The rounds and the final complete run share the folder Data, so each start
 * meets what the killed one before it left behind.
 */
using System.Diagnostics;

namespace Client.Tests;

/// <summary>
/// Runs the program as a separate process. Its scripts record every step in a file and quit once they run.
/// </summary>
public sealed class KilledStartTests()
    : GameTest(
        (
            "scripts/Main.lua",
            """
            function Note(step)
                local file = io.open(AppFrame.Util.DataPath .. 'steps', step == 'Main.lua' and 'w' or 'a')
                file:write(step, '\n')
                file:close()
            end
            Note('Main.lua')
            function Main() Note('Main') end
            """
        ),
        (
            "scripts/Logic/GameMain.lua",
            """
            Note('Logic/GameMain')
            GameMain = {}
            function GameMain.StartUp() Note('StartUp') VQ.Base.VQ_Scheduler.Timeout(function() AppFrame.Util.QuitApplication() end, 100) end
            function GameMain.OnWantsToQuit() Note('OnWantsToQuit') return false end
            function GameMain.OnApplicationQuit() Note('OnApplicationQuit') print('last words') end
            """
        ),
        ("scripts/Logic/Network.lua", "Note('Logic/Network')")
    )
{
    /// <summary>
    /// Separates the runs in the log, so it has to match what the program writes when it opens the
    /// log.
    /// </summary>
    private const string Header = "=|==================================================> ";

    /// <summary>
    /// The mere presence of the variable, whatever its value, raises the number of rounds to 100.
    /// </summary>
    private static readonly int Kills = Environment.GetEnvironmentVariable("LONG_TESTS") is null ? 4 : 100;

    private string Data => Path.Combine(Folder, "killed");
    /// <summary>
    /// A kill can come before the log folder exists; the empty list then makes LogLength 0 instead
    /// of throwing.
    /// </summary>
    private string[] LogFiles =>
        Directory.Exists(Data + "/hostdata/Log") ? Directory.GetFiles(Data + "/hostdata/Log") : [];
    private long LogLength => LogFiles.Sum(file => new FileInfo(file).Length);

    /// <summary>
    /// Kill points are measured in bytes of log, so that they are spread over the start on any machine.
    /// </summary>
    [Fact]
    public void A_program_killed_at_any_moment_of_its_start_starts_again_and_its_log_is_whole()
    {
        // The fixed seed gives the same series of distances in each test run.
        Random random = new(5);
        RunToItsEnd();
        int wholeStart = (int)LogLength;
        Directory.Delete(Data, true);
        for (int i = 0; i < Kills; i++)
        {
            // The log keeps growing over the rounds, so the distance is added to the present
            // length. With 3000 bytes there and 1000 for a whole start, the kill falls due between
            // 3001 and 3999.
            long moment = LogLength + random.Next(1, wholeStart);
            using Process program = Start();
            // A program that ends early also ends the wait, and after a minute the kill comes
            // regardless.
            SpinWait.SpinUntil(() => program.HasExited || LogLength >= moment, 60_000);
            program.Kill();
            program.WaitForExit();
            Assert.All(LogFiles, AssertWhole);
        }
        RunToItsEnd();

        string log = string.Concat(LogFiles.OrderBy(File.GetLastWriteTime).Select(File.ReadAllText));
        string[] runs = log.Split(Header)[1..];
        // There are Kills + 1 runs, so one of them may have been killed before it wrote its
        // header. The slice above drops whatever precedes the first header.
        Assert.True(runs.Length >= Kills);
        Assert.Contains("last words\n", runs[^1]);
    }

    /// <summary>A kill can interrupt even a single write, but only at a page boundary of the file.</summary>
    private static void AssertWhole(string file)
    {
        // With pages of 4096 bytes, a file of 8192 bytes is let through unread, while one of 8200
        // must be empty or end in a line break.
        if (new FileInfo(file).Length % Environment.SystemPageSize != 0)
            Assert.Matches(@"(^|\n)\z", File.ReadAllText(file));
    }

    private void RunToItsEnd()
    {
        using Process program = Start();
        bool ended = program.WaitForExit(60_000);
        program.Kill();
        Assert.True(ended && program.ExitCode == 0);
        // Main.lua opens the file for writing and the later steps append, so it holds the steps of
        // this run alone, without those of killed ones.
        Assert.Equal(
            ["Main.lua", "Main", "Logic/GameMain", "Logic/Network", "StartUp", "OnWantsToQuit", "OnApplicationQuit"],
            File.ReadAllLines(Data + "/hostdata/steps")
        );
    }

    private Process Start()
    {
        Configure(Data, text => text);
        return Process.Start(
            Path.Combine(AppContext.BaseDirectory, "Player"),
            ["--content", Host.Options.Content, "--data", Data, "--headless", "--step", "0.033"]
        );
    }
}
