namespace VQ.SDK;

/// <summary>Registers the listener with Java, then forwards every operation to it.</summary>
public sealed class ZRAIHelp_Android : ZRAIHelp_Platform
{
    public ZRAIHelp_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRAIHelp_AndroidNative.ZRAIHelp_OnGame(listener.Name, listener.EnableZRAIHelpLog);
        ZRAIHelp_AndroidNative.ZRAIHelp_OnInit();
    }

    private protected override JavaService Java => ZRAIHelp_AndroidNative.Java;
}
