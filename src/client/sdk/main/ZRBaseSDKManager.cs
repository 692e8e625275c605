/*
 * Puts one object between the game and the SDK implementation that suits the device. Requests go
 * down through mZRSDK, and answers come back through ZRBaseSDKListener or directly from
 * ZREditorSDK into the methods that invoke the callback fields. An answer may arrive before the
 * request returns, so a callback has to be set before its request is made. Tracking methods
 * collect their members and end in Track, which writes them as JSON. Failed updates first pass
 * through LookUp, which leaves the main thread to resolve the server and returns to it before
 * anything is sent.
 */
using Stage.Web;
using VQ.Manager;
using VQ.SDK;
using JsonData = System.Collections.Generic.OrderedDictionary<string, object?>;

/// <summary>
/// The entry point of scripts and the client to the publisher's SDK. Results go to the callbacks that scripts set here,
/// and are dropped if the callback is not set. Events that only the client sends never throw, because no step of the
/// start or of an update may depend on analytics.
/// </summary>
public class ZRBaseSDKManager : VQ_Singleton<ZRBaseSDKManager>
{
    public const string EventCheckUpdate_FAIL_ZHU = "Game_Check_Update_FAIL_ZHU";
    public const string EventCheckUpdate__FAIL_BEI = "Game_Check_Update_FAIL_BEI";
    public const string EventCheckUpdate__FAIL_YUAN = "Game_Check_Update_FAIL_YUAN";
    /// <summary>
    /// Shared by the custom events of OnCustomPointEvent and TrackAction, so only their members,
    /// above all actId, tell those events apart.
    /// </summary>
    private const string CustomEventId = "1003";
    private const string CustomEventKey = "role-act";

    /// <summary>States of an update that runs while the game is played.</summary>
    private static class UpdateState
    {
        public const string Start = "1";
        public const string success = "2";
        public const string fail = "3";
    }

    private readonly ZRBaseSDK mZRSDK;
    /// <summary>
    /// Dictionaries that Track reuses from event to event. A node goes back to the pool as soon as
    /// its JSON is sent, so nothing may keep a reference to one.
    /// </summary>
    private readonly VQ_ObjectPoolEx<JsonData> JsonDataPool = new();

    public Action<string>? OnSDKInitFinish;
    public Action<string>? OnSDKLoginFinish;
    public Action<string>? OnSDKLogoutFinish;
    public Action<string>? OnSDKPayFinish;
    public Action<string>? OnSDKExitgameFinish;
    public Action<string>? OnSDKShareFinish;
    public Action<string>? OnCDKeyExchangeFinish;
    public Action<string>? OnNoticeJumpFinish;
    public Action<string>? OnMultiplePermissionsResultFinish;

    /// <summary>Read once, when the manager is created. A later change has no effect.</summary>
    public bool useSDK = StageHost.Current.Device.HasPublisherSdk;

    /// <summary>The device's push token.</summary>
    public string AppleToken = "";

    public ZRBaseSDKManager()
    {
        // The second function empties a node between uses. Without it, members of an earlier
        // event, such as failType, would be sent again with a later one.
        JsonDataPool.InitPool(null, node => node.Clear());
        // Field initializers run before the constructor's body, so useSDK already has its value
        // here.
        mZRSDK = useSDK ? new ZRAndroidSDK() : new ZREditorSDK();
    }

    /// <summary>
    /// Reading this creates the listener if there is none yet, so the SDK is not given the name of
    /// an object that does not exist.
    /// </summary>
    private static string ListenerName => ZRBaseSDKListener.GetInstance().Name;

    /// <summary>Creates the listeners and registers them with the SDK.</summary>
    public void OnGameAwake() => mZRSDK.OnGameAwake(ListenerName);

    public void SDKInit(string version) => mZRSDK.Init(ListenerName, version);

    public void SDKLogin()
    {
        SDKLogger.Info(this, "SDKLogin");
        mZRSDK.Login();
    }

    public void SDKLogOut() => mZRSDK.LogOut();

    public void SDKSwitchAccount() => mZRSDK.SwitchAccount();

