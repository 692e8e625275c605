namespace Stage;

public enum DevicePermission
{
    Camera,
    Microphone,
}

/// <summary>The program's run-time permissions, by the names that the phone's system uses.</summary>
public static class Permissions
{
    private const string Photos = "android.permission.READ_EXTERNAL_STORAGE";
    private const string Camera = "android.permission.CAMERA";
    private const string Microphone = "android.permission.RECORD_AUDIO";

    private static DeviceFacts Device => StageHost.Current.Device;

    internal static string ToName(this DevicePermission permission) =>
        permission == DevicePermission.Camera ? Camera : Microphone;

    /// <summary>
    /// Checks a permission without prompting. Permissions that the phone does not restrict are always granted.
    /// </summary>
    public static bool IsGranted(string permission) =>
        permission switch
        {
            Photos => Device.PhotosReadable,
            Camera => Device.CameraAllowed,
            Microphone => Device.MicrophoneAllowed,
            _ => true,
        };

    /// <summary>Requests a permission. The simulated user always grants it.</summary>
    public static void Request(string permission)
    {
        DebugLog.Info("Asked for " + permission);
        Device.PhotosReadable |= permission == Photos;
        Device.CameraAllowed |= permission == Camera;
        Device.MicrophoneAllowed |= permission == Microphone;
    }
}
