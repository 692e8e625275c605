/*
 * Replays written conversations between scripts and the SDK bridges and compares them with what
 * really happens. The test picks a transcript from Talks, starts the game and hands each
 * unindented line to Play, which runs it and describes its effects in the transcript's own
 * notation. The rebuilt text must equal the written one line for line, so a missing, extra or
 * misplaced effect fails. The lines of one transcript share a running game, so callbacks and
 * switches set by an earlier line still hold for the later ones.
 */
using Stage;

namespace Client.Tests;

/// <summary>
/// Each table is a transcript of one bridge. An unindented line is a script statement or, after "&lt;", a message from
/// the phone. The indented lines below are its effects: Java calls, SDK log lines, its result, and the script callbacks
/// of the next frame.
/// </summary>
public class ScriptCallTests : ScriptedSdkTest
{
    /// <summary>
    /// The order of the lines matters. In "voice", the first call also brings ZRSDK_OnGame and
    /// ZRSDK_OnInit, which later calls do not repeat, and after SetEnableLogger(false) the log
    /// lines stop. A statement with nothing indented below it claims that nothing happens, as with
    /// the overseas AddLocalNotification whose last argument is 0. The way arguments are printed
    /// shows their Java type: 5000000000L is a long, -7 an int, and strings stand in quotes.
    /// Effects are listed by kind in the order Play collects them: java, log, now, gives, later.
    /// This is not the order in which they occurred.
    /// </summary>
    private static readonly Dictionary<string, string> Talks = new()
    {
        ["main"] = """
            for _, name in ipairs{'Init', 'Login', 'Logout', 'Pay', 'Exitgame', 'Share'} do main['OnSDK' .. name .. 'Finish'] = say(name) end
            for _, name in ipairs{'CDKeyExchange', 'NoticeJump', 'MultiplePermissionsResult'} do main['On' .. name .. 'Finish'] = say(name) end
            main:SDKInit('1.2')
              java QMRTSDK.Init("S_ZRBaseSDKListener", "1.2")
              later Init {"errorCode":0,"snid":"1111","ServiceId":"1000000000000000001","channelid":"1000000000000001","switchAccountEnable":true,"userCenterEnable":true,"logoutEnable":true}
            main:SDKLogin()
              java QMRTSDK.PlatformLogin()
              log ZRBaseSDKManager: SDKLogin
              later Login {"errorCode":0,"gameid":"100001","token":"phone-login-token","snid":"1111","channelid":"1111"}
            main:SDKLogOut()
              java QMRTSDK.PlatformLogout()
              later Logout {"errorCode":0}
            main:Recharge('{"price":"6元"}')
              java QMRTSDK.PlatformPay("{"price":"6元"}")
              later Pay {"errorCode":0}
            main:SDKExitGame()
              java QMRTSDK.PlatformExitGame()
              later Exitgame {"errorCode":0}
            main:Share(3, '{}')
              java QMRTSDK.ZRShare(3, "{}")
              later Share {"errorCode":0}
            main:OnCDKeyExchangeV2('c', 'u', 'p')
              java QMRTSDK.OnCDKeyExchangeV2("c", "u", "p")
              later CDKeyExchange {"errorCode":0}
            return main:RequestMultiplePermissionResult('camera')
              java QMRTSDK.RequestMultiplePermissionResult("camera")
              gives true
              later MultiplePermissionsResult {"errorCode":0}
            main:OpenSDKLog(true)
              java QMRTSDK.OpenSDKLog(True)
            main:SDKSetRoleInfo(nil)
              java QMRTSDK.PlatformRoleInfo(null)
            return main:GetDeviceScreenInfo()
              java QMRTSDK.GetDeviceScreenInfo()
              gives {}
            return main:GetUserMac()
              java Activity.SDKGetUserMac()
              gives AA:BB:CC:DD:EE:FF
            main:OnCustomPointEvent('a')
              java QMRTSDK.OnPointEvent("1003", "role-act", "{"actId":"a"}")
            main:LogCustomEventDotLua('a', 'n', 'd')
              java QMRTSDK.OnPointEvent("1003", "role-act", "{"classifiedId":"lua","classifiedName":"Log","actId":"a","actName":"n","detail":"【1.0.0.0】 d"}")
            return select(2, pcall(main.LogCustomEventDotLua, main, 'a')):match('no overload.*')
              gives no overload for method takes '2' arguments
            < S_ZRBaseSDKListener OnNoticeJumpFinish shop
              later NoticeJump shop
            < S_ZRBaseSDKListener OnIOSPushTaken abc
            return main.AppleToken
              gives abc
            """,
        ["facade"] = """
            facade:OnPointEvent('p')
              log VQ_SDKManager: OnPointEvent => pointValue = p
            facade:OnPointEventRepeat('p', '{0}')
              log VQ_SDKManager: OnPointEventRepeat => pointValue = p, extensionValue = {0}
            facade:GetTags(say('tags')) facade:GetAlias(say('alias')) facade:SetTags({'a'})
              now tags 0
            return facade:GetNetworkState() .. ' ' .. facade:GetBatteryLevel()
              gives 1 100
            facade:OnInput('{"id":"7","content":"hello","msgType":2}')
              log VQ_SDKManager: OnInput
              later InputResult {"id":"7","content":"hello","extension":"","msgType":2,"result":1}
            """,
        ["voice"] = """
            VQ.SDK.ZRSDKListener.GetInstance().EnableZRSDKLog = false
            return voice.GetKeyValue(1)
              java ZRSDK.ZRSDK_OnGame("S_ZRSDKListener", True, False)
              java ZRSDK.ZRSDK_OnInit()
              java ZRSDK.ZRVoice_GetKeyValue(1)
              gives 0
            voice.SetMicVolume(-7) return voice.GetMicVolume()
              java ZRSDK.ZRVoice_SetMicVolume(-7)
              java ZRSDK.ZRVoice_GetMicVolume()
              log ZRVoice_Android: SetMicVolume => -7
              log ZRVoice_Android: GetMicVolume
              gives -7
            voice.EnableMic(false)
              java ZRSDK.ZRVoice_EnableMic(False)
              log ZRVoice_Android: EnableMic => False
            voice.PlayRecordChangeVoice(nil, 2)
              java ZRSDK.ZRVoice_PlayRecordChangeVoice(null, 2)
              log ZRVoice_Android: PlayRecordChangeVoice => , 2
              later ZRVoice_SuccessCB {"type":"PlayRecordChangeVoice","id":null}
            facade:SetEnableLogger(false) voice.EnterRoom('r', 1)
              java ZRSDK.ZRVoice_EnterRoom("r", 1)
              later ZRVoice_SuccessCB {"type":"EnterRoom","id":"r"}
            < S_ZRSDKListener ZRVoice_FailureCB {cut
              later ZRVoice_FailureCB {cut
            """,
        ["customer service"] = """
            help.ZRAIHelpShowSingleFAQ('9')
              java ZRAIHelp.ZRAIHelp_OnGame("S_ZRSDKListener", True)
              java ZRAIHelp.ZRAIHelp_OnInit()
              java ZRAIHelp.ZRAIHelpShowSingleFAQ("9")
              log ZRAIHelp_Android: ZRAIHelpShowSingleFAQ
            help.ZRAIHelpShowSingleFAQ('9', 1, '{}')
              java ZRAIHelp.ZRAIHelpShowSingleFAQ("9", 1, "{}")
              log ZRAIHelp_Android: ZRAIHelpShowSingleFAQ => 9 \n 1\n {}
            help.ZRAIHelpSetSDKAppearanceMode(1)
              log ZRAIHelp_Android: ZRAIHelpSetSDKAppearanceMode => 1
            < S_ZRSDKListener ZRAIHelp_OnMessageCountArrivedCB 4
              later ZRAIHelp_OnMessageCountArrivedCB 4
            < S_ZRSDKListener ZRAIHelp_OnNetworkCheckResultCB ok
              later ZRAIHelp_OnNetworkCheckResultCB ok
            """,
        ["share, device and split download"] = """
            share.OpenShareType(1, '{}')
              java ZRShare.ZRShare_OnGame("S_ZRSDKListener", True)
              java ZRShare.ZRShare_OpenShareType(1, "{}")
              log ZRShare_Android: OpenShareType => 1 \n {}
              later ZRShare_OpenShareResultCB {"code":0}
            return device.GetMac(true)
              java NativeAPI.NativeAPI_OnGame("S_ZRSDKListener", True)
              java NativeAPI.NativeAPI_GetMac()
              log NativeAPI_Android: GetMac => False
              gives aabbccddeeff
            return device.GetSystemVersion()
              java NativeAPI.NativeAPI_GetSystemVersion()
              gives 13.0
            device.RestartGame(5)
              java NativeAPI.RestartGame(5)
              log NativeAPI_Android: RestartGame => 5
            < S_ZRSDKListener LeBian_GetTwiceDownloadProportion_SpeedCB 12
              later LeBian_GetTwiceDownloadProportion_SpeedCB 12
            """,
        ["overseas"] = """
            overseas.UpdateLocale('th')
              java QMRTSDKOverSea.UpdateLocale("th")
              log ZRSDKOverSea_Android: ZRSDKOverSeaUpdateLocale ==>>
            overseas.ChannelExtendSubmitScore('i', '9')
              java QMRTSDKOverSea.ChannelExtendSubmitScore("i", "9")
              log ZRSDKOverSea_Android: ChannelExtendSubmitScore
            facade:SetEnableLogger(false) overseas.AddLocalNotification(5000000000, 't', 'c', 's', 1)
              java QMRTSDKOverSea.AddLocalNotification(5000000000L, "t", "c", "s", 1L)
            overseas.AddLocalNotification(1, 't', 'c', 's', 0)
            reminders:Remove('x') reminders:ClearAll()
              java QMRTSDKOverSea.RemoveLocalNotification("x")
              java QMRTSDKOverSea.ClearAllNotification()
            """,
        ["ads"] = """
            for name in ('InitFinsh ShowFailed Showed Dismissed NoLoaded LoadFailed Loaded Reward'):gmatch('%S+') do ads['_OnAdsSDK' .. name] = say(name) end
            ads:ZRShowInterstitialAd()
              java ZRAds.ZRShowInterstitialAd("20220915111111", "QMRT_AdsGift")
              log AdsSDK_Android: base.ZRShowInterstitialAd
              later NoLoaded
            ads:ZRLoadAndShowInterstitialAd(nil)
              java ZRAds.ZRLoadAndShowInterstitialAd("ca-app-pub-3940256099942544/5354046379", "20220915111111", "QMRT_AdsGift")
              log AdsSDK_Android: base.ZRLoadAndShowInterstitialAd: ca-app-pub-3940256099942544/5354046379
              later Loaded
              later Showed
              later Reward QMRT_AdsGift
              later Dismissed
            ads:InitAdsSDK('S_AdsSDKListener')
              java ZRAds.Init("S_AdsSDKListener")
              log AdsSDK_Android: base.InitAdsSDK:S_AdsSDKListener
              later InitFinsh
            < S_AdsSDKListener OnAdFailedToLoad no fill
              later LoadFailed no fill
            < S_AdsSDKListener OnAdFailedToShowFullScreenContent busy
              later ShowFailed busy
            """,
        ["wallet"] = """
            for name in ('CheckBindSuccess CheckBindFail CheckBindNoBind LoginSuccess LoginFail PaySuccess PayFail CheckInstallAppResult'):gmatch('%S+') do wallet['onYkWallet' .. name] = say(name) end
            wallet:YkWalletCheckBind()
              java YkWalletEntryActivityTools.YkWalletCheckBind()
              later CheckBindSuccess {"zandrovellBind":true,"accessToken":"604281537","openId":"604281537","tokenType":"604281537","walletAddress":"604281537","expire":"false"}
            wallet:YkWalletLogin()
              java YkWalletEntryActivityTools.YkWalletLogin()
              later LoginSuccess {"zandrovellBind":true,"accessToken":"604281537","openId":"604281537","tokenType":"604281537","walletAddress":"ykwalletadress"}
            wallet:YkWalletPay('p', nil, 't', 's')
              java YkWalletEntryActivityTools.YkWalletPay("p", null, "t", "s")
              later PaySuccess {"transactionId":"604281537","customId":"604281537"}
            wallet:YkWalletCheckInstallApp()
              java YkWalletEntryActivityTools.YkWalletCheckInstallApp()
              later CheckInstallAppResult {"code":"1"}
            < S_YkWalletSDKListener YkWalletCheckBindFail 1
              later CheckBindFail 1
            < S_YkWalletSDKListener YkWalletCheckBindNoBind 2
              later CheckBindNoBind 2
            < S_YkWalletSDKListener YkWalletLoginFail 3
              later LoginFail 3
            < S_YkWalletSDKListener YkWalletPayFail 4
              later PayFail 4
            """,
    };

