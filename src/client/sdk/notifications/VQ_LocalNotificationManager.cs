using VQ.SDK;

namespace VQ.Manager;

/// <summary>
/// Local notifications, which the phone shows while the game is not running. IDs are strings of digits, and the time
/// zone difference is added in seconds.
/// </summary>
public class VQ_LocalNotificationManager : VQ_Singleton<VQ_LocalNotificationManager>
{
    private VQ_BaseLocalNotification? _notice;

    public VQ_BaseLocalNotification Notice => _notice ??= new VQ_AndroidLocalNotification();

    /// <returns>Whether the reminder was handed to the phone.</returns>
    public bool Add(string noticeId, string title, string content, int delaySeconds, int diffZoneTime, int repeat) =>
        Notice.AddLocalNotification(noticeId, title, content, delaySeconds, diffZoneTime, repeat);

    public bool Add(
        string noticeId,
        string title,
        string content,
        int year,
        int month,
        int day,
        int diffZoneTime,
        int repeat
    ) => Notice.AddLocalNotification(noticeId, title, content, year, month, day, diffZoneTime, repeat);

    public bool Add(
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
        Notice.AddLocalNotification(
            noticeId,
            title,
            content,
            year,
            month,
            day,
            hour,
            minute,
            second,
            diffZoneTime,
            repeat
        );

    public bool Add(string noticeId, string title, string content, DateTime fireDate, int diffZoneTime, int repeat) =>
        Notice.AddLocalNotification(noticeId, title, content, fireDate.AddSeconds(diffZoneTime), (REPEAT_UNIT)repeat);

    public void Remove(string noticeId) => Notice.RemoveLocalNotification(noticeId);

    public void ClearAll() => Notice.ClearAllNotifications();
}
