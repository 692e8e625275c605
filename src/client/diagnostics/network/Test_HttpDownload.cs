using VQ.IO;
using VQ.Manager;
using VQ.TCP;

/// <summary>
/// Drives the download engine by hand: when enabled it fetches an update list and downloads its files, and buttons
/// stop, pause and resume that. It replaces the configuration with the packaged one.
/// </summary>
public class Test_HttpDownload : ScriptComponent
{
    private const int ListTimeoutSeconds = 5;

    public string m_packageVersion = "0.0.1";
    public string m_platformName = "Android";

    private VQ_HttpDownloadManager? subscribed;
    private long updateSize;
    private long size;
    private float progress;
    private bool isLogEnabled;

    public string ListServer { get; set; } = "http://127.0.0.1:6688";
    public string FileServer { get; set; } = "http://127.0.0.1";

    /// <summary>Where the files are stored, below the data folder.</summary>
    public string SaveFolder { get; set; } = "Download_res";

    private static VQ_HttpDownloadManager Engine => VQ_HttpDownloadManager.GetInstance();

    /// <summary>Returns false if the packaged configuration cannot be read.</summary>
    public bool LoadConfig()
    {
        if (VQ_File.ReadAllBytes(Util.AppContentPath() + "Config/Application.ini") is not { } bytes)
        {
            DebugLog.Error("打包失败 读取配置文件失败");
            return false;
        }
        VQ_Config.GetInstance().LoadConfigINI(bytes);
        return true;
    }

    /// <summary>Requests the update list.</summary>
    public void AddData() =>
        GameSocket
            .GetInstance()
            .HttpGet(
                $"{ListServer}/{m_packageVersion}/{m_platformName}/1/update.txt",
                GetUpdateListReplySuccess,
                GetUpdateListReplyFailure,
                ListTimeoutSeconds,
                true
            );

    public void GetUpdateListReplySuccess(string text)
    {
        // The request runs on the connection's object, so it can outlive this component.
        if (this == null)
            return;
        string[] lines = text.Split('\n');
        DebugLog.Info("updateLines.Length" + lines.Length);
        VQ_DownloadHelper.TryParseUpdateToDownDataMap(lines, 1, -1, m_packageVersion, m_platformName, out var tasks);
        updateSize = tasks.Sum(task => task.Size);
        Engine.AddCDN(FileServer);
        Engine.AddTasks(tasks);
        Engine.StartTasks();
    }

    public void GetUpdateListReplyFailure(string error, string code) =>
        DebugLog.Info($"GetUpdateListReplyFailure = {error}\n{code}\n");

    public void OnVerifyFinishEvent() => Engine.StartDownload();

    protected override void WhenEnabled()
    {
        Unsubscribe();
        subscribed = Engine;
        subscribed.VerifyFinishEvent += OnVerifyFinishEvent;
        subscribed.HttpWebRequestFailEvent += OnRequestFailed;
        subscribed.DownloadFinishEvent += OnDownloadFinished;
        subscribed.DownloadProgressEvent += OnProgress;
        subscribed.CurrentDownloadSizeEvent += OnSize;
        if (!LoadConfig())
            return;
        Engine.SetSaveRootPath(Util.DataPath + SaveFolder);
        AddData();
    }

    /// <summary>A disabled probe starts no download, but it still follows a running one.</summary>
    protected override void WhenDisabled()
    {
        if (subscribed != null)
            subscribed.VerifyFinishEvent -= OnVerifyFinishEvent;
    }

    protected override void WhenDestroyed() => Unsubscribe();

    protected override void WhenQuitting() => Engine.StopDownload();

    protected override void EachGuiPass()
    {
        if (GuiLayout.Button("停止"))
            Engine.StopDownload();
        if (GuiLayout.Button("暂停"))
            Engine.PauseDownload();
        if (GuiLayout.Button("继续"))
            Engine.ContinueDownload();
        if (GuiLayout.Button("重新开始"))
        {
            Engine.ResetState();
            AddData();
        }
        if (GuiLayout.Button("清空"))
            DebugLog.Info("test");
    }

    private void Unsubscribe()
    {
        if (subscribed == null)
            return;
        subscribed.VerifyFinishEvent -= OnVerifyFinishEvent;
        subscribed.HttpWebRequestFailEvent -= OnRequestFailed;
        subscribed.DownloadFinishEvent -= OnDownloadFinished;
        subscribed.DownloadProgressEvent -= OnProgress;
        subscribed.CurrentDownloadSizeEvent -= OnSize;
    }

    /// <summary>Runs on the download thread, where the engine's singleton must not be looked up.</summary>
    private void OnRequestFailed(string uri, Exception failure)
    {
        if (failure is HttpRequestException http)
        {
            if (http.StatusCode is { } status)
                DebugLog.Error("网页响应码： " + status);
            else if (http.HttpRequestError is HttpRequestError.ConnectionError or HttpRequestError.NameResolutionError)
                DebugLog.Error("没网络了");
            DebugLog.Error($"[ 应用层 ] {uri} => {failure}");
        }
        subscribed!.PauseDownload();
    }

    private void OnDownloadFinished()
    {
        DebugLog.Error($"下载完成 {size} / {updateSize}   {progress:G7}");
        isLogEnabled = true;
    }

    private void OnProgress(float value)
    {
        progress = value;
        if (isLogEnabled)
            DebugLog.Error($"{value:G7}");
    }

    private void OnSize(long value)
    {
        size = value;
        if (isLogEnabled)
            DebugLog.Error(value);
    }
}
