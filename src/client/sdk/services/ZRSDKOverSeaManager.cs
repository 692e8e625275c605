/*
 * Passes requests for store, community, score, push and notification features towards Java. A
 * static call goes through mPlatform to the method of the same name in ZRSDKOverSea_Platform,
 * which logs it and hands the operation name and arguments to Send. ZRSDKOverSea_Android adds only
 * the JavaService to use. The operations return nothing, so a caller learns no outcome from the
 * call itself. A notification due in less than one second is logged but not sent.
 */
namespace VQ.SDK;

/// <summary>What the editions overseas add: store, community and score services, and the phone's local notifications.</summary>
public static class ZRSDKOverSeaManager
{
    /// <summary>
    /// Holds a factory rather than a finished bridge, so HostOwned controls when
    /// ZRSDKOverSea_Android is built.
    /// </summary>
    private static readonly HostOwned<ZRSDKOverSea_Platform> platform = new(() => new ZRSDKOverSea_Android());
    /// <summary>
    /// Reads Value on each call and keeps no copy, so the calls below use whatever bridge HostOwned
    /// holds at that moment.
    /// </summary>
    private static ZRSDKOverSea_Platform mPlatform => platform.Value;

    /// <summary>
    /// Does not read mPlatform, so a call here sends nothing to Java.
    /// </summary>
    public static void On_Init() { }
    public static void UpdateLocale(string? language) => mPlatform.UpdateLocale(language);
    public static void OpenUserAgreement() => mPlatform.OpenUserAgreement();
    public static void ChannelExtendGetPayCurrency() => mPlatform.ChannelExtendGetPayCurrency();
    public static void ChannelExtendSkuDetails() => mPlatform.ChannelExtendSkuDetails();
    public static void ChannelExtendTransferToGooglePlay() => mPlatform.ChannelExtendTransferToGooglePlay();
    public static void OpenTabJoyAd(string? placementName) => mPlatform.OpenTabJoyAd(placementName);
    public static void OpenNaverCafeHome() => mPlatform.OpenNaverCafeHome();
    public static void ChannelExtendGLoginUnlock() => mPlatform.ChannelExtendGLoginUnlock();
    public static void ChannelExtendShowAchievement() => mPlatform.ChannelExtendShowAchievement();
    public static void ChannelExtendShowLeaderboard(string? id) => mPlatform.ChannelExtendShowLeaderboard(id);
    /// <summary>
    /// The score travels as text and is neither parsed nor checked on the way, so null or a
    /// non-number goes on to Send.
    /// </summary>
    public static void ChannelExtendSubmitScore(string? id, string? score) => mPlatform.ChannelExtendSubmitScore(id, score);
    public static void ChannelExtendWeMixSign() => mPlatform.ChannelExtendWeMixSign();
    public static void GetPushToken() => mPlatform.GetPushToken();
    /// <param name="delayTime">Seconds; below 1 nothing is scheduled.</param>
    public static void AddLocalNotification(long notificationId, string? title, string? content, string? subContent, long delayTime) =>
        mPlatform.AddLocalNotification(notificationId, title, content, subContent, delayTime);
    /// <summary>
    /// The id is text here, while AddLocalNotification takes a long; nothing in between converts or
    /// checks it.
    /// </summary>
    public static void RemoveLocalNotification(string? pushID) => mPlatform.RemoveLocalNotification(pushID);
    public static void ClearAllNotification() => mPlatform.ClearAllNotification();
    public static void RemoveLocalPush(string? pushID) => mPlatform.RemoveLocalPush(pushID);
    public static void RemoveAllLocaPush() => mPlatform.RemoveAllLocaPush();
}

/// <summary>Logs name no arguments here, but for notifications.</summary>
public class ZRSDKOverSea_Platform : ServiceBridge
{
    public void UpdateLocale(string? language)
    {
        // Quiet would log the bare operation name; this line has its own text, so Log and Send are
        // called separately.
        Log("ZRSDKOverSeaUpdateLocale ==>>");
        Send("UpdateLocale", language);
    }