    public void SDKSetRoleInfo(string json) => mZRSDK.SetRoleInfo(json);

    public void SDKAccountCenter() => mZRSDK.OpenAccountCenter();

    public void SDKExitGame() => mZRSDK.ExitGame();

    public string GetUserMac() => mZRSDK.GetUserMac();

    public void ShowGameNotice()
    {
        // The message says that the method which opens the notice was called, preceded by the
        // runtime type's name.
        DebugLog.Error($"{GetType().Name}调用了打开公告方法");
        mZRSDK.OpenActivityNotice();
    }

    public void SendGameProcess(int eventId) => mZRSDK.SendGameProcess(eventId);

    public void OnPointEvent(string id, string key, string json) => mZRSDK.OnPointEvent(id, key, json);

    public void Share(int typeId, string jsonStr) => mZRSDK.Share(typeId, jsonStr);

    public void PostBI(string snid, string uid, string mac, string service_code) { }

    public void CopyTextToSystem(string str) => mZRSDK.CopyTextToSystem(str);

    /// <summary>Always empty, although the SDK knows the processor.</summary>
    public string GetCpuInfo() => "";

    public void OpenActivityDetils(string activityId, string roleLevel, string roleVipLevel) =>
        mZRSDK.OpenActivityDetils(activityId, roleLevel, roleVipLevel);

    public void GetUpdateCDNPath() => mZRSDK.GetUpdateCDNPath();

    public void Recharge(string json) => mZRSDK.Recharge(json);

    public void OnCDKeyExchangeV2(string cdkey, string url, string param) =>
        mZRSDK.OnCDKeyExchangeV2(cdkey, url, param);

    public string GetDeviceScreenInfo() => mZRSDK.GetDeviceScreenInfo();

    public string GetClientIP() => mZRSDK.GetClientIP();

    public string GetsnId() => mZRSDK.GetsnId();

    public string GetServiceId() => mZRSDK.GetServiceId();

    public string GetServiceCode() => mZRSDK.GetServiceCode();

    public string GetLocalId() => mZRSDK.GetLocalId();

    public bool RequestMultiplePermissionResult(string permission) =>
        mZRSDK.RequestMultiplePermissionResult(permission);

    public void OpenAgreement() => mZRSDK.OpenAgreement();

    public void OpenSDKLog(bool open) => mZRSDK.OpenSDKLog(open);

    public void OpenWebView(string url) => mZRSDK.OpenWebView(url);

    public void OpenQuestionnaire(string activityId, string roleLevel, string roleVipLevel, string jsonStr) =>
        mZRSDK.OpenQuestionnaire(activityId, roleLevel, roleVipLevel, jsonStr);

    /// <summary>Can be called from any thread. The SDK is called on the main thread.</summary>
    public void SendAnalyticsInfoLog(string logkey, string jsonStr) =>
        VQ_LoomManager.GetInstance().QueueOnMainThread(() => mZRSDK.SendAnalyticsInfoLog(logkey, jsonStr));

    /// <summary>The version of the installed content, in brackets and with a space after them.</summary>
    public string GetFullVersion() => $"【{VQ_DownloadManager.GetInstance().GetFullVersion()}】 ";

    public void SDKInitFinish(string json) => OnSDKInitFinish?.Invoke(json);

    public void SDKLoginFinish(string json)
    {
        // A login answer that finds no callback leaves a line in the log, while the neighbouring
        // methods drop theirs silently.
        if (OnSDKLoginFinish is null)
            DebugLog.Info("OnSDKLoginFinish is null");
        else
            OnSDKLoginFinish(json);
    }

    public void SDKLogoutFinish(string json) => OnSDKLogoutFinish?.Invoke(json);

    public void SDKPayFinish(string json) => OnSDKPayFinish?.Invoke(json);

    public void ExitgameFinish(string json) => OnSDKExitgameFinish?.Invoke(json);

    public void SDKShareFinish(string json) => OnSDKShareFinish?.Invoke(json);

    public void CDKeyExchangeFinish(string json) => OnCDKeyExchangeFinish?.Invoke(json);

