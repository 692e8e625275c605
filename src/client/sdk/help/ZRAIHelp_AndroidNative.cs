/*
 * Holds the Java class used by ZRAIHelp_Android, whose constructor calls ZRAIHelp_OnGame with the
 * listener's name and then ZRAIHelp_OnInit, before any other operation.
 */
namespace VQ.SDK;

/// <summary>The Java class of the customer service.</summary>
internal static partial class ZRAIHelp_AndroidNative
{
    [PerHost]
    public static JavaService Java { get; private set; } = new("com.zembrano.qmrt.ZRAIHelp");

    public static void ZRAIHelp_OnGame(string name, bool log) => Java.Call("ZRAIHelp_OnGame", name, log);

    public static void ZRAIHelp_OnInit() => Java.Call("ZRAIHelp_OnInit");
}
