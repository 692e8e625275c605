using System.Collections;
using Stage.Web;

namespace VQ.Manager;

/// <summary>
/// Downloads a round's missing files with the engine and verifies them all again. It ends with success or with an error
/// code. Some of the engine's events are raised on the download thread.
/// </summary>
public partial class VQ_FileDownWorker : VQ_BaseWorker
{
    private const long LogEvery = 104857601;

    /// <summary>When a failure is evaluated: while the download still runs, or when the worker ends.</summary>
    public enum CheckType : byte
    {
        PauseEvent,
        WorkerEnd,
    }

    private readonly Lock ending = new();
    private readonly HashSet<string> m_sendFailFileUrlList = [];
    private readonly List<string> m_downSuccessFileUrlList = [];
    private VQ_HttpDownloadManager? engine;
    private string m_dataPath = "";
    private string m_rootPath = "";
    private string m_platformName = "";
    private string m_firstFileUrl = "";
    private string m_UpdateDetail = "";
    private List<string> m_urlList = [];
    private Dictionary<string, VQ_DownloadFileData> m_fileMap = [];
    private Exception? m_downException;
    private long m_downSize;
    private long m_tempSize;
    private int m_limitDownloadSpeed;
    private volatile int m_externalCause;
    private NetworkReach m_lastNetState;
    private float m_progress;
    private bool m_isAddTaskEnd;
    private volatile bool m_CheckNetworkChange;

    /// <summary>A transfer was started in this run.</summary>
    public bool downloading { get; set; }
    public long downSize => Math.Max(0, Interlocked.Read(ref m_downSize));
    public long downSizeMax { get; set; }
    private long SizeOfFiles => m_fileMap.Values.Sum(data => data.size);

    /// <summary>True if scripts have added files to the round since its files were queued.</summary>
    private bool HasNewFiles => SizeOfFiles > downSizeMax;
    public Queue<string> downQueue { get; private set; } = new();

    /// <summary>The URLs of all files that this worker has downloaded completely.</summary>
    public List<string> DownSuccessFileUrlList
    {
        get
        {
            lock (m_downSuccessFileUrlList)
                return [.. m_downSuccessFileUrlList.Distinct()];
        }
    }

    /// <summary>Setting an error code stops the running download with that code.</summary>
    public int externalCause
    {
        get => m_externalCause;
        set
        {
            m_externalCause = value;
            if (value == VQ_DownloadError.FileDownStop)
            {
                End(false, value, "");
                VQ_DownloadFile.DownloadState = DownloadStateE.Stop;
                VQ_HttpDownloadManager.Drop();
            }
            else if (value > 0)
                DownloadPause();
        }
    }

    /// <summary>Kilobytes per second, or 0 for no limit.</summary>
    public int LimitDownloadSpeed
    {
        get => m_limitDownloadSpeed;
        set
        {
            m_limitDownloadSpeed = value;
            LogInfo($"SetLimitDownloadSpeed => {value}kb");
            VQ_DownloadFile.LimitDownloadSpeed = value;
        }
    }

    /// <param name="isAddTaskEnd">True if the engine has already queued this round's missing files.</param>
    /// <param name="updateDetail">The round's number, for analytics.</param>
    public IEnumerator MainTask(
        string dataPath,
        List<string> urlList,
        string packageVersion,
        string platformName,
        bool isAddTaskEnd,
        Dictionary<string, VQ_DownloadFileData> fileMap,
        string updateDetail,
        Action? handler
    )
    {
        OnWorkerBegin();
        DebugLog.Info("Start Downloading");
        m_dataPath = dataPath;
        m_urlList = [.. urlList.Distinct()];
        m_platformName = platformName;
        m_rootPath = VQ_VersionManager.GetInstance().GetRemoteRootPath(packageVersion);
        m_isAddTaskEnd = isAddTaskEnd;
        m_UpdateDetail = updateDetail;
        m_fileMap = fileMap;
        m_downSize = 0;
        m_tempSize = 0;
        m_progress = 0f;
        downloading = false;
        m_CheckNetworkChange = false;
        (m_downException, m_externalCause) = (null, 0);
        m_lastNetState = Application.NetworkReach;
        lock (m_sendFailFileUrlList)
            m_sendFailFileUrlList.Clear();
        if (fileMap.Values.FirstOrDefault() is { } first)
            m_firstFileUrl =
                $"{m_urlList.FirstOrDefault()}/{m_rootPath}/{m_platformName}/{first.version}/{FileServer.EscapePath(first.name)}";
        downQueue = new(fileMap.Keys);
        downSizeMax = SizeOfFiles;

        yield return GetFileDown(fileMap);
        while (!isDone)
            yield return null;
        handler?.Invoke();
    }

