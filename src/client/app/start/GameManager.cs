using VQ.Manager;
using VQ.SDK;
using VQ.TCP;
using VQ.UI;

namespace AppFrame;

/// <summary>
/// Takes the program from its first scene to the running game, and then forwards application events to the scripts.
/// This file covers the steps from creating the managers to starting the update.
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

    /// <summary>The start sequence plays no opening video, so it continues at once.</summary>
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

    /// <summary>
    /// The notice explains the permissions that the phone will ask for. It is skipped once they are granted.
    /// </summary>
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
        RecordedDraws.PrepareLikely();
        OnLoadApplicationConfig();
    }

    private void OnLuaRegisted() => m_luaRegisted = true;

    private void OnLoadApplicationConfig()
    {
        DebugLog.Info("OnLoadApplicationConfig");
        ApplicationConfig.Load(OnGameInit, StartFailure.Show);
    }

    /// <summary>Starts the update. The video and the permission notice are done by now.</summary>
    private void OnGameInit()
    {
        Update.Init();
        DebugLog.Info("CG 播放完成回调 " + m_cgPlayed);
        DebugLog.Info("显示隐私协议提示界面 " + m_showPermission);
        Update.OpenUI();
        // The update window is what starts the update.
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