    public void OpenUserAgreement() => Quiet("OpenUserAgreement");
    public void ChannelExtendGetPayCurrency() => Quiet("ChannelExtendGetPayCurrency");
    public void ChannelExtendSkuDetails() => Quiet("ChannelExtendSkuDetails");
    public void ChannelExtendTransferToGooglePlay() => Quiet("ChannelExtendTransferToGooglePlay");
    /// <summary>
    /// A null name still reaches Send as an array with one null element, because params wraps a
    /// single string argument.
    /// </summary>
    public void OpenTabJoyAd(string? placementName) => Quiet("OpenTabJoyAd", placementName);
    public void OpenNaverCafeHome() => Quiet("OpenNaverCafeHome");
    public void ChannelExtendGLoginUnlock() => Quiet("ChannelExtendGLoginUnlock");
    public void ChannelExtendShowAchievement() => Quiet("ChannelExtendShowAchievement");
    public void ChannelExtendShowLeaderboard(string? id) => Quiet("ChannelExtendShowLeaderboard", id);
    public void ChannelExtendSubmitScore(string? id, string? score) => Quiet("ChannelExtendSubmitScore", id, score);
    public void ChannelExtendWeMixSign() => Quiet("ChannelExtendWeMixSign");
    public void GetPushToken() => Quiet("GetPushToken");

    /// <summary>
    /// Logs first and decides afterwards, so a skipped notification still leaves a line. With
    /// delayTime 0 the line shows difftime 0 and Send is not reached. With 90 the logged date is 90
    /// seconds after now, and Send gets the delay, not the date. The line leaves out subContent.
    /// </summary>
    public void AddLocalNotification(long notificationId, string? title, string? content, string? subContent, long delayTime)
    {
        // Read once, so that the two times in the line differ by exactly delayTime. AddSeconds
        // throws if the sum leaves the range of DateTime, and then nothing is logged or sent.
        DateTime now = DateTime.Now;
        // The "u" form ends with a Z although the time is local; whoever reads these lines is used to it.
        Log(string.Format("Base.AddLocalNotification [id:{0},t:{1},c:{2},date:{3:u},difftime:{4},now={5}]", notificationId, title, content, now.AddSeconds(delayTime), delayTime, now));
        if (delayTime >= 1) Send("AddLocalNotification", notificationId, title, content, subContent, delayTime);
    }

    public void RemoveLocalNotification(string? pushID) => Quiet("RemoveLocalNotification", pushID);
    public void ClearAllNotification() => Quiet("ClearAllNotification");
    public void RemoveLocalPush(string? pushID) => Quiet("RemoveLocalPush", pushID);
    /// <summary>
    /// The string, spelling included, is the operation name given to Send, so correcting it would
    /// request a different operation.
    /// </summary>
    public void RemoveAllLocaPush() => Quiet("RemoveAllLocaPush");

    /// <summary>
    /// Without further arguments the array is empty, not null. It is handed to Send as it is.
    /// </summary>
    private void Quiet(string operation, params object?[] arguments)
    {
        Log(operation);
        Send(operation, arguments);
    }
}

public sealed class ZRSDKOverSea_Android : ZRSDKOverSea_Platform
{
    private protected override JavaService Java => ZRSDKOverSea_AndroidNative.Java;
}

public static class ZRSDKOverSea_AndroidNative
{
    internal static readonly JavaService Java = new("com.zembrano.qmrt.SDK.QMRTSDKOverSea");

    // For a Java class that wants a listener before use; today's does not.
    public static void ZRSDKOverSea_OnGame(string name) => Java.Call("QMRTSDKOverSea_OnGame", name);
    public static void ZRSDKOverSea_OnInit() => Java.Call("QMRTSDKOverSea_OnInit");
}
