using System.Collections;

namespace VQ.Manager;

/// <summary>
/// Runs a bounded number of actions on worker threads, and brings actions from any thread back to the main one.
/// </summary>
public sealed partial class VQ_LoomManager : VQ_Singleton<VQ_LoomManager>
{
    /// <summary>Most actions that run at once. The update's extraction sets it, and nothing sets it back.</summary>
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

    /// <summary>Joins the frame; once, on the main thread, before any worker runs.</summary>
    public void Init()
    {
        // Actions here may block. With the pool's own minimum they would hold up everything else that waits for a
        // thread.
        ThreadPool.GetMinThreads(out int workers, out int ports);
        ThreadPool.SetMinThreads(Math.Max(workers, 3 * Environment.ProcessorCount + 8), ports);
        VQ_UpdateManager.GetInstance().OnUpdate += OnUpdate;
    }

    /// <summary>Blocks the caller while the pool is full.</summary>
    /// <returns>Always none: the thread belongs to the pool.</returns>
    public Thread? RunAsync(Action action)
    {
        while (IsFull)
            Thread.Sleep(1);
        Start(action);
        return null;
    }

    private static void Start(Action action)
    {
        IDisposable work = StageHost.Current.Work.Begin(); // fails once the host has ended, and must not keep a place then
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

    /// <summary>Keeps the action until <see cref="RunTasks"/>. Main thread.</summary>
    public void AddAsyncTask(Action a) => _WaitExeQueue.Enqueue(a);

    /// <summary>
    /// Hands what was added to the workers, over several frames when there are more actions than places.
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
            while (IsFull)
                yield return new WaitForSeconds(1f);
            Start(task);
        }
    }

    public void SetMaxThreadCount(int count) => S_MaxThreads = count;

    /// <summary>Runs what waits for the main thread; what those actions queue runs in the next frame.</summary>
    private void OnUpdate()
    {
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
