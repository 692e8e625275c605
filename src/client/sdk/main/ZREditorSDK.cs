/// <summary>Answers synchronously without any SDK, so callbacks must be set before the request.</summary>
public sealed class ZREditorSDK : ZRBaseSDK
{
    /// <summary>
    /// Reports account switching, the user center and logout as enabled, so the parts of the game
    /// that depend on these flags can be tried, although SwitchAccount and OpenAccountCenter do
    /// nothing here.
    /// </summary>
    private const string TESTINITSTR =
        """{"errorCode":0,"snid":"1111","ServiceId":"1000000000000000001","channelid":"1000000000000001","switchAccountEnable":true,"userCenterEnable":true,"logoutEnable":true}""";
    private const string TESLOGINSTR =
        """{"errorCode":0,"gameid":"100001","token":"tmvqhrz","snid":"1111","channelid":"1111"}""";

    /// <summary>
    /// Looked up at each use and not in a constructor, because the manager creates this object in
    /// its own constructor and is not yet finished at that point.
    /// </summary>
    private static ZRBaseSDKManager Manager => ZRBaseSDKManager.GetInstance();

    public void OnGameAwake(string name) { }

    /// <summary>
    /// The callback runs inside this call, before Init returns, and both arguments are ignored.
    /// </summary>
    public void Init(string name, string version) => Manager.SDKInitFinish(TESTINITSTR);

    public void Login() => Manager.SDKLoginFinish(TESLOGINSTR);

    /// <summary>
    /// Invokes the callback field without the detour through SDKLogoutFinish. The effect is the
    /// same, and an unset callback is skipped.
    /// </summary>
    public void LogOut() => Manager.OnSDKLogoutFinish?.Invoke("");

    public void SwitchAccount() { }

    public void SetRoleInfo(string json) { }

    public void OpenAccountCenter() { }

    public void ExitGame() { }

    public void Pay() { }

    public string GetUserMac() => "";

    /// <summary>
    /// Events end here, but Track has already built and written the JSON, so that part also runs
    /// without an SDK.
    /// </summary>
    public void OnPointEvent(string logID, string logKey, string logValue) { }

    public void Share(int typeId, string jsonStr) { }

    public string GetCPU() => "";

    public void OpenActivityNotice() { }

    public void CopyTextToSystem(string str) => Clipboard.Text = str;

    public void SendGameProcess(int eventId) { }

    public void OpenActivityDetils(string activityId, string roleLevel, string roleVipLevel) { }

    /// <summary>
    /// Goes through the listener because this answer is delivered by the listener's event and not
    /// by a callback of the manager.
    /// </summary>
    public void GetUpdateCDNPath() => ZRBaseSDKListener.GetInstance().GetUpdateCDNPathSuccessCB("");

    /// <summary>
    /// Only logs. SDKPayFinish is not called, so a script that waits for the payment's result gets
    /// none in this mode.
    /// </summary>
    public void Recharge(string json) => DebugLog.Info("Recharge: " + Secrets.HideIn(json));

    public void OnCDKeyExchangeV2(string cdkey, string url, string param) =>
        DebugLog.Info(
            $"SDKExchangeV2: {Secrets.Hide(cdkey)}\turl: {Secrets.HideIn(url)}\tparam: {Secrets.HideIn(param)}"
        );

    public string GetDeviceScreenInfo() => "{}";

    public string GetClientIP() => "";

    public string GetsnId() => "";

    public string GetServiceId() => "";

    public string GetServiceCode() => "";

    /// <summary>
    /// Grants at once and does not raise OnMultiplePermissionsResultFinish, so the caller must go
    /// by the returned value.
    /// </summary>
    public bool RequestMultiplePermissionResult(string data) => true;

    public void SendAnalyticsInfoLog(string logkey, string jsonStr) { }

    public string GetLocalId() => "";

    public void OpenAgreement() { }

    public void OpenSDKLog(bool open) { }

    public void OpenWebView(string url) => DebugLog.Info("Editor mode cann't open webview: " + Secrets.HideIn(url));

    public void OpenQuestionnaire(string activityId, string roleLevel, string roleVipLevel, string jsonStr) { }

    public void ShowGameNotice(int noticeType) { }
}
