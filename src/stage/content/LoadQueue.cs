using System.Collections.Concurrent;
using System.Diagnostics;
using System.Runtime.ExceptionServices;
using Stage.Profiling;

namespace Stage.Content;

/// <summary>
/// Starts loads in the background and finishes them on the main thread, within a time budget for each frame.
/// </summary>
public sealed class LoadQueue
{
    private readonly ConcurrentQueue<(AsyncOperation Load, Action Finish)> arrived = new();
    private readonly PriorityQueue<Action, (long Rank, long Arrival)> ready = new();
    private long arrivals;

    /// <summary>
    /// The milliseconds per frame for finishing loads. A stepped clock ignores the budget, so that runs are
    /// deterministic.
    /// </summary>
    public double Budget { get; set; } = 4;

    /// <param name="read">Runs on any thread and never waits for the main one.</param>
    /// <param name="finish">Runs on the main thread.</param>
    /// <param name="kind">With the name, what <see cref="SlowFrames"/> calls this load.</param>
    public PendingLoad<T> Start<TRead, T>(
        Func<TRead> read,
        Func<TRead, T> finish,
        string kind = "load",
        string name = ""
    )
    {
        // The first thread that needs the data reads it, so the main thread never waits for a worker that has not
        // started.
        Lazy<TRead> reading = new(read);
        Load<T> load = new(() =>
        {
            using var _ = SlowFrames.Measure(kind, name);
            return finish(reading.Value);
        });
        IDisposable work = StageHost.Current.Work.Begin();
        ThreadPool.QueueUserWorkItem(state =>
        {
            try
            {
                _ = reading.Value;
            }
            catch (Exception)
            { /* It comes again with the second half. */
            }
            arrived.Enqueue((load, load.Finish));
            work.Dispose();
        });
        return load;
    }

    /// <summary>Returns a completed load.</summary>
    public static PendingLoad<T> Done<T>(T result)
    {
        Load<T> load = new(() => result);
        load.Finish();
        return load;
    }

    internal void Run()
    {
        StageHost.Current.Work.WaitIfStepped(); // for loads that began earlier in this frame
        while (arrived.TryDequeue(out var next))
            ready.Enqueue(next.Finish, (-(long)next.Load.Priority, arrivals++));
        long began = Stopwatch.GetTimestamp();
        while (ready.TryDequeue(out Action? finish, out _))
        {
            finish();
            if (StageHost.Current.Clock.Step is null && Stopwatch.GetElapsedTime(began).TotalMilliseconds >= Budget)
                return;
        }
    }

    private sealed class Load<T>(Func<T> make) : PendingLoad<T>
    {
        private Func<T>? make = make;
        private T result = default!;
        private ExceptionDispatchInfo? error;

        public override bool Failed
        {
            get
            {
                Finish();
                return error is not null;
            }
        }

        public override T Result
        {
            get
            {
                if (Failed)
                    error!.Throw();
                return result;
            }
        }

        public void Finish()
        {
            if (make is not { } once)
                return;
            make = null; // and with it what was read
            try
            {
                result = once();
            }
            catch (Exception failure)
            {
                error = ExceptionDispatchInfo.Capture(failure);
            }
            Complete();
        }
    }
}
