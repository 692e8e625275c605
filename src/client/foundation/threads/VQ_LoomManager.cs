using System.Collections;

namespace VQ.Manager;

/// <summary>
/// Runs a limited number of actions on worker threads, and dispatches actions from any thread to the main thread.
/// </summary>
public sealed partial class VQ_LoomManager : VQ_Singleton<VQ_LoomManager>
{
    /// <summary>
    /// The maximum number of concurrent actions. The update's extraction changes it, and it is never restored.
    /// </summary>
    [PerHost]
    public static int S_MaxThreads = 8;

    /// <summary>Actions queued on workers or running now.</summary>
    [PerProcess]
    public static int S_NumThreads;

    private readonly record struct DelayedQueueItem(float time, Action action);

    private readonly List<Action> _CurrentActions = [];
    private readonly List<Action> _MainThreadActionList = [];
    private readonly List<DelayedQueueItem> _Delayed = [];
    private readonly List<DelayedQueueItem> _CurrentDelayed = [];
    private readonly Queue<Action> _WaitExeQueue = new();

    private static bool IsFull => Volatile.Read(ref S_NumThreads) >= Math.Max(1, S_MaxThreads);

    /// <summary>Subscribes to the frame update. Call this once, on the main thread, before any worker runs.</summary>
    public void Init()
    {
        // Actions here may block. With the thread pool's default minimum they would starve all other work.
        ThreadPool.GetMinThreads(out int workers, out int ports);
        ThreadPool.SetMinThreads(Math.Max(workers, 3 * Environment.ProcessorCount + 8), ports);
        VQ_UpdateManager.GetInstance().OnUpdate += OnUpdate;
    }

    /// <summary>Runs the action on a worker. Blocks the caller while all workers are busy.</summary>
    /// <returns>Always null: the thread belongs to the pool.</returns>
    public Thread? RunAsync(Action action)
    {
        while (IsFull)
            Thread.Sleep(1);
        Start(action);
        return null;
    }

    private static void Start(Action action)
    {
        // throws once the host has ended, so it must come before a slot is taken
        IDisposable work = StageHost.Current.Work.Begin();
        Interlocked.Increment(ref S_NumThreads);
        ThreadPool.QueueUserWorkItem(_ =>
        {
            try
            {
                action();
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
            finally
            {
                Interlocked.Decrement(ref S_NumThreads);
                work.Dispose();
            }
        });
    }

    public void QueueOnMainThread(Action action) => QueueOnMainThread(action, 0f);

    /// <param name="time">Seconds of game time to wait.</param>
    public void QueueOnMainThread(Action action, float time)
    {
        if (time == 0f)
        {
            lock (_MainThreadActionList)
                _MainThreadActionList.Add(action);
            return;
        }
        lock (_Delayed)
            _Delayed.Add(new(Time.Now + time, action));
    }

    /// <summary>Queues the action until <see cref="RunTasks"/> is called. Main thread only.</summary>
    public void AddAsyncTask(Action a) => _WaitExeQueue.Enqueue(a);

    /// <summary>
    /// Hands the queued actions to the workers, over several frames if there are more actions than free workers.
    /// </summary>
    public void RunTasks()
    {
        if (VQ_UpdateManager.HasInstance)
            VQ_UpdateManager.Instance.StartRoutine(Dispatch());
    }

    private IEnumerator Dispatch()
    {
        Action[] tasks = [.. _WaitExeQueue];
        _WaitExeQueue.Clear();
        foreach (Action task in tasks)
        {
            if (IsFull)
                StageHost.Current.Work.WaitIfStepped(); // or the machine's speed decides when the task starts
            while (IsFull)
                yield return new WaitForRealSeconds(1f); // a paused game still gets its work done
            Start(task);
        }
    }

    public void SetMaxThreadCount(int count) => S_MaxThreads = count;

    /// <summary>Runs the actions queued for the main thread. Actions that they queue run in the next frame.</summary>
    private void OnUpdate()
    {
        StageHost.Current.Work.WaitIfStepped(); // for workers that began earlier in this frame
        TakeWaiting();
        foreach (Action action in _CurrentActions)
            DebugLog.Guard(action);
        _CurrentActions.Clear();

        TakeDue(Time.Now);
        foreach (DelayedQueueItem item in _CurrentDelayed)
            DebugLog.Guard(item.action);
        _CurrentDelayed.Clear();
    }

    private void TakeWaiting()
    {
        lock (_MainThreadActionList)
        {
            _CurrentActions.AddRange(_MainThreadActionList);
            _MainThreadActionList.Clear();
        }
    }

    private void TakeDue(float now)
    {
        lock (_Delayed)
        {
            foreach (DelayedQueueItem item in _Delayed)
                if (item.time <= now)
                    _CurrentDelayed.Add(item);
            foreach (DelayedQueueItem item in _CurrentDelayed)
                _Delayed.Remove(item);
        }
    }
}