    /// <summary>
    /// Only the keys are handed to the theory, so each transcript is a test case that carries a
    /// readable name, and a new entry in Talks is picked up without further registration.
    /// </summary>
    public static TheoryData<string> Bridges => [.. Talks.Keys];

    [Theory]
    [MemberData(nameof(Bridges))]
    public void Calls_of_scripts_reach_java_with_their_types_and_answers_come_back(string bridge)
    {
        StartGame();
        // What the start still delivers within these two frames arrives before Play takes its
        // first counts, and so is not taken for an effect of the first line.
        Frames(2);
        // The raw strings keep the line ends of the source file, so that must use plain \n: with
        // \r\n, each expected line but the last would end in \r and match nothing Play produces.
        string[] expected = Talks[bridge].Split('\n');
        // Lines without a leading space are the input, and the indented ones are only compared.
        // Each input line is put back in front of its own effects, so the result has the shape of
        // the whole transcript. Play runs as the sequence is enumerated, one line after the other
        // and in written order, which the shared game state requires. A blank line is not allowed
        // in a transcript, because line[0] would throw on it.
        Assert.Equal(
            expected,
            expected.Where(line => line[0] != ' ').SelectMany(line => Play(line).Prepend(line)).ToArray()
        );
    }

    /// <summary>
    /// Runs one input line and returns its effects as indented transcript lines. The journal, the
    /// heard callbacks and the log only grow, so their lengths are noted first and whatever lies
    /// beyond those marks afterwards belongs to this line.
    /// </summary>
    private List<string> Play(string line)
    {
        int calls = Phone.Journal.Length;
        int heard = Heard.Length;
        int logged = Log.Count;
        // Stays null for a phone message and for a script line that returns nothing or nil, and
        // then no "gives" line is written. A returned false still counts as a result, since it
        // becomes the text "false".
        string? result = null;
        // The limit of four parts keeps spaces inside the text: "< S_AdsSDKListener
        // OnAdFailedToLoad no fill" sends "no fill". With fewer than four parts the line is run as
        // Lua instead, where a leading "<" is a syntax error. Script lines are wrapped in a
        // function so that one form serves both plain statements and lines that return a value.
        if (line.Split(' ', 4) is ["<", var listener, var method, var text])
            JavaBridge.SendMessage(listener, method, text);
        else
            result = Lua.DoString<string?>(
                $"local result = (function() {line} end)() return result ~= nil and tostring(result) or nil"
            );

        List<string> seen = [.. Phone.Journal[calls..].Select(call => $"  java {call}")];
        // A log entry can span several lines, but a transcript gives each effect one line. Its
        // line breaks are therefore written as a backslash and an n, just as they stand in the raw
        // strings, where \n is not an escape.
        seen.AddRange(
            Log[logged..]
                .Where(entry => IsOfBridge(entry.Text))
                .Select(entry => "  log " + entry.Text.Replace("\n", "\\n"))
        );
        // These callbacks ran before the statement returned. GetTags is such a case: its callback
        // is heard at once as "now tags 0".
        seen.AddRange(Heard[heard..].Select(said => "  now " + said));
        if (result is not null)
            seen.Add("  gives " + result);
        // The mark is moved forward so that callbacks already reported as "now" are not reported
        // again as "later".
        heard = Heard.Length;
        // Exactly one frame is granted for the answers. One that took longer would be missing here
        // and could turn up under the next line, so the comparison also checks how promptly
        // answers come. Several answers in one frame keep their order, as with Loaded, Showed,
        // Reward and Dismissed.
        Frames(1);
        seen.AddRange(Heard[heard..].Select(said => "  later " + said));
        return seen;
    }

    /// <summary>
    /// Picks the log lines of the bridges by the end of their prefix: "_Android: " fits
    /// ZRVoice_Android and AdsSDK_Android, and "SDKManager: " fits both ZRBaseSDKManager and
    /// VQ_SDKManager. Log lines from elsewhere are dropped; otherwise they would have to be written
    /// into the transcripts. A bridge that logs under a prefix of another form needs to be added
    /// here, or its lines go unchecked.
    /// </summary>
    private static bool IsOfBridge(string line) => line.Contains("_Android: ") || line.Contains("SDKManager: ");
}
