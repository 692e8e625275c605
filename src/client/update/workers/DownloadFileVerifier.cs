namespace VQ.Manager;

/// <summary>
/// Verifies a round's files on worker threads, and reports the missing ones on the main thread. Each download engine
/// has its own verifier.
/// </summary>
public class DownloadFileVerifier
{
    public event Action<float>? VerifyDownloadProgressEvent;

    /// <summary>Raised last, with the files that are missing or wrong.</summary>
    public event Action<List<VQ_DonwloadInfo>>? VerifyFinishEvent;
    public event Action<long>? CurrentDownloadSizeEvent;
    public event Action<float>? DownloadProgressEvent;

    private readonly Queue<VQ_DonwloadInfo> _verifyFailedQueue = new();
    private readonly Queue<VQ_DonwloadInfo> _verifyOKQueue = new();
    private readonly Queue<List<VQ_DonwloadInfo>> _VerifyQueue = new();

    /// <summary>Identifies the current verification, so that results of an earlier one are ignored.</summary>
    private object check = new();

    /// <summary>The total size of the listed files, and how many of those bytes are present.</summary>
    public long TotalSize { get; private set; }
    public long CurrentDownloadSize { get; private set; }
    internal CancellationToken Cancelled { get; init; }

    private static VQ_LogManager Log => VQ_LogManager.GetInstance();

    public void AddTasks(List<VQ_DonwloadInfo> downloadList) => _VerifyQueue.Enqueue(downloadList);

    public void Clear()
    {
        check = new();
        _verifyFailedQueue.Clear();
        _verifyOKQueue.Clear();
        _VerifyQueue.Clear();
        (TotalSize, CurrentDownloadSize) = (0, 0);
    }

    public void VerifyQueue()
    {
        if (_VerifyQueue.Count == 0)
        {
            VerifyDownloadProgressEvent?.Invoke(1f);
            VerifyFinishEvent?.Invoke([]);
            return;
        }
        (TotalSize, CurrentDownloadSize) = (0, 0);
        if (VQ_DownloadFile.DownloadState is DownloadStateE.Stop or DownloadStateE.Pause)
        {
            Log.Error("等待下载线程终止");
            return;
        }

        List<VQ_DonwloadInfo>[] lists = [.. _VerifyQueue];
        _VerifyQueue.Clear();
        // Work is shared out by file, so that a list of large files does not occupy just one processor.
        var files = lists.SelectMany((list, i) => list.Select(info => (Info: info, List: i)));
        int[] unverified = [.. lists.Select(list => list.Count)];
        int open = lists.Length;
        object current = check = new();
        VQ_LoomManager loom = VQ_LoomManager.GetInstance();
        for (int i = 0; i < lists.Length; i++)
            if (lists[i].Count == 0)
                Report(i);
        PoolWork.Share(
            files,
            file =>
            {
                if (Cancelled.IsCancellationRequested)
                    return;
                Verify(file.Info);
                if (Interlocked.Decrement(ref unverified[file.List]) == 0)
                    Report(file.List);
            }
        );

        void Report(int list) =>
            loom.QueueOnMainThread(() =>
            {
                if (check == current && !Cancelled.IsCancellationRequested)
                    Count(lists[list], --open, lists.Length);
            });
    }

    /// <summary>A file that cannot be read keeps its earlier result, and is downloaded again.</summary>
    private static void Verify(VQ_DonwloadInfo info)
    {
        try
        {
            info.VerifyResult = new VQ_DownloadFile(info).VerifyDownloadInfo();
            Log.InfoFormat(
                "[ {0} ] [ ThreadID {1} ]=> {2}",
                info.VerifyResult,
                Environment.CurrentManagedThreadId,
                info.FileName
            );
        }
        catch (Exception error)
        {
            Log.Error(error.ToString());
        }
    }

    private void Count(List<VQ_DonwloadInfo> list, int open, int max)
    {
        foreach (VQ_DonwloadInfo info in list)
        {
            TotalSize += info.Size;
            CurrentDownloadSize += info.VerifyResult switch
            {
                VerifyResultE.Ok => info.Size,
                VerifyResultE.Temp_File => info.TempFileSize,
                _ => 0,
            };
            (info.VerifyResult == VerifyResultE.Ok ? _verifyOKQueue : _verifyFailedQueue).Enqueue(info);
        }
        VerifyDownloadProgressEvent?.Invoke((max - open) / (float)max);
        if (open > 0)
            return;
        Log.InfoFormat("[ 校验完成 ] {0} => {1}", CurrentDownloadSize, TotalSize);
        CurrentDownloadSizeEvent?.Invoke(CurrentDownloadSize);
        DownloadProgressEvent?.Invoke(TotalSize == 0 ? 1f : (float)CurrentDownloadSize / TotalSize);
        VerifyFinishEvent?.Invoke([.. _verifyFailedQueue]);
    }
}
