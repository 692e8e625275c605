using System.Collections.Concurrent;

namespace Stage;

/// <summary>Runs actions on the main thread, in the order they were queued. Queueing works from any thread.</summary>
public sealed class MainThreadQueue(WorkInFlight work)
{
    private readonly ConcurrentQueue<Action> waiting = new();

    public bool IsEmpty => waiting.IsEmpty;

    public void Post(Action action)
    {
        waiting.Enqueue(action);
        work.Wake();
    }

    /// <summary>Runs the actions queued so far. Actions that they post run in the next frame.</summary>
    public void Run()
    {
        for (int left = waiting.Count; left > 0 && waiting.TryDequeue(out var action); left--)
            DebugLog.Guard(action);
    }
}
