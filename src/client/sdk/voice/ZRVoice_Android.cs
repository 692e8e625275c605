namespace VQ.SDK;

/// <summary>Registers the listener with Java, then forwards every operation to it.</summary>
public sealed class ZRVoice_Android : ZRVoice_Platform
{
    public ZRVoice_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRVoice_AndroidNative.ZRSDK_OnGame(listener.Name, listener.EnableDebugLog, listener.EnableZRSDKLog);
        ZRVoice_AndroidNative.ZRSDK_OnInit();
    }

    private protected override JavaService Java => ZRVoice_AndroidNative.Java;
}
