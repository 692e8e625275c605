/*
 * Checks the daily log file that VQ_LogFile writes from DebugLog lines. Save names the folder and
 * starts the writing; lines may come from several threads, and disposing of the host completes the
 * file. Tests that read the finished file therefore dispose of the host first, while the one that
 * looks earlier has to poll and open the file with sharing.
 */
using Stage;
using VQEngine.Logger;

namespace Client.Tests;

public sealed class LogFileTests : HostTest
{
    private string LogFolder => Path.Combine(Folder, "Log");

    /// <summary>
    /// Month and day are not padded, so names do not sort by date as text.
    /// </summary>
    private static string NameOf(DateTime day, string rest = "") => $"{day.Year}_{day.Month}_{day.Day}{rest}.log";

    private string Today => Path.Combine(LogFolder, NameOf(DateTime.Now));

    /// <summary>
    /// The log may still be open for writing, so the reader has to permit other writers, or opening
    /// would fail on platforms that enforce sharing.
    /// </summary>
    private static string ReadOpen(string file)
    {
        using StreamReader reader = new(
            new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete)
        );
        return reader.ReadToEnd();
    }

    [Fact]
    public void Everything_up_to_the_last_word_is_in_the_days_file()
    {
        VQ_LogFile.Instance.Save(LogFolder);
        Parallel.For(
            0,
            8,
            thread =>
            {
                for (int i = 0; i < 500; i++)
                    DebugLog.Info($"{thread}:{i}");
            }
        );
        DebugLog.Error("wrong");
        // This handler logs while the host is ending, and its line must still be the last in the
        // file. It is taken off again because the event is static and would keep it for later
        // hosts.
        StageHost.HostEnded += Last;
        Host.Dispose();
        StageHost.HostEnded -= Last;

        byte[] bytes = File.ReadAllBytes(Today);
        Assert.Equal([0xEF, 0xBB, 0xBF], bytes[..3]);
        string[] lines = File.ReadAllLines(Today);
        Assert.StartsWith("=|==================================================> ", lines[0]);
        // Lines of different threads may mix in whatever order, so only the order within each
        // thread is compared. None of the 4000 lines may be missing.
        for (int thread = 0; thread < 8; thread++)
            Assert.Equal(
                Enumerable.Range(0, 500).Select(i => $"{thread}:{i}"),
                lines.Where(line => line.StartsWith($"{thread}:"))
            );
        int at = Array.IndexOf(lines, "wrong");
        Assert.Equal(new string('-', 41), lines[at - 1]);
        Assert.Equal("goodbye", lines[^1]);

        static void Last() => DebugLog.Info("goodbye");
    }

    [Fact]
    public void A_routine_line_has_the_form_of_an_error_but_no_trace()
    {
        VQ_LogFile.Instance.Save(LogFolder);
        DebugLog.Routine("opened");
        Host.Dispose();
        string rule = new('-', 41);
        Assert.Contains($"{rule}\nopened\n\n{rule}\n", File.ReadAllText(Today));
    }

    /// <summary>
    /// Of 100 equal errors the first is written in full and five more as a short line, two before
    /// the first Info and three after it. That leaves 100 - 6 = 94 for the final count. The error
    /// ending in flag has the same first line but is still written in full, so the first line alone
    /// does not decide what is a repeat.
    /// </summary>
    [Fact]
    public void An_error_that_repeats_is_soon_only_counted_and_hides_no_other()
    {
        VQ_LogFile.Instance.Save(LogFolder);
        for (int i = 0; i < 100; i++)
        {
            DebugLog.Error("torn\nsail");
            if (i is 2 or 50)
                DebugLog.Info($"{i} miles");
            if (i == 50)
                DebugLog.Error("torn\nflag");
        }
        Host.Dispose();
        string[] again = ["(again) torn", "(again) torn", "(again) torn"];
        Assert.Equal(
            ["torn", "sail", .. again[1..], "2 miles", .. again, "50 miles", "torn", "flag", "(94 more times) torn"],
            File.ReadAllLines(Today)
                .Where(line => line.EndsWith("torn") || line is "sail" or "flag" || line.EndsWith("miles"))
        );
    }

    /// <summary>
    /// Age is read from the name, since the files were all created just now. Those of 9 and 8 days
    /// go, the latter despite its suffix; the one of 6 days stays, as do names that hold no date.
    /// </summary>
    [Fact]
    public void Old_files_go_and_strange_ones_stay()
    {
        Directory.CreateDirectory(LogFolder);
        string[] names =
        [
            NameOf(DateTime.Now.AddDays(-9)),
            "a_b_c.log",
            NameOf(DateTime.Now.AddDays(-8), "_x"),
            NameOf(DateTime.Now.AddDays(-6)),
            "plain.log",
        ];
        foreach (string name in names)
            File.WriteAllText(Path.Combine(LogFolder, name), "");
        VQ_LogFile.Instance.Save(LogFolder);
        Assert.Equal([names[1], names[3], names[4]], names.Where(name => File.Exists(Path.Combine(LogFolder, name))));
    }

    [Fact]
    public void The_last_file_is_the_one_of_the_latest_date()
    {
        Assert.Equal("", VQ_LogFile.Instance.GetLastLogFileName());
        Directory.CreateDirectory(LogFolder);
        VQ_LogFile.Instance.Save(LogFolder);
        // As text, 2099_1_9 would sort after 2099_1_10 and zzz after both, so the names have to be
        // compared as dates.
        foreach (string name in new[] { "2099_1_9.log", "2099_1_10.log", "zzz.log" })
            File.WriteAllText(Path.Combine(LogFolder, name), "");
        Assert.EndsWith("2099_1_10.log", VQ_LogFile.Instance.GetLastLogFileName());
    }

    [Fact]
    public void A_folder_that_cannot_be_made_is_one_report()
    {
        // A file with the folder's name keeps the folder from being created.
        File.WriteAllText(LogFolder, "in the way");
        VQ_LogFile.Instance.Save(LogFolder);
        // The report may come with a delay, so it is awaited. The lines logged after it must not
        // repeat the failure.
        SpinWait.SpinUntil(() => Log.Count > 0, 60_000);
        for (int i = 0; i < 5; i++)
        {
            DebugLog.Info("more");
            Thread.Sleep(10);
        }
        Assert.Single(Log, line => line.Kind == LogKind.Exception);
    }

    [Fact]
    public void Lines_are_on_the_disk_before_the_program_ends()
    {
        VQ_LogFile.Instance.Save(LogFolder);
        DebugLog.Info("now");
        // The host is still running here, so this passes only if lines are flushed without waiting
        // for the end.
        Assert.True(SpinWait.SpinUntil(() => File.Exists(Today) && ReadOpen(Today).EndsWith("now\n"), 60_000));
    }
}
