namespace VQ.SDK;

/// <summary>The Java class of voice chat.</summary>
internal static partial class ZRVoice_AndroidNative
{
    [PerHost]
    public static JavaService Java { get; private set; } = new("com.zembrano.qmrt.ZRSDK");

    public static void ZRSDK_OnGame(string name, bool debugLog, bool sdkLog) =>
        Java.Call("ZRSDK_OnGame", name, debugLog, sdkLog);

    public static void ZRSDK_OnInit() => Java.Call("ZRSDK_OnInit");
}
