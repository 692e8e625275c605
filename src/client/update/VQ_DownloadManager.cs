using System.Collections;
using System.Globalization;
using VQ.IO;
using VQ.UI;

namespace VQ.Manager;

/// <summary>
/// Updates the game's data in numbered rounds. Round 1 runs before the game starts and also plans the later rounds,
/// which scripts start. A round is a chain of phases that raise events; a failed phase waits until it is resumed. Main
/// thread only.
/// </summary>
public partial class VQ_DownloadManager : VQ_SingletonSceneObject<VQ_DownloadManager>
{
    public const long sizeKB = 1024;
    public const long sizeMB = 1048576;
    public const long sizeGB = 1073741824;

    public event VQ_DownloadStartHandler? OnUpdateStart;
    public event VQ_DownloadEventHandler? OnServerConfigAsk;
    public event VQ_DownloadEventHandler? OnServerConfigIsForcedUpdate;
    public event VQ_DownloadEventHandler? OnServerConfigSuccess;
    public event VQ_DownloadErrorHandler? OnServerConfigFailure;
    public event VQ_DownloadEventHandler? OnSdkInfoAsk;
    public event VQ_DownloadEventHandler? OnClientInfoAsk;
    public event VQ_DownloadEventHandler? OnServerInfoReplySuccess;

    /// <summary>This event is never raised, but listeners may subscribe to it.</summary>
    public event VQ_DownloadEventHandler? OnServerInfoAskStart
    {
        add { }
        remove { }
    }
    public event VQ_DownloadErrorHandler? OnAnyInfoFailure;
    public event VQ_DownloadEventHandler? OnPlayUpdateListAskStart;
    public event VQ_DownloadEventHandler? OnPlayUpdateListReplySuccess;
    public event VQ_DownloadEventHandler? OnUpdateListAskStart;
    public event VQ_DownloadEventHandler? OnUpdateListReplySuccess;
    public event VQ_DownloadErrorHandler? OnPlayUpdateListReplyFailure;
    public event VQ_DownloadErrorHandler? OnUpdateListReplyFailure;
    public event VQ_DownloadEventHandler? OnFileVerifyStart;
    public event VQ_DownloadEventHandler? OnFileVerifySuccess;
    public event VQ_DownloadErrorHandler? OnFileVerifyFailure;
    public event VQ_VerifyProcessHandler? OnFileVerifyProcess;
    public event VQ_PrepareProcessHandler? OnUpDateSizeProcess;
    public event VQ_PrepareProcessHandler? OnCountSizeProcess;
    public event VQ_DownloadSizeHandler? OnDownloadSizeSuccess;
    public event VQ_DownloadErrorHandler? OnDownloadSizeFailure;
    public event VQ_DownloadEventHandler? OnFileDownloadStart;
    public event VQ_DownloadEventHandler? OnFileDownloadSuccess;
    public event VQ_DownloadEventHandler? OnWifiToCarrier;
    public event VQ_DownloadProcessHandler? OnFileDownloadProcess;
    public event VQ_DownloadErrorHandler? OnFileDownloadFailure;
    public event VQ_ExtractEventHandler? OnFileExtractStart;
    public event VQ_ExtractEventHandler? OnFileExtractSuccess;
    public event VQ_ExtractProcessHandler? OnFileExtractProcess;
    public event VQ_ExtractErrorHandler? OnFileExtractFailure;
    public event VQ_DownloadFinishHandler? OnUpdateFinish;

    // The start-up calls these three while it prepares resources after round 1.
    public VQ_PrepareEventHandler? OnPrepareResourceStart { get; set; }
    public VQ_PrepareProcessHandler? OnPrepareResourceProcess { get; set; }
    public VQ_PrepareEventHandler? OnPrepareResourceFinish { get; set; }

    private readonly Dictionary<int, VQ_DownloadStep> m_downStepMap = [];
    private string m_platformName = "";
    private string m_serverConfigUrl = "";
    private int m_timeOut = 5;
    private int m_UpdateTimes;
    private int m_updateCountMax;
    private bool m_CheckBundleHashEnable;

    /// <summary>The local files, by name.</summary>
    private Dictionary<string, VQ_DownloadFileData> m_localFileMap = [];

    /// <summary>Enables in-game downloads.</summary>
    public bool m_isSubEnable { get; set; } = true;

    /// <summary>Ends with "/".</summary>
    public string dataPath { get; private set; } = "";
    public bool isEnable { get; set; } = true;
    public string packageVersion { get; private set; } = "";
    public int clientResVersion { get; private set; }
    public int serverResVersion { get; private set; }

    /// <summary>
    /// The URL of the folder with the newest lists on each content server, and those servers' base URLs.
    /// </summary>
    public List<string> WebUrlList { get; } = [];
    public List<string> CDNUrlList { get; } = [];

    /// <summary>The names of the local script archives.</summary>
    public List<string> luaNameList
    {
        get
        {
            DebugLog.Info($"Manager m_localFileMap = {m_localFileMap.Count}");
            VQ_DownloadHelper.TryParseDataMapToLuaNameList(m_localFileMap, out List<string> names);
            return names;
        }
    }

    protected override void WhenCreated()
    {
        dataPath = Util.DataPath;
        DebugLog.Info($"dataPath = {dataPath}\n");
        VQ_Directory.CreateDirectory(dataPath);
    }

