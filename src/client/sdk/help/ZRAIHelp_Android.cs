namespace VQ.SDK;

public sealed class ZRAIHelp_Android : ZRAIHelp_Platform
{
    public ZRAIHelp_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRAIHelp_AndroidNative.Java.Call("ZRAIHelp_OnGame", listener.Name, listener.EnableZRAIHelpLog);
        ZRAIHelp_AndroidNative.Java.Call("ZRAIHelp_OnInit");
    }

    private protected override JavaService Java => ZRAIHelp_AndroidNative.Java;
}
