using Phone;
using Stage;

namespace Client.Tests;

/// <summary>
/// Runs the real program with SDK logging on, and gives scripts short names for the managers. <c>say(name)</c> creates
/// a callback that prints its name and arguments; every function of GameSDK is such a callback.
/// </summary>
public abstract class ScriptedSdkTest()
    : GameTest(
        (
            "scripts/Logic/GameMain.lua",
            """
            function say(name)
                return function(text) print('> ' .. name .. (text == nil and '' or ' ' .. tostring(text))) end
            end

            GameSDK = { OnScreenChangedWithNative = function() return false end }
            for name in ('ShowMsg InputResult ZRShare_OpenShareResultCB ZRVoice_SuccessCB ZRVoice_FailureCB ZRAIHelp_OnMessageCountArrivedCB '
                .. 'ZRAIHelp_OnNetworkCheckResultCB LeBian_QueryUpdateCB LeBian_GetDownloadProportionCB LeBian_GetTwiceDownloadProportion_MessageCB '
                .. 'LeBian_GetTwiceDownloadProportion_ProgressCB LeBian_GetTwiceDownloadProportion_SpeedCB'):gmatch('%S+') do
                GameSDK[name] = say(name)
            end

            GameMain = { OnApplicationQuit = function() end }
            function GameMain.StartUp()
                local SDK = VQ.SDK
                main, facade = ZRBaseSDKManager.GetInstance(), VQ.Manager.VQ_SDKManager.GetInstance()
                wallet, ads, reminders = SDK.YkWalletSDKManager.GetInstance(), SDK.AdsSDKManager.GetInstance(), VQ.Manager.VQ_LocalNotificationManager.GetInstance()
                voice, help, share, device, overseas = SDK.ZRVoiceManager, SDK.ZRAIHelpManager, SDK.ZRShareManager, SDK.NativeAPIManager, SDK.ZRSDKOverSeaManager
                facade:SetEnableLogger(true)
                print('> StartUp')
            end
            """
        )
    )
{
    protected static PhoneWorld Phone => (PhoneWorld)JavaBridge.World!;

    /// <summary>Ends the program and returns the text of its log files.</summary>
    protected string EndAndReadLog()
    {
        Host.Dispose();
        return string.Concat(Directory.GetFiles(Host.Options.Data + "/hostdata/Log").Select(File.ReadAllText));
    }
}
