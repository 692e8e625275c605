using VQ.Manager;
using VQ.SDK;
using VQ.TCP;
using VQ.UI;

namespace AppFrame;

/// <summary>
/// Leads the program from its first scene to the running game, and from then on tells the scripts what happens to the
/// program. This part: from the managers to the update.
/// </summary>
public partial class GameManager : Manager
{
    private const string LogViewer = "Reporter";

    private readonly Dictionary<string, Action?> m_OnApplicationQuitDic = [];
    private Camera? m_mainCamera;
    private SceneObject? m_reportGo;
    private bool m_cgPlayed;
    private bool m_showPermission;
    private bool m_luaRegisted;
    private bool m_gameStarted;

    private static LuaManager Scripts => ApplicationFrame.Scripts!;
    private static VQ_DownloadManager Update => VQ_DownloadManager.GetInstance();

    /// <summary>Whether the log viewer shows, when the scene has one.</summary>
    public bool EnableReportUI
    {
        get => m_reportGo != null && m_reportGo.ActiveSelf;
        set
        {
            if (m_reportGo != null)
                m_reportGo.SetActive(value);
        }
    }

    protected override void WhenCreated()
    {
        Application.WantsToQuit += OnWantsToQuit;
        StartFailure.Guard(OnGameAwake);
    }

    private void OnGameAwake()
    {
        KeepAcrossScenes(this);
        Screen.SleepTimeout = SleepTimeout.NeverSleep;
        Application.TargetFrameRate = AppConst.GameFrameRate;
        m_mainCamera = Camera.Main;
        if (m_mainCamera != null)
            m_mainCamera.Enabled = false;
        OpenUICGView();
        InitManager();
        VQ_LocalLanguageManager.GetInstance().LoadLocalLanguageJson(() => StartFailure.Guard(ShowPermissionUI));
        m_reportGo = Util.Child(Node, LogViewer);
    }

    /// <summary>No video opens the game, so it counts as played at once.</summary>
    private void OpenUICGView() => OnCgPlayed();

    private void OnCgPlayed()
    {
        DebugLog.Info("CG 播放完成回调");
        m_cgPlayed = true;
    }

    private static void InitManager()
    {
        VQ_LoomManager.GetInstance().Init();
        GameSocket.GetInstance();
    }

    /// <summary>The notice explains what the phone will ask; who has agreed before does not see it.</summary>
    private void ShowPermissionUI()
    {
        UIPermissionListView? notice = DeviceGallery.Gallery.IsReadable
            ? null
            : VQ_ViewManager.Open<UIPermissionListView>();
        if (notice == null)
            OnShowPermissionUI();
        else
            notice.SetEndEvent(() => StartFailure.Guard(OnShowPermissionUI));
    }

    private void OnShowPermissionUI()
    {
        m_showPermission = true;
        OnGameInit_Wait();
    }

    /// <summary>
    /// The scripts' API is registered on a worker while the configuration is read and the update runs.
    /// </summary>
    private void OnGameInit_Wait()
    {
        ZRBaseSDKManager.GetInstance().OnGameAwake();
        Scripts.Register(
            OnLuaRegisted,
            error => StartFailure.Show("The script interface could not be set up: " + error.Message)
        );
        Update.OnUpdateFinish += OnUpdateFinish;
        Update.OnServerConfigSuccess += OnServerConfigSuccess;
        VQ_SystemInfo.Dump();
        OnLoadApplicationConfig();
    }

    private void OnLuaRegisted() => m_luaRegisted = true;

    private void OnLoadApplicationConfig()
    {
        DebugLog.Info("OnLoadApplicationConfig");
        ApplicationConfig.Load(OnGameInit, StartFailure.Show);
    }

    /// <summary>Hands over to the update. Video and notice lie behind, so nothing is left to wait for.</summary>
    private void OnGameInit()
    {
        Update.Init();
        DebugLog.Info("CG 播放完成回调 " + m_cgPlayed);
        DebugLog.Info("显示隐私协议提示界面 " + m_showPermission);
        Update.OpenUI();
        // It is the window that begins the update.
        if (!VQ_ViewManager.Exist<UIUpdateWindowView>())
            StartFailure.Show("The update window cannot be opened.");
    }

    /// <summary>The server's settings replace those of the file, once.</summary>
    private void OnServerConfigSuccess()
    {
        DebugLog.Info("OnServerConfigSuccess");
        Update.OnServerConfigSuccess -= OnServerConfigSuccess;
        if (VQ_VersionManager.GetInstance().VersionInfo?.General is not { } general)
            return;
        SDKLogger.SetEnable(general.EnableSDKLog);
        GameSocket.EnableSyncMessage = general.EnableSyncMessage;
        GameSocket.HandleMessageMultiple = general.HandleMessageMultiple;
        GameSocket.WaitReplySeqListCount = general.WaitReplySeqListCount;
        GameSocket.WaitReplyTimeOut = general.WaitReplyTimeOut;
    }
}
