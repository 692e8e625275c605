using System.Text.Json;
using Stage;

namespace Phone;

/// <summary>The smaller SDKs beside the main one: voice, customer service, sharing, device queries, notifications, ads, wallet.</summary>
internal static class Services
{
    public const string MacAddress = "AA:BB:CC:DD:EE:FF";

    public static JavaClass Voice(PhoneWorld phone)
    {
        JavaClass sdk = new("com.zembrano.qmrt.ZRSDK");
        int microphone = 100, speaker = 100;

        foreach (string signature in new[] { "StopRecord()", "PlayRecord(S)", "PlayRecordChangeVoice(SI)", "SpeechToText(S)", "EnterRoom(SI)", "ExitRoom()" })
        {
            string operation = signature[..signature.IndexOf('(')];
            sdk.Has("ZRVoice_" + signature, a => { phone.Answer(sdk, "ZRVoice_" + operation, "ZRVoice_SuccessCB", JsonSerializer.Serialize(new { type = operation, id = a.FirstOrDefault() as string ?? "1" })); });
        }
        return sdk.HasListener("ZRSDK_OnGame(SBB)")
            .Has("ZRVoice_GetVoiceFileDuration(S)I", _ => 1000)
            .Has("ZRVoice_SetMicVolume(I)", a => { microphone = (int)a[0]!; })
            .Has("ZRVoice_GetMicVolume()I", _ => microphone)
            .Has("ZRVoice_SetSpeakerVolume(I)", a => { speaker = (int)a[0]!; })
            .Has("ZRVoice_GetSpeakerVolume()I", _ => speaker)
            .Has("ZRSDK_OnInit()", "ZRVoice_GetKeyValue(I)I", "ZRVoice_StartRecord()", "ZRVoice_CancelRecord()", "ZRVoice_StopPlayFile()", "ZRVoice_CancelRecording()",
                "ZRVoice_GetMicLevel()I", "ZRVoice_GetSpeakerLevel()I", "ZRVoice_ChangeRoomType(I)", "ZRVoice_EnableMic(B)", "ZRVoice_SetAudioMicVolume(I)", "ZRVoice_EnableSpeaker(B)",
                "ZRVoice_SetAudioSpeakerVolume(I)", "ZRVoice_EnableAudioCaptureDevice(B)", "ZRVoice_EnableAudioSend(B)", "ZRVoice_EnableAudioPlayDevice(B)", "ZRVoice_EnableAudioRecv(B)",
                "ZRVoice_EnableLoopBack(B)");
    }

    public static JavaClass CustomerService() => new JavaClass("com.zembrano.qmrt.ZRAIHelp").HasListener("ZRAIHelp_OnGame(SB)")
        .Has("ZRAIHelp_OnInit()", "ZRAIHelpShowConversation()", "ZRAIHelpShowConversation(S)", "ZRAIHelpShowAllFAQSections()", "ZRAIHelpShowAllFAQSections(IS)",
            "ZRAIHelpShowFAQSection(S)", "ZRAIHelpShowFAQSection(SIS)", "ZRAIHelpShowSingleFAQ(S)", "ZRAIHelpShowSingleFAQ(SIS)", "ZRAIHelpShowOperation()", "ZRAIHelpShowOperation(ISS)",
            "ZRAIHelpResetUserInfo()", "ZRAIHelpUpdateUserInfo(S)", "ZRAIHelpUpdateSDKLanguage(S)", "ZRAIHelpSetUploadLogPath(S)", "ZRAIHelpSetNetworkCheckHostAddress(S)");

    public static JavaClass Share(PhoneWorld phone)
    {
        JavaClass sdk = new("com.zembrano.qmrt.ZRShare");
        return sdk.HasListener("ZRShare_OnGame(SB)")
            .Has("ZRShare_OpenShareWall(S)", _ => { phone.Answer(sdk, "ZRShare_OpenShareWall", "ZRShare_OpenShareResultCB", """{"code":0}"""); })
            .Has("ZRShare_OpenShareType(IS)", _ => { phone.Answer(sdk, "ZRShare_OpenShareType", "ZRShare_OpenShareResultCB", """{"code":0}"""); });
    }

    public static JavaClass Native() => new JavaClass("com.zembrano.qmrt.NativeAPI").HasListener("NativeAPI_OnGame(SB)")
        .Has("NativeAPI_GetMemoryInfo()S", _ => $$"""{"am":{{SystemInfo.SystemMemorySize / 2}},"tm":{{SystemInfo.SystemMemorySize}},"th":{{SystemInfo.SystemMemorySize / 16}}}""")
        .Has("NativeAPI_GetMac()S", _ => MacAddress)
        .Has("NativeAPI_GetSystemVersion()S", _ => "13.0")
        .Has("RestartGame(I)");