    /// <summary>Call this once, after the configuration file has been read.</summary>
    public void Init()
    {
        DebugLog.Info($"isEnable = {isEnable}\n");
        m_platformName = "Android";
        DebugLog.Info($"platformName = {m_platformName}\n");
        VQ_Config config = VQ_Config.GetInstance();
        packageVersion = config.GetValue("Version@PackageVersion") ?? "";
        DebugLog.Info($"packageVersion = {packageVersion}\n");
        m_serverConfigUrl = config.GetValue(config.GetValue("Engine@NetworkModel") ?? "", "RemotConfigServer") ?? "";
        DebugLog.Info($"m_serverConfigUrl = {m_serverConfigUrl}\n");
        if (int.TryParse(config.GetValue("Engine@MovePlayDownGradeMin"), CultureInfo.InvariantCulture, out int grade))
            m_MovePlayDownGradeMin = grade;
        if (config.GetValue("Engine", "CheckBundleHashEnable") is { Length: > 0 } check)
            m_CheckBundleHashEnable = check.Equals("true", StringComparison.OrdinalIgnoreCase);
        m_isSubEnable = true;
    }

    /// <summary>Opens the update window, which begins round 1.</summary>
    public void OpenUI()
    {
        DebugLog.Info("打开热更新界面 UIUpdateWindowView");
        VQ_ViewManager.Open<UIUpdateWindowView>();
    }

    /// <summary>True while the update window asks whether to repair the game.</summary>
    internal bool OffersRepair
    {
        get
        {
            UIUpdateWindowView? window = VQ_ViewManager.Get<UIUpdateWindowView>();
            return window != null && window.OffersRepair;
        }
    }

    /// <summary>Closes the update window. Returns false if it was not open.</summary>
    public bool CloseUI()
    {
        UIUpdateWindowView? window = VQ_ViewManager.Get<UIUpdateWindowView>();
        if (window == null)
            return false;
        window.ClearEvents();
        VQ_ViewManager.Close<UIUpdateWindowView>(null, true);
        return true;
    }

    /// <summary>Starts a round. Each round can be started once in a run.</summary>
    public void OnUpdateMainBegin(int updateTimes)
    {
        DebugLog.Info($"OnUpdateMainBegin = {updateTimes}\n");
        VQ_DownloadStep step = GetDownloadStep(updateTimes);
        if (step != VQ_DownloadStep.None)
        {
            DebugLog.Info($"重复请求但无效 = {updateTimes} => {step}\n");
            return;
        }
        m_UpdateTimes = updateTimes;
        SetDownloadStep(updateTimes, VQ_DownloadStep.Start);
        Raise(OnUpdateStart, handler => handler(updateTimes));
        OnServerConfigWorkerBegin();
    }

    private IEnumerator BeginFirstRoundAgain()
    {
        StopDownload();
        if (clientResVersion > serverResVersion)
            yield return GiveUpNewerGame(); // the servers no longer have what it lacks
        (m_serverConfigWorker, m_clientInfoWorker, m_fileDownWorker) = (null, null, null);
        (m_playUpdateListWorker, m_playZipUpdateListWorker, m_updateListWorker) = (null, null, null);
        WebUrlList.Clear();
        CDNUrlList.Clear();
        m_downFileMap.Clear();
        m_zipFileMap.Clear();
        m_totalSizeMap.Clear();
        isAnnounced = false;
        OnServerConfigWorkerBegin();
    }

    /// <summary>Resumes the round, skipping the phases that have succeeded.</summary>
    public void OnUpdateMainTryAgain() => OnServerConfigWorkerBegin();

    private void OnUpdateFinishEnd(VQ_DownloadSkipReason reason)
    {
        StopDownload(); // scripts may have left the download out, or ended the round before it
        m_fileDownWorker = null;
        m_fileExtractWorker = null;
        int round = m_UpdateTimes; // the first listener may begin the next one
        Raise(OnUpdateFinish, handler => handler(round, reason));
    }

    public VQ_DownloadStep GetDownloadStep(int updateTimes)
    {
        bool isKnown = m_downStepMap.TryGetValue(updateTimes, out VQ_DownloadStep step);
        DebugLog.Info($"GetDownloadStep {(isKnown ? "" : "Default ")}= {updateTimes} => {step}\n");
        return step;
    }

    public void SetDownloadStep(int updateTimes, VQ_DownloadStep step)
    {
        DebugLog.Info($"SetDownloadStep = {updateTimes} => {step}\n");
        m_downStepMap[updateTimes] = step;
    }

    public int GetUpdateCountMax() => m_updateCountMax;

    /// <summary>Returns a round's download size in bytes.</summary>
    public long GetTotalSize(int updateTimes) => m_totalSizeMap.GetValueOrDefault(updateTimes);

    public string GetTotalSizeString(int updateTimes) => GetFormatSizeString(GetTotalSize(updateTimes));

    public string GetFormatSizeString(long size) =>
        size switch
        {
            > sizeGB => $"{(float)size / sizeGB:0.00}GB",
            > sizeMB => $"{(float)size / sizeMB:0.00}MB",
            _ => $"{(float)size / sizeKB:0.00}KB",
        };

    public string GetFullVersion() => $"{packageVersion}.{serverResVersion}";

    public string GetCDNTableConfigUrl() =>
        $"{CDNUrlList.FirstOrDefault()}/{VQ_VersionManager.GetInstance().GetRemoteRootPath(packageVersion)}/";

    public NetworkReach GetNetStateNow() => Application.NetworkReach;

    /// <summary>Calls the listeners in order. An exception in one does not stop the update.</summary>
    private static void Raise<T>(T? listeners, Action<T> notify)
        where T : Delegate
    {
        foreach (T handler in Delegate.EnumerateInvocationList(listeners))
            DebugLog.Guard(() => notify(handler));
    }

    private static void Report(string actId, string detail) =>
        ZRBaseSDKManager.GetInstance().LogCustomEventDot(actId, detail);
}
