/*
 * Times the phases of a start by waiting for known lines in the program's output, and sets beside
 * each phase a small piece of work of the same kind. Run plays once with scripted clicks to fill a
 * temporary data folder, then seven times on that folder without them. After each of these starts
 * it runs the peers of the phases. The medians come out as rows of a table.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using SampleServer;
using SkiaSharp;

namespace Bench;

/// <summary>
/// A second start of ./play up to the town, by the lines of its log. After each start the work is timed that no client
/// could do without. Run it from the project's root, with a screen.
/// </summary>
internal static class StartToTown
{
    /// <summary>
    /// Odd, so that the middle one of the sorted figures is the median: index 7 / 2 = 3, the fourth
    /// of seven.
    /// </summary>
    private const int Rounds = 7;
    private const string Work = "out/play/sample";
    private const string FirstSteps = "0 click Messagebox/Image/BtnOk\n0 click Form/Enter\n";

    /// <param name="End">The line of the log that ends it.</param>
    private sealed record Phase(string Name, string End, string PeerName, Action Peer);

    /// <summary>
    /// Play and the peers use paths relative to the current folder, so both depend on where this
    /// was started.
    /// </summary>
    public static void Run()
    {
        string folder = Directory.CreateTempSubdirectory("bench-").FullName;
        string data = folder + "/hostdata";
        File.WriteAllText(folder + "/input", FirstSteps);
        // Its times are dropped. It leaves behind the data that the later starts, and the two
        // peers that read from hostdata, rely on.
        Play(["--data", folder, "--input", folder + "/input"], ["In the town"]);

        using ContentServer server = new(Work + "/published");
        // The phases must stand in the order in which the program prints their End lines. Play
        // reads only forward, so a line placed too late here would already have gone by, and the
        // wait would last until the output ends.
        Phase[] phases =
        [
            new(
                "./play, servers, runtime and window",
                "CG 播放完成回调",
                "start the runtime twice",
                () =>
                {
                    StartRuntime();
                    StartRuntime();
                }
            ),
            new("managers, update window", "OnUpdateMainBegin", "decode its picture", DecodePicture),
            new("update check", "OnUpdateFinish", "four requests", () => Fetch(server)),
            new("archives and scripts", "The game starts", "read the scripts", () => ReadAll(data + "/lua")),
            new(
                "town scene, account",
                "The account is logged in",
                "read all archives",
                () => ReadAll(data + "/AssetArchives")
            ),
            new("connection, people, screens", "In the town", "connect, ask and hear", AskServer),
        ];
        List<(double[] Ours, double[] Peers)> rounds = [];
        for (int i = 0; i < Rounds; i++)
            rounds.Add(
                (
                    Play(["--data", folder], [.. phases.Select(phase => phase.End)]),
                    [.. phases.Select(phase => Time(phase.Peer))]
                )
            );

        for (int i = 0; i < phases.Length; i++)
            Console.WriteLine(
                $"| {phases[i].Name} | {Median(round => round.Ours[i]):0} ms | {Median(round => round.Peers[i]):0.#} ms: {phases[i].PeerName} |"
            );
        // The median of the sums, not the sum of the medians: each round is added up first, so
        // this row need not equal the total of the rows above it.
        Console.WriteLine(
            $"| all | {Median(round => round.Ours.Sum()):0} ms | {Median(round => round.Peers.Sum()):0} ms |"
        );
        Directory.Delete(folder, true);

        double Median(Func<(double[] Ours, double[] Peers), double> figure) =>
            rounds.Select(figure).Order().ElementAt(Rounds / 2);
    }

    /// <summary>Milliseconds from each of these lines to the next, the first from the start.</summary>
    private static double[] Play(string[] options, string[] lines)
    {
        Stopwatch watch = Stopwatch.StartNew();
        using Process program = Process.Start(
            new ProcessStartInfo("./play", ["--log", .. options]) { RedirectStandardOutput = true }
        )!;
        // ConvertAll goes through the lines in order, and each search goes on where the last one
        // stopped reading. Lines in between are skipped. If the output ends first, ReadLine gives
        // null and the run stops with an exception that names the missing line.
        double[] times = Array.ConvertAll(
            lines,
            awaited =>
            {
                while (
                    !(
                        program.StandardOutput.ReadLine()
                        ?? throw new IOException($"The program ended before \"{awaited}\".")
                    ).StartsWith(awaited)
                ) { }
                double time = watch.Elapsed.TotalMilliseconds;
                // Restarting here makes the next figure a distance from this line and not from the
                // start.
                watch.Restart();
                return time;
            }
        );
        // kill sends SIGTERM, which ./play can still answer by cleaning up, whereas Process.Kill
        // would end it at once.
        Process.Start("bash", ["-c", $"kill {program.Id}"]).Dispose();
        // Returns only when the last process holding this output has closed it, so what still
        // writes there has ended before the peers are timed or the next start begins.
        program.StandardOutput.ReadToEnd();
        return times;
    }

    private static double Time(Action work)
    {
        long begin = Stopwatch.GetTimestamp();
        work();
        return Stopwatch.GetElapsedTime(begin).TotalMilliseconds;
    }

    /// <summary>A program that only prints its usage.</summary>
    private static void StartRuntime()
    {
        using Process program = Process.Start(
            new ProcessStartInfo("out/play/programs/SampleServer") { RedirectStandardError = true }
        )!;
        // The wait is part of the figure: it covers the runtime's start and its end. Redirecting
        // the error output keeps the usage text off the screen.
        program.WaitForExit();
    }

    private static void DecodePicture() => SKBitmap.Decode("content/boot/update/UpdateBackground.jpg").Dispose();

    private static void Fetch(ContentServer server)
    {
        using HttpClient client = new();
        // One request after another through one client, each waited for; a failed one throws and
        // ends the run.
        foreach (
            string path in (string[])
                [
                    "config/Application_NFT.yaml",
                    "config/Application.yaml",
                    "1.0.0/Android/1/SubUpdate.txt",
                    "1.0.0/Android/1/update.txt",
                ]
        )
            client.GetStringAsync($"{server.Address}/{path}").Wait();
    }

    private static void ReadAll(string folder)
    {
        foreach (string file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
            File.ReadAllBytes(file);
    }

    /// <summary>
    /// One thread plays both sides. That works because Connect completes against the listener's
    /// queue before AcceptSocket is called, and a kilobyte fits into the socket buffers, so Send
    /// needn't wait for a reader. Port 0 lets the system choose a free one.
    /// </summary>
    private static void AskServer()
    {
        using TcpListener listener = new(IPAddress.Loopback, 0);
        listener.Start();
        using Socket client = new(SocketType.Stream, ProtocolType.Tcp);
        client.Connect(listener.LocalEndpoint);
        using Socket server = listener.AcceptSocket();
        byte[] message = new byte[1024];
        client.Send(message);
        server.Send(message.AsSpan(0, server.Receive(message)));
        client.Receive(message);
    }
}