    /// <summary>
    /// Sends a key with an optional value. On iOS the key "open" becomes "open_IOS", which keeps
    /// the platforms apart in the statistics. If the value is null or empty, actName is left out
    /// altogether, whereas TrackAction sends it even when it is empty. Nothing guards this call, so
    /// an exception from the SDK reaches the caller.
    /// </summary>
    public void OnCustomPointEvent(string key, string? value = null)
    {
        string actId = VQ_LuaDefine.STAGE_IOS() ? key + "_IOS" : key;
        if (string.IsNullOrEmpty(value))
            Track(CustomEventId, CustomEventKey, ("actId", actId));
        else
            Track(CustomEventId, CustomEventKey, ("actId", actId), ("actName", value));
    }

    public void LogCustomEventDot(string actId, string arg)
    {
        SDKLogger.Must(this, $"<b>OnPointEvent</b> >>> actId = {actId}, arg = {arg}");
        // The argument travels as detail, and the members that have no value here are sent empty.
        // Guard keeps a failure in serialization or in the SDK away from the client's own steps.
        DebugLog.Guard(() => TrackAction("", "", actId, "", arg));
    }

    /// <summary>
    /// The installed version is put before the detail, so that a report can be matched to the
    /// content that produced it. Unlike the overload for script errors, this one runs unguarded and
    /// masks nothing in the detail.
    /// </summary>
    public void LogCustomEventDotLua(string actId, string actName, string detail) =>
        TrackAction("lua", "Log", actId, actName, GetFullVersion() + detail);

    /// <summary>Reports a script error. Its text may quote the script's data, including secrets.</summary>
    public void LogCustomEventDotLua(string LuaException) =>
        DebugLog.Guard(() =>
            TrackAction(
                "lua",
                "Exception",
                "LuaException",
                "LuaException",
                GetFullVersion() + Secrets.HideIn(LuaException)
            )
        );

    /// <param name="updateDetail">The update's round; above 2 it runs while the game is played.</param>
    public void OnHotUpdateStartPointEvent(string url, string updateDetail) =>
        TrackUpdate(UpdateState.Start, "4001", "resource-update-start", url, updateDetail);

    public void OnHotUpdateSuccessPointEvent(string url, string updateDetail) =>
        TrackUpdate(UpdateState.success, "4002", "resource-update-success", url, updateDetail);

    /// <summary>
    /// Picks the event by the update's round. Round "2" sends the given id and key with the address
    /// and the round, while round "3" sends the event of OnPlayHotUpdatePointEvent, which carries
    /// the state instead and ignores id and key.
    /// </summary>
    private void TrackUpdate(string state, string id, string key, string url, string updateDetail) =>
        DebugLog.Guard(() =>
        {
            // The raw address is passed on here because OnPlayHotUpdatePointEvent converts it
            // itself. The other branch has to do so on its own.
            if (IsPlayHotUpdate(updateDetail))
                OnPlayHotUpdatePointEvent(state, url, updateDetail, "", "");
            else
                Track(id, key, ("dataPath", LoggedAddress.Of(url)), ("detail", Round(updateDetail)));
        });

    public void OnHotUpdateFailPointEvent(string key, string url, string failMsg, string updateDetail)
    {
        (url, failMsg) = (LoggedAddress.Of(url), Secrets.HideIn(failMsg));
        // Both branches look up the server first, so the event has usually not been sent when this
        // method returns. The address and the message were converted before this point, so the
        // lookup thread and the event see only the converted values.
        if (IsPlayHotUpdate(updateDetail))
            OnPlayHotUpdatePointEvent(UpdateState.fail, url, updateDetail, key, failMsg);
        else
            LookUp(
                url,
                servers =>
                    Track(
                        "4003",
                        "resource-update-fail",
                        ("dataPath", url),
                        ("failType", failMsg),
                        ("dataCDNIP", servers),
                        ("detail", Failure(key, servers, url, updateDetail))
                    )
            );
    }

