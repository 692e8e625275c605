using System.Globalization;

namespace VQ.SDK;

/// <summary>After what time a reminder comes again. No phone uses it today.</summary>
public enum REPEAT_UNIT
{
    Null = 2, Year = 4, Month = 8, Day = 16, Hour = 32, Minute = 64, Second = 128, Week = 256, Weekday = 512, WeekdayOrdinal = 1024, Quarter = 2048,
}

/// <summary>Turns the ways to name a moment into one local date. Each form tells whether a reminder was handed to the phone; this class has none.</summary>
public class VQ_BaseLocalNotification
{
    public virtual bool AddLocalNotification(string noticeId, string title, string content, int delaySeconds, int diffZoneTime, int repeat) =>
        AddLocalNotification(noticeId, title, content, DateTime.Now.AddSeconds((double)delaySeconds + diffZoneTime), (REPEAT_UNIT)repeat);

    public virtual bool AddLocalNotification(string noticeId, string title, string content, int year, int month, int day, int diffZoneTime, int repeat) =>
        AddLocalNotification(noticeId, title, content, year, month, day, 0, 0, 0, diffZoneTime, repeat);

    public virtual bool AddLocalNotification(string noticeId, string title, string content, int year, int month, int day, int hour, int minute, int second, int diffZoneTime, int repeat) =>
        AddLocalNotification(noticeId, title, content, new DateTime(year, month, day, hour, minute, second).AddSeconds(diffZoneTime), (REPEAT_UNIT)repeat);

    public virtual bool AddLocalNotification(string noticeId, string title, string content, DateTime fireDate, REPEAT_UNIT repeat) =>
        _addLocalNotification(noticeId, title, content, fireDate, repeat);

    protected virtual bool _addLocalNotification(string noticeId, string title, string content, DateTime fireDate, REPEAT_UNIT repeat) => false;
    public virtual void RemoveLocalNotification(string noticeId) { }
    public virtual void ClearAllNotifications() => DebugLog.Info("Clear all notifications");
}

/// <summary>Reminders through the publisher's overseas SDK.</summary>
public class VQ_AndroidLocalNotification : VQ_BaseLocalNotification
{
    protected override bool _addLocalNotification(string noticeId, string title, string content, DateTime fireDate, REPEAT_UNIT repeat)
    {
        if (!long.TryParse(noticeId, NumberStyles.Integer, CultureInfo.InvariantCulture, out long id))
        {
            DebugLog.Error("android _addLocalNotification noticeId long.TryParse error");
            return false;
        }
        long delay = (long)(fireDate - DateTime.Now).TotalSeconds + 1;
        ZRSDKOverSeaManager.AddLocalNotification(id, title, content, "", delay);
        return delay >= 1;
    }

    public override void RemoveLocalNotification(string noticeId) => ZRSDKOverSeaManager.RemoveLocalNotification(noticeId);
    public override void ClearAllNotifications() => ZRSDKOverSeaManager.ClearAllNotification();
}

/// <summary>No reminders.</summary>
public class VQ_iOSLocalNotification : VQ_BaseLocalNotification
{
    public override void ClearAllNotifications() { }
}
