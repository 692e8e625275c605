namespace VQ.SDK;

public sealed class ZRVoice_Android : ZRVoice_Platform
{
    public ZRVoice_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRVoice_AndroidNative.Java.Call("ZRSDK_OnGame", listener.Name, listener.EnableDebugLog, listener.EnableZRSDKLog);
        ZRVoice_AndroidNative.Java.Call("ZRSDK_OnInit");
    }

    private protected override JavaService Java => ZRVoice_AndroidNative.Java;
}
