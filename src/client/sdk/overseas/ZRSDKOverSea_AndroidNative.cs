namespace VQ.SDK;

/// <summary>The Java class of the overseas extras.</summary>
public static partial class ZRSDKOverSea_AndroidNative
{
    [PerHost]
    internal static JavaService Java { get; private set; } = new("com.zembrano.qmrt.SDK.QMRTSDKOverSea");

    // For a Java class that wants a listener before use; today's does not.
    public static void ZRSDKOverSea_OnGame(string name) => Java.Call("QMRTSDKOverSea_OnGame", name);

    public static void ZRSDKOverSea_OnInit() => Java.Call("QMRTSDKOverSea_OnInit");
}