    public static JavaClass Overseas(PhoneWorld phone) => new JavaClass("com.zembrano.qmrt.SDK.QMRTSDKOverSea").HasListener("QMRTSDKOverSea_OnGame(S)")
        .Has("AddLocalNotification(LSSSL)", a => { phone.Notifications[(long)a[0]!] = new((long)a[0]!, (string?)a[1], (string?)a[2], (string?)a[3], (long)a[4]!); })
        .Has("RemoveLocalNotification(S)", a => { if (long.TryParse((string?)a[0], out long id)) phone.Notifications.Remove(id); })
        .Has("ClearAllNotification()", _ => { phone.Notifications.Clear(); })
        .Has("QMRTSDKOverSea_OnInit()", "UpdateLocale(S)", "OpenUserAgreement()", "ChannelExtendGetPayCurrency()", "ChannelExtendSkuDetails()", "ChannelExtendTransferToGooglePlay()",
            "OpenTabJoyAd(S)", "OpenNaverCafeHome()", "ChannelExtendGLoginUnlock()", "ChannelExtendShowAchievement()", "ChannelExtendShowLeaderboard(S)", "ChannelExtendSubmitScore(SS)",
            "ChannelExtendWeMixSign()", "GetPushToken()", "RemoveLocalPush(S)", "RemoveAllLocaPush()");

    public static JavaClass Ads(PhoneWorld phone)
    {
        JavaClass sdk = new("com.zembrano.qmrt.ZRAds");
        bool loaded = false;
        return sdk
            .Has("Init(S)", a => { sdk.Listener = (string?)a[0] ?? ""; phone.Answer(sdk, "Init", "OnInitializationFinished"); })
            .Has("ZRLoadInterstitialAd(S)", _ => { Load("ZRLoadInterstitialAd"); })
            .Has("ZRShowInterstitialAd(SS)", a => { Show("ZRShowInterstitialAd", (string?)a[1]); })
            .Has("ZRLoadAndShowInterstitialAd(SSS)", a => { Load("ZRLoadAndShowInterstitialAd"); Show("ZRLoadAndShowInterstitialAd", (string?)a[2]); });

        void Load(string call)
        {
            loaded = true;
            phone.Answer(sdk, call, "OnAdLoaded");
        }

        void Show(string call, string? reward)
        {
            if (!loaded) { phone.Answer(sdk, call, "OnAdNoLoaded"); return; }
            loaded = false;
            phone.Answer(sdk, call, "OnAdShowedFullScreenContent");
            phone.Answer(sdk, call, "OnUserEarnedReward", reward ?? "");
            phone.Answer(sdk, call, "OnAdDismissedFullScreenContent");
        }
    }

    public static JavaClass Wallet(PhoneWorld phone)
    {
        const string Account = "604281537";
        JavaClass wallet = new("com.zembrano.qmrt.YkWalletEntryActivityTools");

        JavaClass Answers(string signature, string method, string text) =>
            wallet.Has(signature, _ => { phone.Answer(wallet, signature[..signature.IndexOf('(')], method, text); });

        Answers("YkWalletCheckBind()", "YkWalletCheckBindSuccess", $$"""{"zandrovellBind":true,"accessToken":"{{Account}}","openId":"{{Account}}","tokenType":"{{Account}}","walletAddress":"{{Account}}","expire":"false"}""");
        Answers("YkWalletLogin()", "YkWalletLoginSuccess", $$"""{"zandrovellBind":true,"accessToken":"{{Account}}","openId":"{{Account}}","tokenType":"{{Account}}","walletAddress":"ykwalletadress"}""");
        Answers("YkWalletPay(SSSS)", "YkWalletPaySuccess", $$"""{"transactionId":"{{Account}}","customId":"{{Account}}"}""");
        Answers("YkWalletCheckInstallApp()", "YkWalletCheckInstallAppResult", """{"code":"1"}""");
        wallet.HasListener("OnGameAwake(S)").Has("YkWalletGetAppUrl()", "OpenUrl()");
        return new JavaClass(wallet.Name).Has("Instance()O", _ => wallet);
    }

    /// <summary>A regional publisher's SDK, which only notes what it is told.</summary>
    public static JavaClass Regional() => new JavaClass("com.pvk.pv518.SDKTools")
        .Has("OnGameAwake(S)", "Init(SS)", "OnLogin()", "OnLogout()", "AboutCharactor(SSSS)", "PlatformRoleInfo(S)", "PlatformAccountCenter()", "PlatformExitGame()", "OnPointEvent(SSS)",
            "ZRShare(IS)", "GetCPU()S", "OpenActivityNotice()", "CopyTextToSystem(S)", "SendGameProcess(I)", "OpenActivityDetils(SSS)", "GetUpdateCDNPath()", "Pay(S)", "OnCDKeyExchangeV2(SSS)",
            "GetDeviceScreenInfo()S", "GetClientIP()S", "GetsnId()S", "GetServiceId()S", "GetServiceCode()S", "RequestMultiplePermissionResult(S)B", "SendAnalyticsInfoLog(SS)", "GetLocalId()S",
            "OpenAgreement()", "OpenSDKLog(B)", "OpenWebView(S)", "OpenQuestionnaire(SSSS)", "InitLanguage(S)", "SetPermission()", "OnPaymentUseSdk()", "ShowDashboard()", "DailyPush(S)",
            "CompleteNoviceGuidance()", "SetLanguage(S)", "ClickScore()", "CloseScore()", "DeleteAccount()");
}
