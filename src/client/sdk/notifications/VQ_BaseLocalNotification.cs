/*
 * Brings a delay, a day or a full date and time down to one DateTime. The overloads with numbers
 * add diffZoneTime, cast repeat to REPEAT_UNIT and call the DateTime overload, which passes
 * everything to _addLocalNotification. A platform therefore needs to override only that method to
 * schedule.
 */
namespace VQ.SDK;

/// <summary>
/// Converts the different ways to specify a time into one local date. Each overload returns whether a notification was
/// scheduled, which this base class never does.
/// </summary>
public class VQ_BaseLocalNotification
{
    /// <summary>
    /// A delay of 60 with a difference of 3600 fires in 61 minutes. The sum is computed as double
    /// because two large int values could overflow.
    /// </summary>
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

    /// <summary>
    /// Stands for midnight of the given day, before the difference is added: 3600 moves it to
    /// 01:00.
    /// </summary>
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

    /// <summary>
    /// The parts must form a real date, since the DateTime constructor throws for day 30 of month
    /// 2.
    /// </summary>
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

    /// <summary>
    /// Adds no zone difference. A caller with a ready date must have included it, as
    /// VQ_LocalNotificationManager does.
    /// </summary>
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
