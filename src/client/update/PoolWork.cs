using System.Collections;
using System.Collections.Concurrent;

namespace VQ.Manager;

/// <summary>Runs the update's work on the worker pool. Call these methods on the main thread.</summary>
internal static class PoolWork
{
    /// <summary>
    /// Processes the items in order on all of the pool's threads. The pool starts tasks only once a second, so each
    /// task takes further items from a shared queue.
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

    /// <summary>Starts short work at once, even while the pool is full of long tasks.</summary>
    public static void Begin(Action work)
    {
        IDisposable open = StageHost.Current.Work.Begin();
        ThreadPool.QueueUserWorkItem(_ =>
        {
            using (open)
                DebugLog.Guard(work);
        });
    }

    /// <summary>
    /// Runs the work on a worker thread while the coroutine waits. An exception is logged and also ends the wait.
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
