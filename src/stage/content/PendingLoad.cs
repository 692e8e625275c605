namespace Stage.Content;

/// <summary>A load in two halves: reading and decoding on a worker, finishing on the main thread. Asking for the result before it
/// is done finishes it at once; a load that failed gives its error there.</summary>
public abstract class PendingLoad<T> : AsyncOperation
{
    /// <summary>Main thread only.</summary>
    public abstract T Result { get; }
    public abstract bool Failed { get; }
}

/// <summary>Starts loads and finishes them within a time budget a frame.</summary>
public sealed class LoadQueue
{
    private readonly Queue<Action> ready = new();
    private readonly Lock gate = new();

    /// <summary>Milliseconds a frame for the second halves.</summary>
    public double Budget { get; set; } = 4;

    /// <param name="read">Runs on any thread and never waits for the main one.</param>
    /// <param name="finish">Runs on the main thread.</param>
    public PendingLoad<T> Start<TRead, T>(Func<TRead> read, Func<TRead, T> finish)
    {
        Load<TRead, T> load = new(read, finish);
        IDisposable work = StageHost.Current.Work.Begin();
        load.Reading = Task.Run(() =>
        {
            try { return read(); }
            finally
            {
                lock (gate) ready.Enqueue(load.Finish);
                work.Dispose();
            }
        });
        return load;
    }

    /// <summary>A load that is done already.</summary>
    public static PendingLoad<T> Done<T>(T result) { Load<T, T> load = new(() => result, r => r) { Reading = Task.FromResult(result) }; load.Finish(); return load; }

    internal void Run()
    {
        long end = System.Diagnostics.Stopwatch.GetTimestamp() + (long)(Budget / 1000 * System.Diagnostics.Stopwatch.Frequency);
        do
        {
            Action? next;
            lock (gate) if (!ready.TryDequeue(out next)) return;
            DebugLog.Guard(next);
        }
        while (System.Diagnostics.Stopwatch.GetTimestamp() < end);
    }

    private sealed class Load<TRead, T>(Func<TRead> read, Func<TRead, T> finish) : PendingLoad<T>
    {
        private T result = default!;
        private Exception? error;

        public Task<TRead> Reading = null!;
        public Func<TRead> Read => read;

        public override bool Failed { get { Finish(); return error is not null; } }

        public override T Result
        {
            get
            {
                Finish();
                if (error is not null) System.Runtime.ExceptionServices.ExceptionDispatchInfo.Throw(error);
                return result;
            }
        }

        public void Finish()
        {
            if (IsDone) return;
            try { result = finish(Reading.GetAwaiter().GetResult()); }
            catch (Exception e) { error = e; }
            Complete();
        }
    }
}
