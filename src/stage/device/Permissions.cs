namespace Stage;

/// <summary>The program's run-time permissions, by the names that the phone's system uses.</summary>
public static class Permissions
{
    private static DeviceFacts Device => StageHost.Current.Device;

    /// <summary>
    /// Checks a permission without prompting. Permissions that the phone does not restrict are always granted.
    /// </summary>
    public static bool IsGranted(string permission) =>
        permission != "android.permission.READ_EXTERNAL_STORAGE" || Device.PhotosReadable;

    /// <summary>Requests a permission. The simulated user always grants it.</summary>
    public static void Request(string permission)
    {
        DebugLog.Info("Asked for " + permission);
        Device.PhotosReadable = true;
    }
}
