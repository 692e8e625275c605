namespace VQ.SDK;

/// <summary>Registers the listener with Java, then forwards every operation to it.</summary>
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
        // The base call only writes the log line, which always shows the default address.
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
