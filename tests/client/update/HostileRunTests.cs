using System.Diagnostics;
using System.Text;
using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>
/// The real program in a process of its own, with scripts that run all later rounds and quit, and a player who agrees
/// to everything.
/// </summary>
public sealed class HostileRunTests() : UpdateTest(("scripts/Logic/GameMain.lua", Rounds))
{
    private const string Rounds = """
        GameMain = {}
        function GameMain.StartUp()
            local update = VQ.Manager.VQ_DownloadManager.GetInstance()
            update.OnDownloadSizeSuccess = update.OnDownloadSizeSuccess + function() update:OnUpdateFileDownBegin() end
            update.OnDownloadSizeFailure = update.OnDownloadSizeFailure + function() update:OnUpdateMainEnd() end
            update.OnFileDownloadFailure = update.OnFileDownloadFailure + function() update:OnUpdateFileDownTryAgain() end
            local function after(round)
                if round < update:GetUpdateCountMax() then update:OnUpdateMainBegin(round + 1) else print('> whole') Stage.Application.Quit() end
            end
            update.OnUpdateFinish = update.OnUpdateFinish + after
            after(1)
        end
        """;

    /// <summary>Log lines that start a phase in which a kill could corrupt data.</summary>
    private static readonly string[] Milestones =
    [
        "FixRes = 1",
        "fileMap.Count",
        "Start Downloading",
        "Extract version",
        "ZipFile.Delete",
        "isNeedWrite",
        "writeFileName",
    ];

    /// <summary>
    /// Faults of the server, and how often each comes among a hundred requests for files. Time limits are real, so
    /// stalls are rare.
    /// </summary>
    private static readonly Fault[] Odds =
    [
        .. new[] { Fault.Cut, Fault.IgnoreRange, Fault.NoLength, Fault.CutWithoutLength }.SelectMany(fault =>
            Enumerable.Repeat(fault, 10)
        ),
        .. new[] { Fault.WrongBytes, Fault.NotFound, Fault.BadRange, Fault.Broken, Fault.Page }.SelectMany(fault =>
            Enumerable.Repeat(fault, 5)
        ),
        Fault.Stall,
        Fault.Silence,
        .. Enumerable.Repeat(Fault.None, 33),
    ];

    /// <summary>What the data folder has to hold in the end.</summary>
    private readonly SortedDictionary<string, string> expected = new(StringComparer.Ordinal);

    public static TheoryData<int> Seeds =>
        [.. Enumerable.Range(1, Environment.GetEnvironmentVariable("LONG_TESTS") is null ? 3 : 24)];

    [Theory]
    [MemberData(nameof(Seeds))]
    public void Killed_again_and_again_before_a_hostile_server_the_program_ends_up_with_the_servers_content(int seed)
    {
        Random random = new(seed);
        Random serverRandom = new(seed);
        int hotCount = 1 + seed % 3;
        Offer(hotCount);
        Server.Settings(2, hotCount, seed % 2 == 0 ? $"{Server.Address}, {Server.Address}/." : null, timeout: 1);
        Action? asked = null;
        Server.Misbehave = request =>
        {
            asked?.Invoke();
            Fault fault;
            lock (serverRandom)
                fault = Odds[serverRandom.Next(Odds.Length)];
            // Configuration files have no checksum, and a truncated one can look complete.
            if (fault == Fault.CutWithoutLength && request.Path.EndsWith(".yaml"))
                return Fault.None;
            bool isText = Path.GetExtension(request.Path) is ".txt" or ".bak" or ".yaml";
            return isText && fault is Fault.WrongBytes or Fault.Stall or Fault.Silence ? Fault.None : fault;
        };

        for (int kills = 0; kills < 3; kills++)
        {
            using ManualResetEventSlim due = new();
            int left = random.Next(1, 40);
            asked = () =>
            {
                if (Interlocked.Decrement(ref left) == 0)
                    due.Set();
            };
            using Process program = Launch(line =>
            {
                if (Milestones.Any(line.Contains) && Interlocked.Add(ref left, -3) <= 0)
                    due.Set();
            });
            SpinWait.SpinUntil(() => due.IsSet || program.HasExited, 60_000);
            Thread.Sleep(random.Next(10));
            program.Kill();
            program.WaitForExit();
            asked = null;
        }
        StringBuilder log = new();
        for (int starts = 0; starts < 3 && !log.ToString().Contains("> whole"); starts++)
            Finish(Launch(line => log.AppendLine(line)));
        Assert.True(log.ToString().Contains("> whole"), log.ToString());
        AssertHoldsTheServersContent(Data);
    }

