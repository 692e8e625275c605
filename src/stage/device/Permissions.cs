namespace Stage;

/// <summary>What the phone lets the program do, by the phone's own names.</summary>
public static class Permissions
{
    private static DeviceFacts Device => StageHost.Current.Device;

    /// <summary>Asks nobody. What the phone does not guard is always granted.</summary>
    public static bool IsGranted(string permission) =>
        permission != "android.permission.READ_EXTERNAL_STORAGE" || Device.PhotosReadable;

    /// <summary>The phone asks its owner, who agrees.</summary>
    public static void Request(string permission)
    {
        DebugLog.Info("Asked for " + permission);
        Device.PhotosReadable = true;
    }
}
