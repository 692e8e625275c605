/*
 * Keeps the base class's scheduling, which returns false, and overrides clearing so that not even
 * a log line is written.
 */
namespace VQ.SDK;

/// <summary>Schedules no notifications.</summary>
public class VQ_iOSLocalNotification : VQ_BaseLocalNotification
{
    public override void ClearAllNotifications() { }
}
