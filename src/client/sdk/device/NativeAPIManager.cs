namespace VQ.SDK;

/// <summary>Device information that only the phone's native code can provide.</summary>
public static partial class NativeAPIManager
{
    [PerHost]
    private static NativeAPI_Platform platform
    {
        get => field ??= new NativeAPI_Android();
        set;
    }
    private static NativeAPI_Platform mPlatform => platform;

    /// <summary>
    /// Returns JSON with available memory ("am"), total memory ("tm") and the low-memory threshold ("th").
    /// </summary>
    public static string GetMemoryInfo() => mPlatform.GetMemoryInfo();

    /// <param name="useFormat">Without colons and in lower case.</param>
    public static string? GetMac(bool useFormat = false) => mPlatform.GetMac(useFormat);

    public static string GetSystemVersion() => mPlatform.GetSystemVersion();

    public static void RestartGame(int delayTime) => mPlatform.RestartGame(delayTime);
}
