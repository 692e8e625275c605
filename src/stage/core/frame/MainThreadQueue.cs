using System.Collections.Concurrent;

namespace Stage;

/// <summary>Runs actions on the main thread, in the order they were queued. Queueing works from any thread.</summary>
public sealed class MainThreadQueue
{
    private readonly ConcurrentQueue<Action> waiting = new();

    public void Post(Action action) => waiting.Enqueue(action);

    /// <summary>Runs the actions queued so far. Actions that they post run in the next frame.</summary>
    public void Run()
    {
        for (int left = waiting.Count; left > 0 && waiting.TryDequeue(out var action); left--)
            DebugLog.Guard(action);
    }
}
