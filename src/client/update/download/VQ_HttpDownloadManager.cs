using VQEngine.Logger;

namespace VQ.Manager;

/// <summary>
/// Downloads files in order on one worker thread. It first verifies the local files, then fetches the rest, trying each
/// content server in turn. A failed file stays at the head of the queue until the caller gives up. The shared
/// <see cref="VQ_DownloadFile.DownloadState"/> outlives this object.
/// </summary>
public partial class VQ_HttpDownloadManager : VQ_SingletonSceneObject<VQ_HttpDownloadManager>
{
    private const int TASK_LIST_MAX_SIZE = 20;

    public event Action<float>? VerifyDownloadProgressEvent;
    public event Action? VerifyFinishEvent;

    /// <summary>
    /// Reports the bytes present on disk. During a download, this event and the next four are raised on its thread.
    /// </summary>
    public event Action<long>? CurrentDownloadSizeEvent;
    public event Action<float>? DownloadProgressEvent;

    /// <summary>Raised once for each pause, when all transfers have stopped.</summary>
    public event Action? PauseEvent;

    /// <summary>
    /// One attempt at one server failed. The address is empty for an error that belongs to no request.
    /// </summary>
    public event Action<string, Exception>? HttpWebRequestFailEvent;
    public event Action<string>? HttpWebRequestSuccessEvent;

    /// <summary>Raised on the main thread when the queue is finished.</summary>
    public event Action? DownloadFinishEvent;

    private readonly CancellationTokenSource cancelled = new();
    private readonly DownloadFileVerifier _downloadFileVerifier;

    /// <summary>The files that verification found missing, until the download starts. Main thread only.</summary>
    private readonly Queue<VQ_DonwloadInfo> readyQueue = new();
    private readonly VQ_ObjectPool<VQ_DownloadFile> _DonwloadFilePool = new();
    private readonly Lock _lock = new();

    /// <summary>
    /// The server that is asked first. One that has sent wrong files comes last from then on, and so does one that does
    /// not answer, or it would cost each file a time-out.
    /// </summary>
    private volatile int firstServer;

    /// <summary>How many downloads have begun after a verification. Each lets another server come first.</summary>
    private int passes;

    public VQ_HttpDownloadManager()
    {
        _downloadFileVerifier = new() { Cancelled = cancelled.Token };
        _downloadFileVerifier.VerifyDownloadProgressEvent += progress => VerifyDownloadProgressEvent?.Invoke(progress);
        _downloadFileVerifier.CurrentDownloadSizeEvent += SetDownloadSize;
        _downloadFileVerifier.DownloadProgressEvent += progress => DownloadProgressEvent?.Invoke(progress);
        _downloadFileVerifier.VerifyFinishEvent += OnVerified;
    }

    /// <summary>Content servers in the order in which they are tried.</summary>
    public List<string> cdnList { get; } = [];
    public string SaveRootPath { get; set; } = "";
    public long TotalSize { get; private set; }
    public long CurrentDownloadSize { get; private set; }
    public int LimitDownloadSpeed
    {
        get => VQ_DownloadFile.LimitDownloadSpeed;
        set => VQ_DownloadFile.LimitDownloadSpeed = value;
    }

    private static VQ_LogManager Log => VQ_LogManager.GetInstance();

    protected override void WhenCreated() => VQ_LogOutput.GetInstance().Run();

    /// <summary>Destroys the engine, if there is one; the next use makes a fresh one.</summary>
    internal static void Drop()
    {
        if (HasInstance)
            GetInstance().Destory();
    }

    /// <summary>
    /// Cancels transfers at once, not at the end of the frame, because the next engine may download the same files.
    /// </summary>
    public override void Destory()
    {
        cancelled.Cancel();
        base.Destory();
    }

    protected override void WhenDestroyed()
    {
        cancelled.Cancel();
        _DonwloadFilePool.ClearThreadSafe();
        DropTasks();
    }

    protected override void WhenQuitting()
    {
        StopDownload();
        cancelled.Cancel();
    }

    public void SetSaveRootPath(string path) => SaveRootPath = path;

    public void AddCDN(string url)
    {
        if (!cdnList.Contains(url))
            cdnList.Add(url);
    }

    public void ResetState() => VQ_DownloadFile.DownloadState = DownloadStateE.None;

    public void StopDownload() => VQ_DownloadFile.DownloadState = DownloadStateE.Stop;

    public void PauseDownload() => VQ_DownloadFile.DownloadState = DownloadStateE.Pause;

    public DownloadStateE GetDownloadStateE() => VQ_DownloadFile.DownloadState;

