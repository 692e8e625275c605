using System.Diagnostics;
using Stage;

namespace Scripts.Tests;

/// <summary>The real program as a process of its own, from a bare installation to the town, twice.</summary>
public sealed class SampleProgramTests : IDisposable
{
    private const string InTown = "In the town as Aria";
    private const string ErrorMark = "[Error] ";

    private readonly string folder = Directory.CreateTempSubdirectory("sample-run-").FullName;

    private string Data => folder + "/data";

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_first_start_fetches_the_game_and_a_second_one_nothing(bool headless)
    {
        using SampleSite site = new(Data);
        string[] screen = headless ? ["--headless"] : ["--size", "480x270", "--screenshot", folder + "/last.png"];

        string[] log = Run(site, [.. SampleSite.FirstSteps, "0 click SafeArea/Skip", "0 click Window/Done"], screen);
        AssertInOrder(
            log,
            "Start Downloading",
            "OnUpdateFinish => 1 = None",
            "The game starts",
            "The account is logged in",
            "服务器 连接成功",
            InTown,
            "The game ends"
        );

        site.Asked.Clear();
        site.Configure(Data);
        log = Run(site, [], screen);
        AssertInOrder(log, "OnUpdateFinish => 1 = None", InTown, "The game ends");
        Assert.Equal(["Application_NFT.yaml", "Application.yaml", "SubUpdate.txt", "update.txt"], site.Asked);
        if (!headless)
            AssertShowsTheTown(folder + "/last.png");
    }

    /// <summary>The hero walks up the street, and once the server has seen that, the program is asked to end.</summary>
    private string[] Run(SampleSite site, string[] steps, string[] options)
    {
        // On a busy machine the connection may be lost and made again, which takes a drag.
        File.WriteAllLines(folder + "/input", [.. steps, .. Enumerable.Repeat("0 drag 0,60 2 SafeArea/Stick", 20)]);
        string[] all =
        [
            "--content",
            SampleSite.Package,
            "--data",
            Data,
            "--input",
            folder + "/input",
            "--step",
            "0.05",
            "--log",
            .. options,
        ];
        using Process program = Process.Start(
            new ProcessStartInfo(Path.Combine(AppContext.BaseDirectory, "Player"), all)
            {
                RedirectStandardOutput = true,
            }
        )!;
        Task<string> output = program.StandardOutput.ReadToEndAsync();
        bool hasWalked =
            SpinWait.SpinUntil(() => program.HasExited || site.Game.Town.Players is [{ At.Z: > -4f }], 120_000)
            && !program.HasExited;
        using (Process signal = Process.Start("bash", ["-c", $"kill -TERM {program.Id}"]))
            signal.WaitForExit();
        if (!program.WaitForExit(120_000))
            program.Kill();
        string[] log = output.Result.Split('\n');

        Assert.True(hasWalked && program.ExitCode == 0, string.Join('\n', log.TakeLast(40)));
        Assert.DoesNotContain(
            log,
            line =>
                line.StartsWith("[Exception]")
                || line.StartsWith(ErrorMark) && SampleSite.IsRealError(line[ErrorMark.Length..])
        );
        Assert.True(SpinWait.SpinUntil(() => site.Game.Town.Players.Length == 0, 60_000));
        return log;
    }

    private static void AssertInOrder(string[] log, params string[] milestones) =>
        Assert.Equal(
            milestones,
            log.Select(line => Array.Find(milestones, line.StartsWith)).OfType<string>().Distinct()
        );

    /// <summary>The hero is on the way, so the picture is judged by what it holds and not by where.</summary>
    private static void AssertShowsTheTown(string file)
    {
        Assert.True(Texture2D.TryDecode(File.ReadAllBytes(file), out Texture2D? picture));
        Color[] pixels = picture!.GetPixels();
        double Share(Func<Color, bool> fits) => (double)pixels.Count(fits) / pixels.Length;
        Assert.InRange(Share(c => c.G > c.R + 0.1f && c.G > c.B + 0.1f), 0.02, 0.6); // grass and trees
        Assert.InRange(Share(c => c.R > 0.6f && c.R > c.G && c.G > c.B + 0.05f), 0.15, 0.7); // paving and walls in the sun
        Assert.InRange(Share(c => c.B > c.G + 0.08f && c.B < 0.45f), 0.04, 0.2); // panels
    }

    public void Dispose() => Directory.Delete(folder, true);
}
