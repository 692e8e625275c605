namespace VQ.SDK;

/// <summary>Sends every operation on to Java, after telling it where to answer.</summary>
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
