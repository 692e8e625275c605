namespace VQ.SDK;

/// <summary>The Java class of voice chat.</summary>
internal static class ZRVoice_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRSDK");

    public static void ZRSDK_OnGame(string name, bool debugLog, bool sdkLog) => Java.Call("ZRSDK_OnGame", name, debugLog, sdkLog);
    public static void ZRSDK_OnInit() => Java.Call("ZRSDK_OnInit");
}
