namespace VQ.SDK;

/// <summary>No reminders.</summary>
public class VQ_iOSLocalNotification : VQ_BaseLocalNotification
{
    public override void ClearAllNotifications() { }
}