    public IEnumerator GetFileDown(Dictionary<string, VQ_DownloadFileData> fileMap)
    {
        yield return new WaitForEndOfFrame();
        if (isDone || EndWithCause())
            yield break;
        DebugLog.Info($"fileMap.Count = {fileMap.Count}\n");
        engine = VQ_HttpDownloadManager.GetInstance();
        AddEvent();
        engine.SetSaveRootPath(m_dataPath);
        foreach (string url in m_urlList)
            engine.AddCDN(url);
        if (!engine.HoldsPausedTasks)
        {
            AddDownTasks();
            engine.StartTasks();
        }
        else
        {
            Interlocked.Exchange(ref m_downSize, engine.CurrentDownloadSize);
            if (m_isAddTaskEnd)
                OnVerifyFinishEvent();
            else
                ContinueDownload();
        }
        yield return new WaitForEndOfFrame();
    }

    public void AddDownTasks()
    {
        engine!.SaveRootPath = m_dataPath;
        foreach (string url in m_urlList)
            engine.AddCDN(url);
        VQ_DownloadFile.DownloadState = DownloadStateE.None;
        downSizeMax = SizeOfFiles;
        try
        {
            engine.AddTasks([
                .. m_fileMap.Values.Select(data => new VQ_DonwloadInfo().Describe(data, m_rootPath, m_platformName)),
            ]);
        }
        catch (Exception error)
        {
            LogError(error.Message);
        }
    }

    public void AddEvent()
    {
        engine!.VerifyFinishEvent += OnVerifyFinishEvent;
        engine.DownloadProgressEvent += OnDonwProgressEvent;
        engine.CurrentDownloadSizeEvent += OnDownSizeEvent;
        engine.HttpWebRequestFailEvent += OnSingleFileFailEvent;
        engine.HttpWebRequestSuccessEvent += OnSingleFileSuccessEvent;
        engine.DownloadFinishEvent += OnDownloadFinishEvent;
        engine.PauseEvent += OnDownloadPauseEvent;
    }

    public void RemoveEvent()
    {
        if (engine == null)
            return;
        engine.VerifyFinishEvent -= OnVerifyFinishEvent;
        engine.DownloadProgressEvent -= OnDonwProgressEvent;
        engine.CurrentDownloadSizeEvent -= OnDownSizeEvent;
        engine.HttpWebRequestFailEvent -= OnSingleFileFailEvent;
        engine.HttpWebRequestSuccessEvent -= OnSingleFileSuccessEvent;
        engine.DownloadFinishEvent -= OnDownloadFinishEvent;
        engine.PauseEvent -= OnDownloadPauseEvent;
    }

    /// <summary>Ends the worker. Only the first call of a run has an effect. Thread-safe.</summary>
    private void End(bool success, int code, string text)
    {
        lock (ending)
        {
            if (isDone)
                return;
            RemoveEvent();
            OnWorkerEnd(success, code, text);
        }
    }

    private bool EndWithCause()
    {
        if (m_externalCause <= 0)
            return false;
        LogError($"下载超时 {m_externalCause}");
        End(false, m_externalCause, "");
        return true;
    }

