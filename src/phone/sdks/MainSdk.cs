using Stage;

namespace Phone;

/// <summary>The publisher's account and payment SDK. Its results have the shape that the game's scripts read.</summary>
internal sealed class MainSdk : JavaClass
{
    private const string Channel = "1111";
    private const string ServiceId = "1000000000000000001";
    private const string Initialised =
        $$"""{"errorCode":0,"snid":"{{Channel}}","ServiceId":"{{ServiceId}}","channelid":"1000000000000001","switchAccountEnable":true,"userCenterEnable":true,"logoutEnable":true}""";
    private const string LoggedIn =
        $$"""{"errorCode":0,"gameid":"100001","token":"phone-login-token","snid":"{{Channel}}","channelid":"{{Channel}}"}""";
    private const string Done = """{"errorCode":0}""";

    public MainSdk()
        : base("com.zembrano.qmrt.SDK.QMRTSDK")
    {
        SetsListener("OnGameAwake(S)");
        SetsListener("Init(SS)", call => call.Reply("OnSDKInitFinish", Initialised));

        Answers("PlatformLogin()", "OnSDKLoginFinish", LoggedIn);
        Answers("PlatformLogout()", "OnSDKLogoutFinish", Done);
        Answers("PlatformPay(S)", "OnSDKPayFinish", Done);
        Answers("PlatformExitGame()", "OnSDKExitgameFinish", Done);
        Answers("ZRShare(IS)", "OnSDKShareFinish", Done);
        Answers("OnCDKeyExchangeV2(SSS)", "CDKeyExchangeFinish", Done);
        // The hot update waits for this response. An empty one makes it use its configured addresses.
        Answers("GetUpdateCDNPath()", "GetUpdateCDNPathSuccessCB", "");

        Gives("RequestMultiplePermissionResult(S)B", Grant);
        Gives("GetDeviceScreenInfo()S", _ => "{}");
        Gives("GetCPU()S", _ => SystemInfo.ProcessorType);
        Gives("GetClientIP()S", _ => "127.0.0.1");
        Gives("GetsnId()S", _ => Channel);
        Gives("GetServiceId()S", _ => ServiceId);
        Does("CopyTextToSystem(S)", call => Clipboard.Text = call.Text(0) ?? "");

        RecordsOnly(
            "PlatformSwitchAccount()",
            "PlatformRoleInfo(S)",
            "PlatformAccountCenter()",
            "OnPointEvent(SSS)",
            "OpenActivityNotice()",
            "SendGameProcess(I)",
            "OpenActivityDetils(SSS)",
            "GetServiceCode()S",
            "SendAnalyticsInfoLog(SS)",
            "GetLocalId()S",
            "OpenAgreement()",
            "OpenSDKLog(B)",
            "OpenWebView(S)",
            "OpenQuestionnaire(SSSS)"
        );
    }

    private static object Grant(Invocation call)
    {
        call.Reply("OnMultiplePermissionsResultFinish", Done);
        return true;
    }
}
