namespace VQ.SDK;

/// <summary>Sends every operation on to Java, after telling it where to answer.</summary>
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
