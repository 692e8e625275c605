namespace VQ.SDK;

/// <summary>Registers the listener with Java, then forwards every operation to it.</summary>
public sealed class ZRShare_Android : ZRShare_Platform
{
    public ZRShare_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRShare_AndroidNative.ZRShare_OnGame(listener.Name, listener.EnableZRShareLog);
    }

    private protected override JavaService Java => ZRShare_AndroidNative.Java;
}
