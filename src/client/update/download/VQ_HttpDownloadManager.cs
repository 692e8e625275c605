namespace VQ.Manager;

/// <summary>
/// Downloads many files, one after the other, on one worker thread: first it looks which are there, then it fetches the
/// rest, from each content server in turn until one has the file. A file that fails stays at the head of the queue;
/// giving up is its caller's matter. What all downloads do now, <see cref="VQ_DownloadFile.DownloadState"/>, outlives
/// this object.
/// </summary>
public partial class VQ_HttpDownloadManager : VQ_SingletonSceneObject<VQ_HttpDownloadManager>
{
    private const int TASK_LIST_MAX_SIZE = 20;

    public event Action<float>? VerifyDownloadProgressEvent;
    public event Action? VerifyFinishEvent;

    /// <summary>
    /// Bytes that are there. This event and the next four come on the download's thread once it runs.
    /// </summary>
    public event Action<long>? CurrentDownloadSizeEvent;
    public event Action<float>? DownloadProgressEvent;

    /// <summary>Once for each pause, when nothing is under way any more.</summary>
    public event Action? PauseEvent;

    /// <summary>
    /// One attempt at one server failed. The address is empty for an error that belongs to no request.
    /// </summary>
    public event Action<string, Exception>? HttpWebRequestFailEvent;
    public event Action<string>? HttpWebRequestSuccessEvent;

    /// <summary>The queue is worked off. Main thread.</summary>
    public event Action? DownloadFinishEvent;

    private readonly CancellationTokenSource cancelled = new();
    private readonly DownloadFileVerifier _downloadFileVerifier;

    /// <summary>What the check found missing, until the download begins. Main thread.</summary>
    private readonly Queue<VQ_DonwloadInfo> readyQueue = new();
    private readonly VQ_ObjectPool<VQ_DownloadFile> _DonwloadFilePool = new();
    private readonly Lock _lock = new();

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
    /// What is under way ends now, not with the frame: the next engine may begin with the same files.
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
    /// Takes the files to check and download; <see cref="StartTasks"/> begins with the check. Only while no download is
    /// under way.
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
        (TotalSize, CurrentDownloadSize) = (_downloadFileVerifier.TotalSize, _downloadFileVerifier.CurrentDownloadSize);
        VerifyFinishEvent?.Invoke();
        Log.Error("VerifyFinishEvent");
    }

    /// <summary>
    /// Deletes what the last check found wrong: a later start takes a file of a complete play list as it finds it.
    /// </summary>
    internal void DeleteWrongFiles()
    {
        foreach (VQ_DonwloadInfo task in readyQueue.Where(task => task.VerifyResult == VerifyResultE.MD5_Fail))
            DebugLog.Guard(() => FileUtil.DeleteFile(new VQ_DownloadFile(task).DownloadFileName));
    }

    /// <summary>Asks each content server in turn.</summary>
    public bool TryDownload(VQ_DownloadFile file, VQ_DonwloadInfo info)
    {
        info.SetCDN(cdnList);
        file.SetDownloadInfo(info);
        file.HttpDownloadSizeEvent += OnHttpDownloadSizeEvent;
        file.HttpWebRequestFailEvent += OnHttpWebRequestFailEvent;
        file.HttpWebRequestSuccessEvent += OnHttpWebRequestSuccessEvent;
        bool done = false;
        for (int i = 0; i < cdnList.Count && !done && file.IsWanted; i++)
            done = file.Download();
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
        Log.Error("VQ_HttpDownloadManager.OnDownloadFinishEvent");
        DownloadFinishEvent?.Invoke();
    }
}
