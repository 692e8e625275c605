namespace VQ.SDK;

/// <summary>The Java class of sharing.</summary>
internal static class ZRShare_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRShare");

    public static void ZRShare_OnGame(string name, bool log) => Java.Call("ZRShare_OnGame", name, log);
}
