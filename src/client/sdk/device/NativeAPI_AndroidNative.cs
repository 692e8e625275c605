namespace VQ.SDK;

/// <summary>The Java class of the device queries.</summary>
internal static partial class NativeAPI_AndroidNative
{
    [PerHost]
    public static JavaService Java { get; private set; } = new("com.zembrano.qmrt.NativeAPI");

    public static void NativeAPI_OnGame(string name, bool log) => Java.Call("NativeAPI_OnGame", name, log);
}
