namespace VQ.SDK;

/// <summary>The regional publisher's Java class behind the main SDK's interface, with the edition's own operations beside it.</summary>
public sealed class TaviAndroidSDK : ZRBaseSDK
{
    private readonly IJavaClass javaClass = JavaBridge.FindClass("com.pvk.pv518.SDKTools");

    public void OnGameAwake(string name) => javaClass.CallStatic("OnGameAwake", name);
    public void Init(string name, string version) => javaClass.CallStatic("Init", name, version);
    public void Login() => javaClass.CallStatic("OnLogin");
    public void LogOut() => javaClass.CallStatic("OnLogout");
    public void SwitchAccount() => AboutCharactor("", "", "", "", "");
    public void SetRoleInfo(string json) => javaClass.CallStatic("PlatformRoleInfo", json);
    public void OpenAccountCenter() => javaClass.CallStatic("PlatformAccountCenter");
    public void ExitGame() => javaClass.CallStatic("PlatformExitGame");
    public void Pay() { }
    public string GetUserMac() => ZRAndroidSDK.MacOfActivity();
    public void OnPointEvent(string logID, string logKey, string logValue) => javaClass.CallStatic("OnPointEvent", logID, logKey, logValue);
    public void Share(int typeId, string jsonStr) => javaClass.CallStatic("ZRShare", typeId, jsonStr);
    public string GetCPU() => javaClass.CallStatic<string>("GetCPU");
    public void OpenActivityNotice() => javaClass.CallStatic("OpenActivityNotice");
    public void CopyTextToSystem(string str) => javaClass.CallStatic("CopyTextToSystem", str);
    public void SendGameProcess(int eventId) => javaClass.CallStatic("SendGameProcess", eventId);
    public void OpenActivityDetils(string activityId, string roleLevel, string roleVipLevel) => javaClass.CallStatic("OpenActivityDetils", activityId, roleLevel, roleVipLevel);
    public void GetUpdateCDNPath() => javaClass.CallStatic("GetUpdateCDNPath");
    public void Recharge(string json) => Pay(json);
    public void OnCDKeyExchangeV2(string cdkey, string url, string param) => javaClass.CallStatic("OnCDKeyExchangeV2", cdkey, url, param);
    public string GetDeviceScreenInfo() => javaClass.CallStatic<string>("GetDeviceScreenInfo");
    public string GetClientIP() => javaClass.CallStatic<string>("GetClientIP");
    public string GetsnId() => javaClass.CallStatic<string>("GetsnId");
    public string GetServiceId() => javaClass.CallStatic<string>("GetServiceId");
    public string GetServiceCode() => javaClass.CallStatic<string>("GetServiceCode");
    public bool RequestMultiplePermissionResult(string data) => javaClass.CallStatic<bool>("RequestMultiplePermissionResult", data);
    public void SendAnalyticsInfoLog(string logkey, string jsonStr) => javaClass.CallStatic("SendAnalyticsInfoLog", logkey, jsonStr);
    public string GetLocalId() => javaClass.CallStatic<string>("GetLocalId");
    public void OpenAgreement() => javaClass.CallStatic("OpenAgreement");
    public void OpenSDKLog(bool open) => javaClass.CallStatic("OpenSDKLog", open);
    public void OpenWebView(string url) => javaClass.CallStatic("OpenWebView", url);
    public void OpenQuestionnaire(string activityId, string roleLevel, string roleVipLevel, string jsonStr) =>
        javaClass.CallStatic("OpenQuestionnaire", activityId, roleLevel, roleVipLevel, jsonStr);

    public void Pay(string orderInfo) => javaClass.CallStatic("Pay", orderInfo);
    public void InitLanguage(string languageStr) => javaClass.CallStatic("InitLanguage", languageStr);
    public void SetPermission() => javaClass.CallStatic("SetPermission");
    public void OnPaymentUseSdk() => javaClass.CallStatic("OnPaymentUseSdk");
    public void ShowDashboard() => javaClass.CallStatic("ShowDashboard");
    public void DailyPush(string isPush) => javaClass.CallStatic("DailyPush", isPush);
    public void CompleteNoviceGuidance() => javaClass.CallStatic("CompleteNoviceGuidance");
    public void SetLanguage(string languageStr) => javaClass.CallStatic("SetLanguage", languageStr);
    public void ClickScore() => javaClass.CallStatic("ClickScore");
    public void CloseScore() => javaClass.CallStatic("CloseScore");
    public void DeleteAccount() => javaClass.CallStatic("DeleteAccount");

    /// <summary>Java does not hear of the state.</summary>
    public void AboutCharactor(string aboutCharactorState, string areaId, string roleId, string roleName, string roleLevel) =>
        javaClass.CallStatic("AboutCharactor", areaId, roleId, roleName, roleLevel);
}
