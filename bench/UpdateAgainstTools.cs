/*
 * Times verifying, downloading and unpacking against md5sum, curl and unzip, with a content server
 * in the same process. Offer writes test files and describes them as download tasks; Check, Fetch
 * and Unpack drive the program's code, and Await steps the host until it reports its end. Compare
 * alternates that work with a shell command and prints both results. The files live below one
 * temporary folder: "served" is the source and "out" the target, emptied before each timing.
 */
using System.Diagnostics;
using SampleServer;
using Stage;
using VQ.IO;
using VQ.Manager;

namespace Bench;

/// <summary>
/// The update's three heavy phases, each in turns with the usual tool on the same files. Frames run meanwhile, as in
/// the program. Prints the best and the median of the turns: the tools are processes, which a benchmark runner cannot
/// put in turns.
/// </summary>
internal sealed class UpdateAgainstTools : IDisposable
{
    private const int Turns = 7;
    private const int Megabyte = 1 << 20;

    private readonly string folder = Directory.CreateTempSubdirectory("update-bench-").FullName;
    private readonly StageHost host;
    private readonly ContentServer server;
    private readonly Random random = new(1);

    private UpdateAgainstTools()
    {
        host = new(new(Directory.CreateDirectory(folder + "/content").FullName, folder + "/data"));
        server = new(folder);
        VQ_LoomManager.GetInstance().Init();
        VQ_LoomManager.S_MaxThreads = Environment.ProcessorCount;
    }

    private static string Cores => $"-P {Environment.ProcessorCount}";
    private string Out => folder + "/out";

    /// <summary>
    /// Memory goes first because the peak of a process only rises: after the bigger phases it would
    /// show their use and not its own.
    /// </summary>
    public static void Run()
    {
        using UpdateAgainstTools bench = new();
        bench.Memory(64);
        bench.Memory(1024);
        bench.Verify(4000, 128 << 10);
        bench.Verify(16, 32 * Megabyte);
        bench.Download(4, 128 * Megabyte);
        bench.Download(2000, 64 << 10);
        bench.Extract(16, 400, 64 << 10);
    }

    /// <summary>
    /// The tool gets about four batches of files per core. With 8 cores, 4000 files make 4000 / 8 /
    /// 4 = 125 for each md5sum; 16 files would make 0, which Max raises to 1.
    /// </summary>
    private void Verify(int count, int size)
    {
        List<VQ_DonwloadInfo> files = Offer(count, size);
        Compare(
            $"verify {count} x {size >> 10} KB",
            () => Check(files, folder + "/served"),
            $"cd served && ls | xargs {Cores} -n {Math.Max(1, count / Environment.ProcessorCount / 4)} md5sum > /dev/null"
        );
    }

    /// <summary>
    /// curl expands the range itself: for 4 files it asks for 0 to 3 and puts the current number in
    /// place of #1.
    /// </summary>
    private void Download(int count, int size)
    {
        List<VQ_DonwloadInfo> files = Offer(count, size);
        Compare(
            $"download {count} x {size >> 10} KB",
            () => Fetch(files),
            $"curl -sf --noproxy '*' '{server.Address}/served/[0-{count - 1}]' -o 'out/#1'"
        );
    }

    /// <summary>
    /// The archives hold the same files, each under a folder with the archive's number, so that
    /// unpacking them side by side into one target doesn't make them overwrite each other.
    /// </summary>
    private void Extract(int archives, int count, int size)
    {
        Offer(count, size);
        string[] zips = [.. Enumerable.Range(0, archives).Select(i => $"{folder}/{i}.zip")];
        string[] files = Directory.GetFiles(folder + "/served");
        Parallel.For(
            0,
            archives,
            i => Native_Zip.ZipFileList(zips[i], files, [.. files.Select(file => $"{i}/{Path.GetFileName(file)}")], 6)
        );
        Compare(
            $"extract {archives} x {count} x {size >> 10} KB",
            () => Unpack(zips),
            $"ls *.zip | xargs {Cores} -n 1 unzip -qo -d out"
        );
    }

    /// <summary>
    /// One archive of one file goes through all phases; run from small to large, the peak shows whether size matters.
    /// </summary>
    private void Memory(int megabytes)
    {
        List<VQ_DonwloadInfo> files = Offer(1, megabytes * Megabyte);
        string served = folder + "/served/0";
        // The archive is written under the name of the file it packs, so the size and MD5 from
        // Offer no longer hold and are taken again; otherwise the check would be made against the
        // old content.
        Native_Zip.ZipFileList(served, [served], ["large"], 0);
        (files[0].Size, files[0].MD5) = (new FileInfo(served).Length, Md5Checker.GetMD5(served));
        // The time is dropped; Time is used here because it empties the target first.
        Time(() =>
        {
            Fetch(files);
            Check(files, Out);
            Unpack([Out + "/0"]);
        });
        Console.WriteLine(
            $"peak memory after {megabytes} MB: {Process.GetCurrentProcess().PeakWorkingSet64 / Megabyte} MB"
        );
    }