    [Fact]
    public void A_full_disk_is_told_and_once_there_is_room_the_update_goes_on()
    {
        using (Process probe = Process.Start("sh", ["-c", $"unshare -rm mount -t tmpfs none '{Folder}' 2>/dev/null"]))
        {
            probe.WaitForExit();
            Assert.SkipWhen(probe.ExitCode != 0, "This machine lets no process have a small disk of its own.");
        }
        Offer(1);
        StringBuilder log = new();
        string steps = $"""
            cd '{Folder}' && cp -r data first && mount -t tmpfs -o size=1m none data && cp -r first/* data &&
            "$@" --frames 400 && echo ROOM && mount -o remount,size=64m data && cp -r first/* data && "$@" && cp -r data/hostdata result
            """;
        Finish(Launch(line => log.AppendLine(line), "unshare", "-rm", "sh", "-c", steps, "sh"));
        Assert.True(
            Regex.IsMatch(
                log.ToString(),
                "(?s)No space left on device.*热更下载失败,手动重试.*Game_ShowSpaceInsuffcientTips.*ROOM.*> whole"
            ),
            log.ToString()
        );
        Assert.DoesNotContain("> whole", log.ToString().Split("ROOM")[0]);
        AssertHoldsTheServersContent(Folder + "/result/");
    }

    private void Offer(int hotCount)
    {
        int seed = 0;
        string File(int version, string name, int size, int batch)
        {
            byte[] content = UpdateServer.Noise(size, ++seed);
            expected[name] = UpdateServer.Md5(content);
            return Server.Entry(version, name, content, batch);
        }
        string Zip(int version, string name, string folder, int batch)
        {
            (string Name, string Text)[] files =
            [
                .. Enumerable
                    .Range(0, 60)
                    .Select(i => ($"{folder}/{i}.dat", Convert.ToHexString(UpdateServer.Noise(2000, ++seed)))),
            ];
            foreach (var (file, text) in files)
                expected[file] = UpdateServer.Md5(Encoding.UTF8.GetBytes(text));
            return Server.Zip(version, name, batch, files);
        }
        string[] blocks =
        [
            File(1, "Res/a.bin", 1_500_000, 1)
                + File(1, "empty.bin", 0, 1)
                + File(1, "Res/b.bin", 300_000, 2)
                + Zip(1, "Res/0_base.zip", "Base", 1)
                + Zip(1, "Res/more.zip", "More", 2),
            File(2, "Res/a.bin", 1_200_000, 1) + File(2, "Base/7.dat", 100, 1) + Zip(2, "Res/new.zip", "New", 1),
        ];
        string play = File(1, "Play/p.bin", 200_000, 3) + Zip(1, "Play/p.zip", "Play/all", 3);
        Server.Offer(blocks, play, hotCount);
        expected["update.txt"] = UpdateServer.Md5(
            System.IO.File.ReadAllBytes($"{Folder}/server/{UpdateServer.Root}/2/update.txt")
        );
        expected["SubUpdate.txt"] = UpdateServer.Md5(Encoding.UTF8.GetBytes("#version1.0.0.1\n" + play));
    }

    private void AssertHoldsTheServersContent(string data) =>
        Assert.Equal(
            expected.Select(file => $"{file.Key} {file.Value}"),
            FilesOf(data).Select(name => $"{name} {UpdateServer.Md5(File.ReadAllBytes(data + name))}")
        );

    /// <param name="before">The command that runs the program.</param>
    private Process Launch(Action<string> heard, params string[] before)
    {
        PointAtServer(Host.Options.Data);
        // Both "OK" and "Try again" lie under this point.
        File.WriteAllLines(Folder + "/taps", Enumerable.Range(1, 3000).Select(second => $"{second} click 706,245"));
        string[] words =
        [
            .. before,
            Path.Combine(AppContext.BaseDirectory, "Player"),
            "--content",
            Host.Options.Content,
            "--data",
            Host.Options.Data,
            "--headless",
            "--log",
            "--step",
            "0.25",
            "--frames",
            "12000",
            "--input",
            Folder + "/taps",
        ];
        Process program = Process.Start(new ProcessStartInfo(words[0], words[1..]) { RedirectStandardOutput = true })!;
        program.OutputDataReceived += (_, line) =>
        {
            if (line.Data is not null)
                heard(line.Data);
        };
        program.BeginOutputReadLine();
        return program;
    }

    private static void Finish(Process program)
    {
        using (program)
        {
            if (!program.WaitForExit(120_000))
                program.Kill(true);
            program.WaitForExit();
            Assert.Equal(0, program.ExitCode);
        }
    }
}
