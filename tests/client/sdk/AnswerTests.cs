using Stage;
using VQ.Manager;
using VQ.SDK;

namespace Client.Tests;

public class AnswerTests() : SdkTest("""
    {
      "QMRTSDK.PlatformPay": { "messages": [
        { "method": "OnSDKPayFinish", "text": { "n": 1 }, "delay": 100 },
        { "method": "OnSDKPayFinish", "text": "not json" },
        { "method": "NoSuchMethod" },
        { "to": "S_Nobody", "method": "OnSDKPayFinish" } ] },
      "QMRTSDK.PlatformLogout": { "messages": [] },
      "com.zembrano.qmrt.SDK.QMRTSDK.GetClientIP": { "returns": null },
      "Activity.SDKGetUserMac": { "error": "no such thing" },
      "ZRAds.Init": { "error": "ads are off" }
    }
    """)
{
    private static ZRBaseSDKManager Main => ZRBaseSDKManager.GetInstance();

    [Fact]
    public void An_answer_comes_in_a_later_frame_and_unread()
    {
        Main.OnGameAwake();
        string? answer = null;
        Main.OnSDKLoginFinish = text => answer = text;
        Main.SDKLogin();
        Assert.Null(answer);
        Frames(1);
        Assert.Equal("""{"errorCode":0,"gameid":"100001","token":"phone-login-token","snid":"1111","channelid":"1111"}""", answer);
    }

    [Fact]
    public void Answers_may_come_late_twice_malformed_misdirected_or_never()
    {
        Main.OnGameAwake();
        List<string> heard = [];
        Main.OnSDKPayFinish = heard.Add;
        Main.OnSDKLogoutFinish = heard.Add;
        Main.Recharge("{}");
        Main.SDKLogOut();
        Frames(1);
        Assert.Equal(["not json"], heard);
        Frames(7);
        Assert.Equal(["not json", "{ \"n\": 1 }"], heard);

        Main.OnSDKPayFinish = _ => throw new InvalidOperationException("script");
        Thread java = new(() => { for (int i = 0; i < 3; i++) JavaBridge.SendMessage("S_ZRBaseSDKListener", "OnSDKPayFinish", ""); });
        java.Start();
        java.Join();
        Frames(1);
        Assert.Equal(3, Log.Count(l => l.Kind == LogKind.Exception && l.Text.Contains("script")));
        Assert.Equal(2, Log.Count(l => l.Text.Contains("NoSuchMethod") || l.Text.Contains("S_Nobody")));
    }

    [Fact]
    public void A_failing_java_call_is_an_error_of_that_call_alone()
    {
        int handles = Phone.LiveHandles;
        Assert.Null(Main.GetClientIP());
        int own = Phone.LiveHandles;
        Assert.ThrowsAny<Exception>(() => Main.GetUserMac());
        Assert.Equal(own, Phone.LiveHandles);
        Assert.Equal(handles + 1, own);

        var world = JavaBridge.World;
        JavaBridge.World = null;
        Assert.ThrowsAny<Exception>(() => ZRVoiceManager.GetMicLevel());
        JavaBridge.World = world;
        ZRVoiceManager.SetSpeakerVolume(3);
        Assert.Equal(3, ZRVoiceManager.GetSpeakerVolume());
    }

    [Fact]
    public void Ads_and_wallet_answers_reach_what_scripts_set()
    {
        Main.OnGameAwake();
        Frames(2);
        List<string> heard = [];
        AdsSDKManager ads = AdsSDKManager.GetInstance();
        ads._OnAdsSDKNoLoaded = () => heard.Add("none");
        ads._OnAdsSDKReward = heard.Add;
        JavaBridge.SendMessage("S_AdsSDKListener", "OnAdNoLoaded", "");
        JavaBridge.SendMessage("S_AdsSDKListener", "OnUserEarnedReward", "gift");
        YkWalletSDKManager.GetInstance().onYkWalletCheckInstallAppResult = heard.Add;
        YkWalletSDKManager.GetInstance().YkWalletCheckInstallApp();
        Frames(1);
        Assert.Equal(["none", "gift", """{"code":"1"}"""], heard);
    }
}

public class WithoutSdkTests : SdkTest
{
    [Fact]
    public void Without_the_publishers_sdk_the_client_answers_inside_the_call()
    {
        Host.Device.HasPublisherSdk = false;
        ZRBaseSDKManager main = ZRBaseSDKManager.GetInstance();
        string? login = null, servers = null;
        main.OnSDKLoginFinish = text => login = text;
        main.SDKLogin();
        ZRBaseSDKListener.GetInstance().OnGetSdkInfoReplySuccess += text => servers = text;
        main.GetUpdateCDNPath();
        Assert.Contains("\"token\":\"tmvqhrz\"", login);
        Assert.Equal("", servers);
    }
}
