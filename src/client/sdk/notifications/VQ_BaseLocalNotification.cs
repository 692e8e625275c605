namespace VQ.SDK;

/// <summary>
/// Turns the ways to name a moment into one local date. Each form tells whether a reminder was handed to the phone;
/// this class has none.
/// </summary>
public class VQ_BaseLocalNotification
{
    public virtual bool AddLocalNotification(
        string noticeId,
        string title,
        string content,
        int delaySeconds,
        int diffZoneTime,
        int repeat
    ) =>
        AddLocalNotification(
            noticeId,
            title,
            content,
            DateTime.Now.AddSeconds((double)delaySeconds + diffZoneTime),
            (REPEAT_UNIT)repeat
        );

    public virtual bool AddLocalNotification(
        string noticeId,
        string title,
        string content,
        int year,
        int month,
        int day,
        int diffZoneTime,
        int repeat
    ) => AddLocalNotification(noticeId, title, content, year, month, day, 0, 0, 0, diffZoneTime, repeat);

    public virtual bool AddLocalNotification(
        string noticeId,
        string title,
        string content,
        int year,
        int month,
        int day,
        int hour,
        int minute,
        int second,
        int diffZoneTime,
        int repeat
    ) =>
        AddLocalNotification(
            noticeId,
            title,
            content,
            new DateTime(year, month, day, hour, minute, second).AddSeconds(diffZoneTime),
            (REPEAT_UNIT)repeat
        );

    public virtual bool AddLocalNotification(
        string noticeId,
        string title,
        string content,
        DateTime fireDate,
        REPEAT_UNIT repeat
    ) => _addLocalNotification(noticeId, title, content, fireDate, repeat);

    protected virtual bool _addLocalNotification(
        string noticeId,
        string title,
        string content,
        DateTime fireDate,
        REPEAT_UNIT repeat
    ) => false;

    public virtual void RemoveLocalNotification(string noticeId) { }

    public virtual void ClearAllNotifications() => DebugLog.Info("Clear all notifications");
}
