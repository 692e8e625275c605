/*
 * Turns a local date into a delay in seconds and hands it with a numeric ID to
 * ZRSDKOverSeaManager. The base class computes the date and calls _addLocalNotification, the one
 * scheduling step replaced here.
 */
using System.Globalization;

namespace VQ.SDK;

/// <summary>Schedules local notifications through the publisher's overseas SDK.</summary>
public class VQ_AndroidLocalNotification : VQ_BaseLocalNotification
{
    protected override bool _addLocalNotification(
        string noticeId,
        string title,
        string content,
        DateTime fireDate,
        REPEAT_UNIT repeat
    )
    {
        if (!long.TryParse(noticeId, NumberStyles.Integer, CultureInfo.InvariantCulture, out long id))
        {
            DebugLog.Error("android _addLocalNotification noticeId long.TryParse error");
            return false;
        }
        // The cast cuts the fraction and the 1 makes up for it, so 9.4 seconds become 10 and the
        // reminder is not early. A date five seconds past gives -4, for which nothing is scheduled
        // and the result is false.
        long delay = (long)(fireDate - DateTime.Now).TotalSeconds + 1;
        ZRSDKOverSeaManager.AddLocalNotification(id, title, content, "", delay);
        return delay >= 1;
    }

    public override void RemoveLocalNotification(string noticeId) =>
        ZRSDKOverSeaManager.RemoveLocalNotification(noticeId);

    public override void ClearAllNotifications() => ZRSDKOverSeaManager.ClearAllNotification();
}
