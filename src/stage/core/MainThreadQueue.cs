using System.Collections.Concurrent;

namespace Stage;

/// <summary>Runs actions on the main thread, in the order they were queued. Queueing works from any thread.</summary>
public sealed class MainThreadQueue
{
    private readonly ConcurrentQueue<Action> waiting = new();

    public bool IsEmpty => waiting.IsEmpty;
    public void Post(Action action) => waiting.Enqueue(action);

    /// <summary>Runs what waits now; what those actions post runs in the next frame.</summary>
    public void Run()
    {
        for (int left = waiting.Count; left > 0 && waiting.TryDequeue(out var action); left--)
            DebugLog.Guard(action);
    }
}

/// <summary>Counts work on other threads whose result the main thread waits for. A stepped host does not let game time pass meanwhile.</summary>
public sealed class WorkInFlight
{
    private int count;

    public int Count => Volatile.Read(ref count);

    /// <summary>Dispose the result when the work has posted its answer.</summary>
    public IDisposable Begin() { Interlocked.Increment(ref count); return new Ticket(this); }

    private sealed class Ticket(WorkInFlight work) : IDisposable
    {
        private WorkInFlight? work = work;
        public void Dispose() { if (Interlocked.Exchange(ref work, null) is { } open) Interlocked.Decrement(ref open.count); }
    }
}
