using System.Diagnostics;
using System.Text;
using Tests;

namespace Client.Tests;

public sealed class KilledStartTests : GameTest
{
    private const string Header = "=|==================================================> ";

    /// <summary>Many more kills with LONG_TESTS set.</summary>
    private static readonly int Kills = Environment.GetEnvironmentVariable("LONG_TESTS") is null ? 4 : 100;

    [Fact]
    public void A_program_killed_at_any_moment_of_its_start_starts_again_and_its_log_is_whole()
    {
        string data = Path.Combine(Folder, "killed");
        Configure(data, text => text);
        Random random = new(5);
        for (int i = 0; i < Kills; i++)
        {
            using Process program = Start(data, 100_000);
            if (!program.WaitForExit(random.Next(50, 900))) program.Kill();
            program.WaitForExit();
        }
        using Process last = Start(data, 200);
        Assert.True(last.WaitForExit(30_000));
        Assert.Equal(0, last.ExitCode);

        string log = string.Concat(Directory.GetFiles(data + "/hostdata/Log").Order().Select(file => new UTF8Encoding(false, true).GetString(File.ReadAllBytes(file))));
        string[] runs = log.Split(Header)[1..];
        Assert.InRange(runs.Length, 2, Kills + 1);
        Assert.Contains("> StartUp\n", runs[^1]);
        Assert.All(runs, run => Assert.EndsWith("\n", run));
    }

    private Process Start(string data, int frames)
    {
        ProcessStartInfo how = new(Path.Combine(AppContext.BaseDirectory, "Player")) { RedirectStandardOutput = true, RedirectStandardError = true };
        foreach (string word in new[] { "--content", Host.Options.Content, "--data", data, "--headless", "--step", "0.033", "--frames", $"{frames}" }) how.ArgumentList.Add(word);
        return Process.Start(how)!;
    }
}
