/*
 * Measures how long a frame takes when it logs one line while eight threads keep logging in
 * bursts. Each benchmark has its own setup, which passes Start the way to attach its log writer;
 * the measured code is the same for both. All threads count their lines in logged, and End
 * compares that count with the lines found in the files.
 */
using System.Diagnostics;
using BenchmarkDotNet.Attributes;
using Stage;
using VQEngine.Logger;

namespace Bench;

/// <summary>
/// A frame that logs a line while eight threads log as well: into the day's file, and as the peer into a file that each
/// writes itself under a lock. The end of each run prints the lines that are missing from the file, and the slowest
/// frames.
/// </summary>
public class LogFromThreads
{
    private const int Threads = 8;
    private const int LinesPerBurst = 20;
    private const string Line = "a line of ordinary length that tells how far a download has come";

    private readonly List<double> frames = [];
    private string folder = "";
    private StageHost host = null!;
    private StreamWriter? peer;
    private Thread[] writers = [];
    /// <summary>
    /// Volatile, so that the writers see the change made by End and leave their loops.
    /// </summary>
    private volatile bool isRunning;
    private long logged;

    [GlobalSetup(Target = nameof(DayFile))]
    public void StartDayFile() => Start(() => VQ_LogFile.GetInstance().Save(folder));

    [GlobalSetup(Target = nameof(LockedWriter))]
    public void StartLockedWriter() =>
        Start(() =>
        {
            // The peer must exist before the handler is attached, because WriteLocked locks on it.
            // AutoFlush passes each line on to the file within the lock.
            peer = new(Path.Combine(folder, "peer.log")) { AutoFlush = true };
            DebugLog.Received += WriteLocked;
        });

    private void WriteLocked(string text, string trace, LogKind kind)
    {
        lock (peer!)
            peer.WriteLine(text);
    }

    private void Start(Action listen)
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        host = new StageHost(new HostOptions(folder, Path.Combine(folder, "data")) { Step = 0.02f });
        // Listening starts before the first writer does; otherwise lines would be counted that no
        // file could receive.
        listen();
        isRunning = true;
        writers = [.. Enumerable.Range(0, Threads).Select(_ => new Thread(LogInBursts))];
        foreach (Thread writer in writers)
            writer.Start();
    }

    private void LogInBursts()
    {
        while (isRunning)
        {
            for (int i = 0; i < LinesPerBurst; i++)
                Log();
            Thread.Sleep(1);
        }
    }

    private void Log()
    {
        DebugLog.Info(Line);
        Interlocked.Increment(ref logged);
    }

    [Benchmark]
    public void DayFile() => Frame();

    [Benchmark(Baseline = true)]
    public void LockedWriter() => Frame();

    private void Frame()
    {
        long begin = Stopwatch.GetTimestamp();
        Log();
        host.Step();
        // Only the benchmark's thread adds here, so the list needs no lock.
        frames.Add(Stopwatch.GetElapsedTime(begin).TotalMilliseconds);
    }

    [GlobalCleanup]
    public void End()
    {
        // The writers are joined first so that the count is final, and the outputs are closed
        // before the files are read.
        isRunning = false;
        foreach (Thread writer in writers)
            writer.Join();
        host.Dispose();
        // Does nothing after the DayFile run, which never attached this handler.
        DebugLog.Received -= WriteLocked;
        peer?.Dispose();

        // Only lines equal to the whole text count, so anything else in the files is ignored.
        long written = Directory
            .GetFiles(folder, "*.log")
            .Sum(file => File.ReadLines(file).LongCount(line => line == Line));
        // Sorting puts the slowest last: of 5,000 frames, index 4995 is printed as the one in
        // 1000.
        frames.Sort();
        Console.WriteLine(
            $"// Lost {logged - written} of {logged} lines. One frame in 1000 took {frames[frames.Count * 999 / 1000]:0.000} ms, the slowest {frames[^1]:0.0} ms."
        );
        Directory.Delete(folder, true);
    }
}
