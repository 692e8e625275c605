namespace VQ.SDK;

/// <summary>A few facts that only the phone's own program can tell.</summary>
public static class NativeAPIManager
{
    private static readonly HostOwned<NativeAPI_Platform> platform = new(() => new NativeAPI_Android());

    /// <summary>JSON with "am", "tm" and "th".</summary>
    public static string GetMemoryInfo() => platform.Value.GetMemoryInfo();
    /// <param name="useFormat">Without colons and in lower case.</param>
    public static string GetMac(bool useFormat = false) => platform.Value.GetMac(useFormat);
    public static string GetSystemVersion() => platform.Value.GetSystemVersion();
    public static void RestartGame(int delayTime) => platform.Value.RestartGame(delayTime);
}

public class NativeAPI_Platform : ServiceBridge
{
    private protected override string JavaPrefix => "NativeAPI_";

    public string GetMemoryInfo() => Ask("GetMemoryInfo", """{"am":0,"tm":0,"th":0}""");
    public virtual string GetMac(bool useFormat = false) { Log($"GetMac => {useFormat}"); return "PC"; }
    public string GetSystemVersion() => Fetch("GetSystemVersion", "");
    public virtual void RestartGame(int delayTime) => Log($"RestartGame => {delayTime}");
}

public sealed class NativeAPI_Android : NativeAPI_Platform
{
    public NativeAPI_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        Java.Call("NativeAPI_OnGame", listener.Name, listener.EnableNativeAPILog);
    }

    private protected override JavaService Java => NativeAPI_AndroidNative.Java;

    public override string GetMac(bool useFormat = false)
    {
        // The line tells the default, whatever was asked.
        base.GetMac();
        string address = Java.Call<string>("NativeAPI_GetMac");
        return useFormat && address is not null ? address.Replace(":", "").ToLowerInvariant() : address!;
    }

    public override void RestartGame(int delayTime)
    {
        base.RestartGame(delayTime);
        Java.Call("RestartGame", delayTime);
    }
}

internal static class NativeAPI_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.NativeAPI");
}
