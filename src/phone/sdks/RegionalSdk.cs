namespace Phone;

/// <summary>A regional publisher's SDK. Its calls are only recorded.</summary>
internal sealed class RegionalSdk : JavaClass
{
    public RegionalSdk()
        : base("com.pvk.pv518.SDKTools") =>
        RecordsOnly(
            "OnGameAwake(S)",
            "Init(SS)",
            "OnLogin()",
            "OnLogout()",
            "AboutCharactor(SSSS)",
            "PlatformRoleInfo(S)",
            "PlatformAccountCenter()",
            "PlatformExitGame()",
            "OnPointEvent(SSS)",
            "ZRShare(IS)",
            "GetCPU()S",
            "OpenActivityNotice()",
            "CopyTextToSystem(S)",
            "SendGameProcess(I)",
            "OpenActivityDetils(SSS)",
            "GetUpdateCDNPath()",
            "Pay(S)",
            "OnCDKeyExchangeV2(SSS)",
            "GetDeviceScreenInfo()S",
            "GetClientIP()S",
            "GetsnId()S",
            "GetServiceId()S",
            "GetServiceCode()S",
            "RequestMultiplePermissionResult(S)B",
            "SendAnalyticsInfoLog(SS)",
            "GetLocalId()S",
            "OpenAgreement()",
            "OpenSDKLog(B)",
            "OpenWebView(S)",
            "OpenQuestionnaire(SSSS)",
            "InitLanguage(S)",
            "SetPermission()",
            "OnPaymentUseSdk()",
            "ShowDashboard()",
            "DailyPush(S)",
            "CompleteNoviceGuidance()",
            "SetLanguage(S)",
            "ClickScore()",
            "CloseScore()",
            "DeleteAccount()"
        );
}
