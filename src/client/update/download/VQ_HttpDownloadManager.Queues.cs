namespace VQ.Manager;

// Downloads the missing files, in one queue or in several parallel ones.
public partial class VQ_HttpDownloadManager
{
    /// <summary>
    /// A queue of files that one worker downloads in order. Pausing releases the worker, and resuming takes a new one.
    /// </summary>
    private sealed class Lane(Queue<VQ_DonwloadInfo> tasks, Action? paused, Action? finished)
    {
        public Queue<VQ_DonwloadInfo> Tasks => tasks;
        public Action? Paused => paused;
        public Action? Finished => finished;
        public bool HasWorker { get; set; }
        public bool ToldPause { get; set; }
    }

    /// <summary>The unfinished queues. This list is also the lock for them and their files.</summary>
    private readonly List<Lane> lanes = [];
    private int _PauseConcurrencyCount;

    /// <summary>The number of queues that <see cref="StartDownloadMultiple"/> uses.</summary>
    public int ConcurrencyCount { get; set; }

    /// <summary>True if a paused download has files left to resume.</summary>
    internal bool HoldsPausedTasks
    {
        get
        {
            lock (lanes)
                return GetDownloadStateE() == DownloadStateE.Pause
                    && (readyQueue.Count > 0 || lanes.Exists(lane => lane.Tasks.Count > 0));
        }
    }

    public void SetConcurrencyCount(int count) => ConcurrencyCount = Math.Max(1, count);

    public void StartDownload()
    {
        if (readyQueue.Count > 0)
        {
            if (passes++ > 0)
                firstServer = (firstServer + 1) % cdnList.Count;
            RunDownloadTaskQueue(new(readyQueue), OnPauseEvent, OnDownloadFinishEvent);
        }
        Begin();
    }

    /// <summary>The first queues get one file more than their share, the last ones what is left.</summary>
    public void StartDownloadMultiple()
    {
        int count = readyQueue.Count;
        int open = Math.Min(count, Math.Max(1, ConcurrencyCount));
        if (count > 0)
            Log.InfoFormat("[ 总任务数 ] {0}", count);
        for (int i = 0; i < open; i++)
        {
            int most = count / open + 1;
            Queue<VQ_DonwloadInfo> queue = new(readyQueue.Skip(i * most).Take(most));
            Log.InfoFormat("[ 添加并发队列 ] 并发号：{0} => 任务数：{1}", i, queue.Count);
            RunDownloadTaskQueue(queue, OnQueuePaused, OnQueueFinished);
        }
        Begin();

        void OnQueueFinished()
        {
            Log.InfoFormat("[ 并发队列完成 ] 未完成并发队列：{0}", --open);
            if (open == 0)
                VQ_LoomManager.GetInstance().QueueOnMainThread(OnDownloadFinishEvent);
        }
    }

    private void OnQueuePaused()
    {
        bool isLast;
        lock (lanes)
        {
            isLast = ++_PauseConcurrencyCount == lanes.Count;
            Log.InfoFormat("[ 并发暂停 ] 暂停并发：{0} 已经启动的发数：{1}", _PauseConcurrencyCount, lanes.Count);
        }
        if (isLast)
            OnPauseEvent();
    }

    /// <summary>Adds a queue for the next start to process.</summary>
    /// <param name="pause">Called on the queue's thread, once for each pause.</param>
    /// <param name="finish">Called on the main thread, unless the download was stopped.</param>
    public void RunDownloadTaskQueue(Queue<VQ_DonwloadInfo> queue, Action? pause, Action? finish)
    {
        lock (lanes)
            lanes.Add(new(queue, pause, finish));
    }

    public void ContinueDownload()
    {
        if (GetDownloadStateE() == DownloadStateE.Pause)
            StartDownload();
        else
            Log.Error("当前下载非暂停状态，禁止继续下载");
    }

    /// <summary>Starts a worker for each queue that has none.</summary>
    private void Begin()
    {
        readyQueue.Clear();
        VQ_LoomManager loom = VQ_LoomManager.GetInstance();
        bool hasWork;
        lock (lanes)
        {
            VQ_DownloadFile.DownloadState = DownloadStateE.Downloading;
            _PauseConcurrencyCount = 0;
            hasWork = lanes.Count > 0;
            foreach (Lane lane in lanes)
            {
                if (!lane.HasWorker)
                    loom.AddAsyncTask(() => WorkOff(lane));
                (lane.HasWorker, lane.ToldPause) = (true, false);
            }
        }
        if (hasWork)
            loom.RunTasks();
        else
            OnDownloadFinishEvent();
    }

    /// <summary>Discards the queues. A busy worker ends after its current file without raising an event.</summary>
    private void DropTasks()
    {
        readyQueue.Clear();
        lock (lanes)
            lanes.Clear();
    }

    private void WorkOff(Lane lane)
    {
        while (Next(lane, out VQ_DonwloadInfo? task))
        {
            if (task is null)
                lane.Paused?.Invoke();
            else if (Fetch(task))
                lock (lanes)
                    lane.Tasks.Dequeue();
        }
    }

    /// <summary>
    /// Gets the next file, or null if a pause must be reported first. Returns false when the worker should end.
    /// </summary>
    private bool Next(Lane lane, out VQ_DonwloadInfo? task)
    {
        task = null;
        lock (lanes)
        {
            bool isDropped = cancelled.IsCancellationRequested || !lanes.Contains(lane);
            switch (isDropped ? DownloadStateE.Stop : GetDownloadStateE())
            {
                case DownloadStateE.Downloading when lane.Tasks.TryPeek(out task):
                    return true;
                case DownloadStateE.Downloading:
                    lanes.Remove(lane);
                    VQ_LoomManager
                        .GetInstance()
                        .QueueOnMainThread(() =>
                        {
                            if (!cancelled.IsCancellationRequested)
                                lane.Finished?.Invoke();
                        });
                    break;
                case DownloadStateE.Pause when !lane.ToldPause:
                    lane.ToldPause = true;
                    return true;
                case DownloadStateE.Pause:
                    break;
                default:
                    Log.ErrorFormat("[ 当前下载状态 Stop ] 剩余个数：{0}", lane.Tasks.Count);
                    lanes.Remove(lane);
                    break;
            }
            lane.HasWorker = false;
            return false;
        }
    }

    /// <summary>Reports any exception as a failed attempt, because it would be lost on the worker thread.</summary>
    private bool Fetch(VQ_DonwloadInfo task)
    {
        VQ_DownloadFile file = _DonwloadFilePool.NewThreadSafe();
        file.Cancelled = cancelled.Token;
        try
        {
            return TryDownload(file, task);
        }
        catch (Exception error)
        {
            Log.ErrorFormat(
                "[ 下载线程异常 ] [ ThreadID {0} ] {1} => {2}",
                Environment.CurrentManagedThreadId,
                task.FileName,
                error
            );
            DebugLog.Guard(() => OnHttpWebRequestFailEvent("", error));
            return false;
        }
        finally
        {
            _DonwloadFilePool.RecycleThreadSafe(file);
        }
    }
}