    /// <summary>
    /// Queues files to verify and download; <see cref="StartTasks"/> starts the verification. Do not call it during a
    /// download.
    /// </summary>
    public void AddTasks(List<VQ_DonwloadInfo> tasks)
    {
        if (cdnList.Count == 0)
            throw new ArgumentException("请添加CDN地址");
        if (GetDownloadStateE() != DownloadStateE.None)
            throw new InvalidOperationException("当前禁止添加任务，下载队列还有内容");
        foreach (VQ_DonwloadInfo task in tasks)
        {
            if (SaveRootPath.Length == 0 && task.SaveRootPath.Length == 0)
                throw new ArgumentException("请设置下载根路径");
            if (task.FileName.Length == 0)
                throw new ArgumentNullException(nameof(tasks), "donwloadInfo.FileName don't null");
            if (task.SaveRootPath.Length == 0)
                task.SaveRootPath = SaveRootPath;
        }
        DropTasks();
        _downloadFileVerifier.Clear();
        foreach (VQ_DonwloadInfo[] list in tasks.Chunk(TASK_LIST_MAX_SIZE))
            _downloadFileVerifier.AddTasks([.. list]);
    }

    public void StartTasks() => _downloadFileVerifier.VerifyQueue();

    private void OnVerified(List<VQ_DonwloadInfo> missing)
    {
        foreach (VQ_DonwloadInfo task in missing)
            readyQueue.Enqueue(task);
        if (_downloadFileVerifier.TotalSize > TotalSize)
            passes = 0; // scripts have added files
        (TotalSize, CurrentDownloadSize) = (_downloadFileVerifier.TotalSize, _downloadFileVerifier.CurrentDownloadSize);
        VerifyFinishEvent?.Invoke();
        Log.Error(RoutineErrors.FilesVerified);
    }

    /// <summary>
    /// Deletes the files that failed verification, because later starts do not verify the files of a completed play
    /// list.
    /// </summary>
    internal void DeleteWrongFiles()
    {
        foreach (VQ_DonwloadInfo task in readyQueue.Where(task => task.VerifyResult == VerifyResultE.MD5_Fail))
            DebugLog.Guard(() => FileUtil.DeleteFile(new VQ_DownloadFile(task).DownloadFileName));
    }

    /// <summary>False once each server has come first. Files that are still wrong then are wrong everywhere.</summary>
    internal bool HasOtherServer => passes < cdnList.Count;

    /// <summary>The server that a file is asked for last.</summary>
    internal string? LastServer => cdnList.Count == 0 ? null : InOrder()[^1];

    private List<string> InOrder() => [.. cdnList.Skip(firstServer), .. cdnList.Take(firstServer)];

    /// <summary>Asks each content server in turn.</summary>
    public bool TryDownload(VQ_DownloadFile file, VQ_DonwloadInfo info)
    {
        info.SetCDN(InOrder());
        file.SetDownloadInfo(info);
        file.HttpDownloadSizeEvent += OnHttpDownloadSizeEvent;
        file.HttpWebRequestFailEvent += OnHttpWebRequestFailEvent;
        file.HttpWebRequestSuccessEvent += OnHttpWebRequestSuccessEvent;
        Exception? failure = null;
        file.HttpWebRequestFailEvent += (_, error) => failure = error;
        int silent = 0;
        bool done = false;
        for (int i = 0; i < cdnList.Count && !done && file.IsWanted; i++)
        {
            done = file.Download();
            if (!done && silent == i && FileServer.IsSilence(failure))
                silent++;
        }
        if (done)
            firstServer = (firstServer + silent) % cdnList.Count;
        file.HttpDownloadSizeEvent -= OnHttpDownloadSizeEvent;
        file.HttpWebRequestFailEvent -= OnHttpWebRequestFailEvent;
        file.HttpWebRequestSuccessEvent -= OnHttpWebRequestSuccessEvent;
        return done;
    }

    protected virtual void OnHttpDownloadSizeEvent(long size)
    {
        lock (_lock)
        {
            SetDownloadSize(CurrentDownloadSize + size);
            OnDownloadProgressEvent(TotalSize == 0 ? 1f : (float)CurrentDownloadSize / TotalSize);
        }
    }

    private void SetDownloadSize(long size)
    {
        CurrentDownloadSize = size;
        CurrentDownloadSizeEvent?.Invoke(size);
    }

    protected virtual void OnDownloadProgressEvent(float progress) => DownloadProgressEvent?.Invoke(progress);

    protected virtual void OnPauseEvent()
    {
        PauseEvent?.Invoke();
        Log.Info("[ OnPauseEvent ]");
    }

    private void OnHttpWebRequestFailEvent(string uri, Exception exception)
    {
        Log.ErrorFormat("VQ_HttpDownloadManager.OnHttpWebRequestFailEvent uri={0} exception={1}", uri, exception);
        lock (_lock)
            HttpWebRequestFailEvent?.Invoke(uri, exception);
    }

    private void OnHttpWebRequestSuccessEvent(string uri)
    {
        Log.InfoFormat("VQ_HttpDownloadManager.OnHttpWebRequestSuccessEvent uri={0}", uri);
        lock (_lock)
            HttpWebRequestSuccessEvent?.Invoke(uri);
    }

    private void OnDownloadFinishEvent()
    {
        Log.Error(RoutineErrors.FilesDownloaded);
        DownloadFinishEvent?.Invoke();
    }
}
