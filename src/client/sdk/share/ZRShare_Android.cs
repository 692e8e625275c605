namespace VQ.SDK;

public sealed class ZRShare_Android : ZRShare_Platform
{
    public ZRShare_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRShare_AndroidNative.Java.Call("ZRShare_OnGame", listener.Name, listener.EnableZRShareLog);
    }

    private protected override JavaService Java => ZRShare_AndroidNative.Java;
}
