/// <summary>
/// Forwards every call to the publisher's Java class on the caller's thread. Java errors are thrown to the caller.
/// </summary>
public class ZRAndroidSDK : ZRBaseSDK
{
    /// <summary>
    /// Looked up once, in the constructor, and shared by the calls below except GetUserMac, which
    /// finds its own class. Derived editions use it in their overrides.
    /// </summary>
    private protected readonly IJavaClass sdkClass;

    public ZRAndroidSDK()
        : this("com.zembrano.qmrt.SDK.QMRTSDK") { }

    /// <summary>For an edition whose publisher's class has nearly the same methods.</summary>
    private protected ZRAndroidSDK(string className) => sdkClass = JavaBridge.FindClass(className);

    /// <summary>
    /// The name passed to CallStatic selects the Java method at run time. A misspelt name or wrong
    /// argument types still compile and show up only when the call is made.
    /// </summary>
    public void OnGameAwake(string name) => sdkClass.CallStatic("OnGameAwake", name);

    public void Init(string name, string version) => sdkClass.CallStatic("Init", name, version);

    /// <summary>
    /// Login, LogOut, SwitchAccount and Recharge are virtual, so an edition can call its
    /// publisher's class differently for them. The other methods cannot be overridden, so that
    /// class must offer them under the names used here.
    /// </summary>
    public virtual void Login() => sdkClass.CallStatic("PlatformLogin");

    public virtual void LogOut() => sdkClass.CallStatic("PlatformLogout");

    public virtual void SwitchAccount() => sdkClass.CallStatic("PlatformSwitchAccount");

    public void SetRoleInfo(string json) => sdkClass.CallStatic("PlatformRoleInfo", json);

    public void OpenAccountCenter() => sdkClass.CallStatic("PlatformAccountCenter");

    public void ExitGame() => sdkClass.CallStatic("PlatformExitGame");

    /// <summary>
    /// Does nothing; payments go through Recharge.
    /// </summary>
    public void Pay() { }

    public void OnPointEvent(string logID, string logKey, string logValue) =>
        sdkClass.CallStatic("OnPointEvent", logID, logKey, logValue);

    /// <summary>
    /// The Java method is called ZRShare, so searching the Java side for "Share" alone as a full
    /// name finds nothing.
    /// </summary>
    public void Share(int typeId, string jsonStr) => sdkClass.CallStatic("ZRShare", typeId, jsonStr);

    /// <summary>
    /// The typed form of CallStatic returns Java's answer directly, so the caller waits until the
    /// Java method is done.
    /// </summary>
    public string GetCPU() => sdkClass.CallStatic<string>("GetCPU");

    public void OpenActivityNotice() => sdkClass.CallStatic("OpenActivityNotice");

    public void CopyTextToSystem(string str) => sdkClass.CallStatic("CopyTextToSystem", str);

    public void SendGameProcess(int eventId) => sdkClass.CallStatic("SendGameProcess", eventId);

    public void OpenActivityDetils(string activityId, string roleLevel, string roleVipLevel) =>
        sdkClass.CallStatic("OpenActivityDetils", activityId, roleLevel, roleVipLevel);

    /// <summary>
    /// Returns nothing despite its name: the call only starts the request, and no path comes back
    /// through this method.
    /// </summary>
    public void GetUpdateCDNPath() => sdkClass.CallStatic("GetUpdateCDNPath");

    /// <summary>
    /// Sends the order's JSON to PlatformPay; the method returns no result, so a normal return does
    /// not tell whether the payment succeeded.
    /// </summary>
    public virtual void Recharge(string json) => sdkClass.CallStatic("PlatformPay", json);

    public void OnCDKeyExchangeV2(string cdkey, string url, string param) =>
        sdkClass.CallStatic("OnCDKeyExchangeV2", cdkey, url, param);

    public string GetDeviceScreenInfo() => sdkClass.CallStatic<string>("GetDeviceScreenInfo");

    public string GetClientIP() => sdkClass.CallStatic<string>("GetClientIP");

    public string GetsnId() => sdkClass.CallStatic<string>("GetsnId");

    public string GetServiceId() => sdkClass.CallStatic<string>("GetServiceId");

    public string GetServiceCode() => sdkClass.CallStatic<string>("GetServiceCode");

    /// <summary>
    /// The permissions are described in the data text, and the single bool is Java's answer for the
    /// whole request.
    /// </summary>
    public bool RequestMultiplePermissionResult(string data) =>
        sdkClass.CallStatic<bool>("RequestMultiplePermissionResult", data);

    public void SendAnalyticsInfoLog(string logkey, string jsonStr) =>
        sdkClass.CallStatic("SendAnalyticsInfoLog", logkey, jsonStr);

    public string GetLocalId() => sdkClass.CallStatic<string>("GetLocalId");

    public void OpenAgreement() => sdkClass.CallStatic("OpenAgreement");

    public void OpenSDKLog(bool open) => sdkClass.CallStatic("OpenSDKLog", open);

    public void OpenWebView(string url) => sdkClass.CallStatic("OpenWebView", url);

    public void OpenQuestionnaire(string activityId, string roleLevel, string roleVipLevel, string jsonStr) =>
        sdkClass.CallStatic("OpenQuestionnaire", activityId, roleLevel, roleVipLevel, jsonStr);

    /// <summary>
    /// Asks the running activity instead of an SDK. The Java handles are released even if the call fails.
    /// </summary>
    public string GetUserMac()
    {
        using IJavaClass holder = JavaBridge.FindClass(JavaBridge.ActivityHolder);
        using IJavaObject activity = holder.GetStatic("currentActivity");
        // The string is fetched before the two handles are released, the activity first and then
        // its holder, in reverse order of their declaration.
        return activity.Call<string>("SDKGetUserMac");
    }
}