    private void OnVerifyFinishEvent()
    {
        LogInfo("----------OnVerifyFinishEvent-----------");
        if (HasNewFiles)
        {
            AddDownTasks();
            engine!.StartTasks();
        }
        else if (downSize == downSizeMax)
        {
            LogInfo("OnVerifyFinishEvent -- DownloadSuccess");
            End(true, 0, "");
            VQ_HttpDownloadManager.Drop();
        }
        else if (m_externalCause > 0)
        {
            DownloadPause();
            EndWithCause();
        }
        else if (engine!.HasOtherServer)
        {
            downloading = true;
            VQ_LoomManager.GetInstance().QueueOnMainThread(StartDownload);
            ReportStart();
            LogInfo($"StartDownload => {m_firstFileUrl}");
        }
        else
        {
            engine.DeleteWrongFiles();
            End(false, VQ_DownloadError.FileDownStopNotEqualsMD5, "");
            VQ_HttpDownloadManager.Drop();
        }
    }

    /// <summary>Runs one tick after verification, so scripts may have requested a pause or stop in between.</summary>
    private void StartDownload()
    {
        if (!isDone && !EndWithCause())
            engine!.StartDownload();
    }

    public void ContinueDownload()
    {
        downloading = true;
        engine!.ContinueDownload();
        ReportStart();
        DebugLog.Info($"ContinueDownload => {m_firstFileUrl}");
    }

    private void ReportStart() =>
        ZRBaseSDKManager.GetInstance().OnHotUpdateStartPointEvent(m_firstFileUrl, m_UpdateDetail);

    public void DownloadPause()
    {
        LogInfo("PauseDownload");
        VQ_DownloadFile.DownloadState = DownloadStateE.Pause;
    }

    private void OnDownloadFinishEvent()
    {
        LogInfo("----------OnDownloadFinishEvent-----------");
        if (downSize == downSizeMax)
        {
            LogInfo($"下载成功 {downSize} == {downSizeMax}，从新检查所有下载文件MD5值");
            AddDownTasks();
            engine!.StartTasks();
            return;
        }
        LogError($"下载失败 {downSize} != {downSizeMax}");
        VQ_DownloadFile.DownloadState = DownloadStateE.Stop;
        End(false, VQ_DownloadError.FileDownStopNotEqualsSize, "");
    }

    private void OnDownSizeEvent(long size)
    {
        Interlocked.Exchange(ref m_downSize, size);
        if (size - m_tempSize < LogEvery)
            return;
        LogInfo($"OnDownSizeEvent {size} => {downSizeMax}");
        m_tempSize = size;
    }

    private void OnDonwProgressEvent(float progress)
    {
        progress = MathF.Round(progress, 2);
        if (progress == m_progress)
            return;
        LogInfo($"OnDonwProgressEvent {progress}");
        m_progress = progress;
    }

    private void OnSingleFileSuccessEvent(string address)
    {
        lock (m_downSuccessFileUrlList)
            m_downSuccessFileUrlList.Add(address);
        if (address.Contains(".zip"))
            VQ_LoomManager
                .GetInstance()
                .QueueOnMainThread(() =>
                    ZRBaseSDKManager
                        .GetInstance()
                        .LogCustomEventDot("Game_Update_DownFileSuccess_Zip", LoggedAddress.Of(address))
                );
    }

    public void LogInfo(string text) => VQ_LogManager.GetInstance().Info($"{nameof(VQ_FileDownWorker)} => {text}");

    public void LogError(string text) => VQ_LogManager.GetInstance().Error($"{nameof(VQ_FileDownWorker)} => {text}");

    public void LogInfoFormat(string format, params object?[] args) => LogInfo(string.Format(format, args));

    public void LogErrorFormat(string format, params object?[] args) => LogError(string.Format(format, args));
}
