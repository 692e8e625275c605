namespace VQ.SDK;

/// <summary>The Java class of the overseas extras.</summary>
public static partial class ZRSDKOverSea_AndroidNative
{
    [PerHost]
    internal static JavaService Java { get; private set; } = new("com.zembrano.qmrt.SDK.QMRTSDKOverSea");

    // Registers a listener. The current Java class does not need one.
    public static void ZRSDKOverSea_OnGame(string name) => Java.Call("QMRTSDKOverSea_OnGame", name);

    public static void ZRSDKOverSea_OnInit() => Java.Call("QMRTSDKOverSea_OnInit");
}
