namespace VQ.SDK;

/// <summary>The Java class of the device queries.</summary>
internal static class NativeAPI_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.NativeAPI");

    public static void NativeAPI_OnGame(string name, bool log) => Java.Call("NativeAPI_OnGame", name, log);
}
