using Stage;

namespace Phone;

/// <summary>The publisher's account and payment SDK. Its results have the shape that the game's scripts read.</summary>
internal static class MainSdk
{
    private const string Initialised = """{"errorCode":0,"snid":"1111","ServiceId":"1000000000000000001","channelid":"1000000000000001","switchAccountEnable":true,"userCenterEnable":true,"logoutEnable":true}""";
    private const string LoggedIn = """{"errorCode":0,"gameid":"100001","token":"phone-login-token","snid":"1111","channelid":"1111"}""";
    private const string Done = """{"errorCode":0}""";

    public static JavaClass Make(PhoneWorld phone)
    {
        JavaClass sdk = new("com.zembrano.qmrt.SDK.QMRTSDK");

        JavaClass Answers(string signature, string method, string text) =>
            sdk.Has(signature, _ => { phone.Answer(sdk, signature[..signature.IndexOf('(')], method, text); });

        Answers("Init(SS)", "OnSDKInitFinish", Initialised);
        Answers("PlatformLogin()", "OnSDKLoginFinish", LoggedIn);
        Answers("PlatformLogout()", "OnSDKLogoutFinish", Done);
        Answers("PlatformPay(S)", "OnSDKPayFinish", Done);
        Answers("PlatformExitGame()", "OnSDKExitgameFinish", Done);
        Answers("ZRShare(IS)", "OnSDKShareFinish", Done);
        Answers("OnCDKeyExchangeV2(SSS)", "CDKeyExchangeFinish", Done);
        // The hot update waits for this answer; no addresses means that it goes on with its own.
        Answers("GetUpdateCDNPath()", "GetUpdateCDNPathSuccessCB", "");
        return sdk.HasListener("OnGameAwake(S)")
            .Has("RequestMultiplePermissionResult(S)B", _ => { phone.Answer(sdk, "RequestMultiplePermissionResult", "OnMultiplePermissionsResultFinish", Done); return true; })
            .Has("CopyTextToSystem(S)", a => { Clipboard.Text = (string?)a[0] ?? ""; })
            .Has("GetDeviceScreenInfo()S", _ => "{}")
            .Has("GetCPU()S", _ => SystemInfo.ProcessorType)
            .Has("GetClientIP()S", _ => "127.0.0.1")
            .Has("GetsnId()S", _ => "1111")
            .Has("GetServiceId()S", _ => "1000000000000000001")
            .Has("PlatformSwitchAccount()", "PlatformRoleInfo(S)", "PlatformAccountCenter()", "OnPointEvent(SSS)", "OpenActivityNotice()", "SendGameProcess(I)",
                "OpenActivityDetils(SSS)", "GetServiceCode()S", "SendAnalyticsInfoLog(SS)", "GetLocalId()S", "OpenAgreement()", "OpenSDKLog(B)", "OpenWebView(S)", "OpenQuestionnaire(SSSS)");
    }

    public static JavaClass MakeActivityHolder() => new JavaClass(JavaBridge.ActivityHolder)
        .HasStatic("currentActivity", new JavaClass("stage.phone.Activity").Has("SDKGetUserMac()S", _ => Services.MacAddress));
}
