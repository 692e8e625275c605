namespace VQ.SDK;

/// <summary>Sends every operation on to Java, after telling it where to answer.</summary>
public sealed class ZRShare_Android : ZRShare_Platform
{
    public ZRShare_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRShare_AndroidNative.ZRShare_OnGame(listener.Name, listener.EnableZRShareLog);
    }

    private protected override JavaService Java => ZRShare_AndroidNative.Java;
}
