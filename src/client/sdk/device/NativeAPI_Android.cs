namespace VQ.SDK;

/// <summary>Sends every operation on to Java, after telling it where to answer.</summary>
public sealed class NativeAPI_Android : NativeAPI_Platform
{
    public NativeAPI_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        NativeAPI_AndroidNative.NativeAPI_OnGame(listener.Name, listener.EnableNativeAPILog);
    }

    private protected override JavaService Java => NativeAPI_AndroidNative.Java;

    public override string? GetMac(bool useFormat = false)
    {
        // The line tells the default, whatever was asked.
        base.GetMac();
        string? address = Java.Call<string?>("NativeAPI_GetMac");
        return useFormat ? address?.Replace(":", "").ToLowerInvariant() : address;
    }

    public override void RestartGame(int delayTime)
    {
        base.RestartGame(delayTime);
        Java.Call("RestartGame", delayTime);
    }
}
