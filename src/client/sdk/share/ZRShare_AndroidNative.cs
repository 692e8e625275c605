namespace VQ.SDK;

/// <summary>The Java class that shares to other apps.</summary>
internal static partial class ZRShare_AndroidNative
{
    [PerHost]
    public static JavaService Java { get; private set; } = new("com.zembrano.qmrt.ZRShare");

    public static void ZRShare_OnGame(string name, bool log) => Java.Call("ZRShare_OnGame", name, log);
}