    /// <summary>Files that compress to about half.</summary>
    private List<VQ_DonwloadInfo> Offer(int count, int size)
    {
        string served = Fresh(folder + "/served");
        // One block of at most 1 MiB is repeated until the size is reached, so 128 MiB take 128
        // writes of the same block. Only whole blocks are written: a size above 1 MiB must be a
        // multiple of it, or the file would be longer than the Size given below.
        byte[] block = new byte[Math.Min(size, Megabyte)];
        byte[] alphabet = [.. "0123456789abcdef"u8];
        return
        [
            .. Enumerable
                .Range(0, count)
                .Select(i =>
                {
                    // Sixteen equally likely letters carry 4 bits in each byte of 8, hence the
                    // half.
                    random.GetItems(alphabet, block.AsSpan());
                    using (FileStream file = File.Create($"{served}/{i}"))
                        for (int at = 0; at < size; at += block.Length)
                            file.Write(block);
                    return new VQ_DonwloadInfo
                    {
                        FileName = $"{i}",
                        Size = size,
                        MD5 = Md5Checker.GetMD5($"{served}/{i}"),
                        RemoteRootPath = "served",
                    };
                }),
        ];
    }

    /// <summary>
    /// Handlers are added and not removed here, so the engine is torn down and asked for anew
    /// before anything subscribes. Files are looked for below root: "served" to verify finished
    /// files, Out to find what a download still lacks. The engine is returned so that Fetch can go
    /// on with its result.
    /// </summary>
    private VQ_HttpDownloadManager Check(List<VQ_DonwloadInfo> files, string root)
    {
        VQ_HttpDownloadManager.GetInstance().Destory();
        VQ_HttpDownloadManager engine = VQ_HttpDownloadManager.GetInstance();
        engine.ResetState();
        engine.AddCDN(server.Address);
        foreach (VQ_DonwloadInfo file in files)
            file.SaveRootPath = root;
        engine.AddTasks(files);
        Await(done => engine.VerifyFinishEvent += done, engine.StartTasks);
        return engine;
    }

    /// <summary>
    /// The download builds on the check before it. Time has emptied Out, so the check finds no file
    /// there and the whole set is fetched.
    /// </summary>
    private void Fetch(List<VQ_DonwloadInfo> files)
    {
        VQ_HttpDownloadManager engine = Check(files, Out);
        Await(done => engine.DownloadFinishEvent += done, engine.StartDownload);
    }

    private void Unpack(string[] zips) =>
        Await(done =>
            VQ_Zip.AsyncUnZip(
                zips,
                Out,
                progress =>
                {
                    // Progress is reported many times, and only exactly 1 counts as the end.
                    if (progress == 1f)
                        done();
                },
                null,
                zip => throw new IOException(zip),
                true,
                null
            )
        );

    /// <summary>
    /// Subscribes before it starts, so that an end reported at once isn't missed. Unpacking passes
    /// no start, since the call in listen already begins the work. Frames run about 2 ms apart, so
    /// a figure can be late by about that much. There is no time limit: without a report the loop
    /// goes on.
    /// </summary>
    private void Await(Action<Action> listen, Action? start = null)
    {
        bool isDone = false;
        listen(() => isDone = true);
        start?.Invoke();
        for (; !isDone; Thread.Sleep(2))
            host.Step();
    }

    /// <summary>
    /// Taking turns spreads a slow spell of the machine over both sides. After sorting, index 0 is
    /// the best and index 7 / 2 = 3 the median.
    /// </summary>
    private void Compare(string what, Action ours, string tool)
    {
        List<double> ourTimes = [];
        List<double> toolTimes = [];
        for (int turn = 0; turn < Turns; turn++)
        {
            ourTimes.Add(Time(ours));
            toolTimes.Add(Time(() => Shell(tool)));
        }
        ourTimes.Sort();
        toolTimes.Sort();
        Console.WriteLine(
            $"{what}: ours {ourTimes[0]:0} ms (middle {ourTimes[Turns / 2]:0}), tool {toolTimes[0]:0} ms (middle {toolTimes[Turns / 2]:0})"
        );
    }

    private double Time(Action work)
    {
        // Emptied before the clock starts, so that deleting the last turn's output isn't counted.
        Fresh(Out);
        long start = Stopwatch.GetTimestamp();
        work();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    private void Shell(string command)
    {
        using Process shell = Process.Start(new ProcessStartInfo("sh", ["-c", command]) { WorkingDirectory = folder })!;
        shell.WaitForExit();
        // The status is that of the last command in a pipe; xargs reports a failure of the tools
        // it ran, so a broken turn stops the run and doesn't pass for a fast one.
        if (shell.ExitCode != 0)
            throw new InvalidOperationException($"{command} ended with {shell.ExitCode}");
    }

    private static string Fresh(string path)
    {
        if (Directory.Exists(path))
            Directory.Delete(path, true);
        return Directory.CreateDirectory(path).FullName;
    }

    public void Dispose()
    {
        // The folder goes last, after the server and the host that work in it.
        server.Dispose();
        host.Dispose();
        Directory.Delete(folder, true);
    }
}
