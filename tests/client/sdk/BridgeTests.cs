using Stage;
using VQ.Manager;
using VQ.SDK;

namespace Client.Tests;

public class BridgeTests : SdkTest
{
    private static ZRBaseSDKManager Main => ZRBaseSDKManager.GetInstance();

    [Fact]
    public void The_start_tells_every_sdk_where_to_answer_in_order()
    {
        SDKLogger.SetEnable(false);
        Main.OnGameAwake();
        Assert.Equal(
        [
            "YkWalletEntryActivityTools.Instance()",
            "YkWalletEntryActivityTools.OnGameAwake(\"S_YkWalletSDKListener\")",
            "YkWalletEntryActivityTools.YkWalletGetAppUrl()",
            "QMRTSDK.OnGameAwake(\"S_ZRBaseSDKListener\")",
        ], Calls());
        Frames(1);
        Assert.Equal("ZRAds.Init(\"S_AdsSDKListener\")", Calls()[^1]);
        Assert.Contains(Log, l => l.Text == "VQ_SDKManager: SDKMacro => \nNoSDK = False\nNoZRUnion = False\nNoBugly = True\nNoCDKey = False\nNoCloudVoice = False\nNoJPush = True");
    }

    public static TheoryData<string, Func<object?>, string, object?> Kinds => new()
    {
        { "int and text", () => { Main.Share(3, "{}"); return null; }, "QMRTSDK.ZRShare(3, \"{}\")", null },
        { "truth value", () => { Main.OpenSDKLog(true); return null; }, "QMRTSDK.OpenSDKLog(True)", null },
        { "null text", () => { Main.SDKSetRoleInfo(null!); return null; }, "QMRTSDK.PlatformRoleInfo(null)", null },
        { "text back", () => Main.GetDeviceScreenInfo(), "QMRTSDK.GetDeviceScreenInfo()", "{}" },
        { "truth value back", () => Main.RequestMultiplePermissionResult("p"), "QMRTSDK.RequestMultiplePermissionResult(\"p\")", true },
        { "activity", () => Main.GetUserMac(), "Activity.SDKGetUserMac()", "AA:BB:CC:DD:EE:FF" },
        { "voice", () => { ZRVoiceManager.SetMicVolume(7); return ZRVoiceManager.GetMicVolume(); }, "ZRSDK.ZRVoice_GetMicVolume()", 7 },
        { "voice, unlogged", () => ZRVoiceManager.GetKeyValue(1), "ZRSDK.ZRVoice_GetKeyValue(1)", 0 },
        { "overload", () => { ZRAIHelpManager.ZRAIHelpShowOperation(2, "t", "{}"); return null; }, "ZRAIHelp.ZRAIHelpShowOperation(2, \"t\", \"{}\")", null },
        { "share", () => { ZRShareManager.OpenShareType(1, "{}"); return null; }, "ZRShare.ZRShare_OpenShareType(1, \"{}\")", null },
        { "address, tidy", () => NativeAPIManager.GetMac(true), "NativeAPI.NativeAPI_GetMac()", "aabbccddeeff" },
        { "without prefix", () => { NativeAPIManager.RestartGame(5); return null; }, "NativeAPI.RestartGame(5)", null },
        { "overseas", () => { ZRSDKOverSeaManager.ChannelExtendSubmitScore("i", "9"); return null; }, "QMRTSDKOverSea.ChannelExtendSubmitScore(\"i\", \"9\")", null },
        { "test unit", () => { AdsSDKManager.GetInstance().ZRLoadInterstitialAd(""); return null; }, "ZRAds.ZRLoadInterstitialAd(\"ca-app-pub-3940256099942544/5354046379\")", null },
        { "object", () => { YkWalletSDKManager.GetInstance().YkWalletPay("p", null, "t", "s"); return null; }, "YkWalletEntryActivityTools.YkWalletPay(\"p\", null, \"t\", \"s\")", null },
        { "regional", () => { new TaviAndroidSDK().Recharge("o"); return null; }, "SDKTools.Pay(\"o\")", null },
    };

    [Theory]
    [MemberData(nameof(Kinds), DisableDiscoveryEnumeration = true)]
    public void Each_kind_of_call_reaches_java_with_its_types_and_comes_back(string kind, Func<object?> call, string expected, object? result)
    {
        Assert.Equal(result, call());
        Assert.True(expected == Calls()[^1], kind);
    }
}
