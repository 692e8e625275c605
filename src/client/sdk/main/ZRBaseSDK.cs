/// <summary>
/// The publisher's account, payment and tracking SDK. Asynchronous results go to <see cref="ZRBaseSDKListener"/>.
/// </summary>
public interface ZRBaseSDK
{
    void OnGameAwake(string name);
    void Init(string name, string version);
    void Login();
    void LogOut();
    void SwitchAccount();
    void SetRoleInfo(string json);
    void OpenAccountCenter();
    void ExitGame();

    /// <summary>Does nothing in any implementation. Payments go through <see cref="Recharge"/>.</summary>
    void Pay();
    string GetUserMac();
    void OnPointEvent(string logID, string logKey, string logValue);
    void Share(int typeId, string jsonStr);
    string GetCPU();
    void OpenActivityNotice();
    void CopyTextToSystem(string str);
    void SendGameProcess(int eventId);
    void OpenActivityDetils(string activityId, string roleLevel, string roleVipLevel);

    /// <summary>Answered exactly once by the listener; the hot update waits for it.</summary>
    void GetUpdateCDNPath();
    void Recharge(string json);
    void OnCDKeyExchangeV2(string cdkey, string url, string param);
    string GetDeviceScreenInfo();
    string GetClientIP();
    string GetsnId();
    string GetServiceId();
    string GetServiceCode();
    bool RequestMultiplePermissionResult(string data);
    void SendAnalyticsInfoLog(string logkey, string jsonStr);
    string GetLocalId();
    void OpenAgreement();
    void OpenSDKLog(bool open);
    void OpenWebView(string url);
    void OpenQuestionnaire(string activityId, string roleLevel, string roleVipLevel, string jsonStr);
}
