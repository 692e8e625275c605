/*
 * Maps each overseas service to an operation that Java finds by name, so the strings must stay as
 * they are even if a method here is renamed. Simple operations go through Quiet, while
 * UpdateLocale and AddLocalNotification write their own log text before sending. The subclass
 * supplies the Java object to which the calls go.
 */
namespace VQ.SDK;

/// <summary>The overseas operations. Only the notification calls log their arguments.</summary>
public class ZRSDKOverSea_Platform : ServiceBridge
{
    public void UpdateLocale(string? language)
    {
        Log("ZRSDKOverSeaUpdateLocale ==>>");
        Send("UpdateLocale", language);
    }

    public void OpenUserAgreement() => Quiet("OpenUserAgreement");

    public void ChannelExtendGetPayCurrency() => Quiet("ChannelExtendGetPayCurrency");

    public void ChannelExtendSkuDetails() => Quiet("ChannelExtendSkuDetails");

    public void ChannelExtendTransferToGooglePlay() => Quiet("ChannelExtendTransferToGooglePlay");

    public void OpenTabJoyAd(string? placementName) => Quiet("OpenTabJoyAd", placementName);

    public void OpenNaverCafeHome() => Quiet("OpenNaverCafeHome");

    public void ChannelExtendGLoginUnlock() => Quiet("ChannelExtendGLoginUnlock");

    public void ChannelExtendShowAchievement() => Quiet("ChannelExtendShowAchievement");

    public void ChannelExtendShowLeaderboard(string? id) => Quiet("ChannelExtendShowLeaderboard", id);

    public void ChannelExtendSubmitScore(string? id, string? score) => Quiet("ChannelExtendSubmitScore", id, score);

    public void ChannelExtendWeMixSign() => Quiet("ChannelExtendWeMixSign");

    public void GetPushToken() => Quiet("GetPushToken");

    public void AddLocalNotification(
        long notificationId,
        string? title,
        string? content,
        string? subContent,
        long delayTime
    )
    {
        // Read once, so that both times in the log line agree: a delay of 60 shows a date exactly
        // 60 seconds after now.
        DateTime now = DateTime.Now;
        // The "u" format ends with a Z although the time is local. It is kept because log readers expect it.
        Log(
            $"Base.AddLocalNotification [id:{notificationId},t:{title},c:{content},date:{now.AddSeconds(delayTime):u},difftime:{delayTime},now={now}]"
        );
        // A delay of 0 or less is logged but not sent. VQ_AndroidLocalNotification uses the same
        // bound for its result, so the two must change together.
        if (delayTime >= 1)
            Send("AddLocalNotification", notificationId, title, content, subContent, delayTime);
    }

    public void RemoveLocalNotification(string? pushID) => Quiet("RemoveLocalNotification", pushID);

    public void ClearAllNotification() => Quiet("ClearAllNotification");

    public void RemoveLocalPush(string? pushID) => Quiet("RemoveLocalPush", pushID);

    public void RemoveAllLocaPush() => Quiet("RemoveAllLocaPush");

    /// <summary>
    /// Logs only the operation's name, which keeps scores and IDs out of the log. A null string
    /// still counts as an argument: ChannelExtendShowLeaderboard(null) passes an array with one
    /// null, while an operation without arguments passes an empty array.
    /// </summary>
    private void Quiet(string operation, params object?[] arguments)
    {
        Log(operation);
        Send(operation, arguments);
    }
}