    /// <summary>
    /// Reports an update that runs during play, with one event id for all states. States "1" and
    /// "2" are sent before the method returns and ignore key and failMsg. State "3" needs the
    /// server's addresses and is therefore sent later, through LookUp.
    /// </summary>
    public void OnPlayHotUpdatePointEvent(string state, string url, string updateDetail, string key, string failMsg)
    {
        (url, failMsg) = (LoggedAddress.Of(url), Secrets.HideIn(failMsg));
        const string Id = "4013";
        const string Key = "resourceupdate_custom";
        if (state != UpdateState.fail)
        {
            Track(
                Id,
                Key,
                ("actId", ""),
                ("actName", ""),
                ("state", state),
                ("dataPath", url),
                ("detail", Round(updateDetail))
            );
            return;
        }
        LookUp(
            url,
            servers =>
                Track(
                    Id,
                    Key,
                    ("actId", ""),
                    ("actName", ""),
                    ("state", state),
                    ("failType", failMsg),
                    ("dataCDNIP", servers),
                    ("dataPath", url),
                    ("detail", Failure(key, servers, url, updateDetail))
                )
        );
    }

    /// <summary>
    /// Finds the addresses of a URL's server on a thread of its own, because that takes many seconds when the network
    /// has failed, and then sends an event with them on the main thread.
    /// </summary>
    private static void LookUp(string url, Action<string> send)
    {
        // Fetched on the caller's thread, so the worker only uses an existing object and does not
        // cause the manager to be created there.
        VQ_LoomManager loom = VQ_LoomManager.GetInstance();
        // LongRunning asks for a thread outside the pool, so that slow lookups do not hold up
        // other pool work. Nobody waits for the task, so the event can be sent long after the
        // failure it describes.
        Task.Factory.StartNew(
            () =>
            {
                string servers = SDKTool.UrlToIp_New(url);
                // The SDK and JsonDataPool are touched only inside send, so they must be reached
                // from the main thread and not from the worker.
                loom.QueueOnMainThread(() => send(servers));
            },
            TaskCreationOptions.LongRunning
        );
    }

    /// <summary>
    /// Only a whole number above 2 counts: "3" gives true, while "2", "abc" and null give false and
    /// are reported as an update at the start.
    /// </summary>
    public bool IsPlayHotUpdate(string updateDetail) => int.TryParse(updateDetail, out int round) && round > 2;

    private static string Round(string updateDetail) => "updateTime = > " + updateDetail;

    /// <summary>
    /// Joins the parts with bars, for example "key | user IP | servers | url | updateTime = &gt;
    /// 1". It is called from the callbacks given to LookUp, so the user's IP is read when the event
    /// is sent and not when the update failed.
    /// </summary>
    private static string Failure(string key, string servers, string url, string updateDetail) =>
        $"{key} | {SDKTool.GetUserIP()} | {servers} | {url} | {Round(updateDetail)}";

    /// <summary>
    /// Sends the same five members in the same order each time, with empty text where a caller has
    /// nothing to say.
    /// </summary>
    private void TrackAction(string classifiedId, string classifiedName, string actId, string actName, string detail) =>
        Track(
            CustomEventId,
            CustomEventKey,
            ("classifiedId", classifiedId),
            ("classifiedName", classifiedName),
            ("actId", actId),
            ("actName", actName),
            ("detail", detail)
        );

    /// <summary>
    /// Turns the members into JSON and hands it to the SDK. The ordered dictionary keeps the order
    /// of the arguments, and a repeated key would overwrite the earlier value. A lambda cannot
    /// capture the span, so callers that send later must build the members inside their own lambda.
    /// </summary>
    private void Track(string id, string key, params ReadOnlySpan<(string Key, string? Value)> members)
    {
        JsonData node = JsonDataPool.New();
        try
        {
            // A null value becomes empty text, so the key is still present in the JSON.
            foreach (var member in members)
                node[member.Key] = member.Value ?? "";
            mZRSDK.OnPointEvent(id, key, JsonText.Write(node));
        }
        finally
        {
            // Runs even if writing or the SDK throws, so the node is not lost to the pool. The SDK
            // received only finished text, so the node is free for the next event.
            JsonDataPool.Recycle(node);
        }
    }
}
