/*
 * Measures what a frame costs with repeating timers in the scheduler. Each benchmark has its own
 * setup, which calls Start with a number of timers and an interval; the benchmarks themselves only
 * step the host.
 */
using BenchmarkDotNet.Attributes;
using Stage;
using VQ.Base;

namespace Bench;

/// <summary>
/// A whole frame with 10,000 repeating timers: none due, all due, and beside them a frame without any.
/// </summary>
[MemoryDiagnoser]
public class Timers
{
    private const int Count = 10_000;

    private string folder = "";
    private StageHost host = null!;
    private long runs;

    [GlobalSetup(Target = nameof(NoTimers))]
    public void StartWithout() => Start(0, 0);

    [GlobalSetup(Target = nameof(NoneDue))]
    public void StartWaiting() => Start(Count, int.MaxValue);

    [GlobalSetup(Target = nameof(AllDue))]
    public void StartDue() => Start(Count, 1);

    /// <summary>
    /// A frame advances 0.002 s, so an interval of 1 ms has passed in each frame, while
    /// int.MaxValue ms, almost 25 days, isn't reached.
    /// </summary>
    private void Start(int count, int milliseconds)
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        host = new StageHost(new HostOptions(folder, Path.Combine(folder, "data")) { Step = 0.002f });
        for (int i = 0; i < count; i++)
        {
            // A for loop has one variable for all its passes, so capturing i would give the
            // actions the same closure.
            int own = i; // equal actions would share one task
            VQ_Scheduler.Interval(() => runs += own, milliseconds, 0);
        }
    }

    [Benchmark]
    public void NoTimers() => host.Step();

    [Benchmark]
    public void NoneDue() => host.Step();

    [Benchmark(Baseline = true)]
    public void AllDue() => host.Step();

    [GlobalCleanup]
    public void End()
    {
        host.Dispose();
        Directory.Delete(folder, true);
    }
}
