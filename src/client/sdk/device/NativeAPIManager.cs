namespace VQ.SDK;

/// <summary>A few facts that only the phone's own program can tell.</summary>
public static class NativeAPIManager
{
    private static readonly HostOwned<NativeAPI_Platform> platform = new(() => new NativeAPI_Android());
    private static NativeAPI_Platform mPlatform => platform.Value;

    /// <summary>JSON with "am", "tm" and "th".</summary>
    public static string GetMemoryInfo() => mPlatform.GetMemoryInfo();
    /// <param name="useFormat">Without colons and in lower case.</param>
    public static string? GetMac(bool useFormat = false) => mPlatform.GetMac(useFormat);
    public static string GetSystemVersion() => mPlatform.GetSystemVersion();
    public static void RestartGame(int delayTime) => mPlatform.RestartGame(delayTime);
}
