using System.Collections;
using System.Collections.Concurrent;

namespace VQ.Manager;

/// <summary>The two ways in which the update uses the worker pool. Main thread.</summary>
internal static class PoolWork
{
    /// <summary>
    /// Does the same with many items, in their order, on all places of the pool. The pool gives out its places only
    /// once a second, so each place goes on with the next item by itself.
    /// </summary>
    public static void Share<T>(IEnumerable<T> items, Action<T> work)
    {
        ConcurrentQueue<T> waiting = new(items);
        VQ_LoomManager loom = VQ_LoomManager.GetInstance();
        for (int places = Math.Min(waiting.Count, Math.Max(1, VQ_LoomManager.S_MaxThreads)); places > 0; places--)
            loom.AddAsyncTask(() =>
            {
                while (waiting.TryDequeue(out T? item))
                    work(item);
            });
        loom.RunTasks();
    }

    /// <summary>
    /// Runs on a worker while the routine waits frame by frame; an error there is logged and ends the wait too.
    /// </summary>
    public static IEnumerator Await(Action work)
    {
        bool done = false;
        VQ_LoomManager loom = VQ_LoomManager.GetInstance();
        loom.AddAsyncTask(() =>
        {
            DebugLog.Guard(work);
            loom.QueueOnMainThread(() => done = true);
        });
        loom.RunTasks();
        while (!done)
            yield return new WaitForEndOfFrame();
    }
}
