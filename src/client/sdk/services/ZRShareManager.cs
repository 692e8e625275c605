/*
 * Passes share requests to a ZRShare_Android bridge, whose constructor first tells Java the
 * listener's name and log switch, so that Java knows where to report before a share is requested.
 */
namespace VQ.SDK;

/// <summary>Sharing to other apps. The result comes to <see cref="ZRSDKListener"/>.</summary>
public static class ZRShareManager
{
    private static readonly HostOwned<ZRShare_Platform> platform = new(() => new ZRShare_Android());

    public static void OpenShareWall(string? shareJson) => platform.Value.OpenShareWall(shareJson);
    public static void OpenShareType(int shareType, string? shareJson) => platform.Value.OpenShareType(shareType, shareJson);
}

public class ZRShare_Platform : ServiceBridge
{
    /// <summary>
    /// Run and Send get operation names without this prefix; the constructor's direct Java.Call
    /// spells it out.
    /// </summary>
    private protected override string JavaPrefix => "ZRShare_";

    public void OpenShareWall(string? shareJson) => Run("OpenShareWall", shareJson);

    public void OpenShareType(int shareType, string? shareJson)
    {
        // Logged by hand, with the type and the JSON on separate lines, and therefore followed by
        // Send instead of Run.
        Log($"OpenShareType => {shareType} \n {shareJson}");
        Send("OpenShareType", shareType, shareJson);
    }
}

public sealed class ZRShare_Android : ZRShare_Platform
{
    public ZRShare_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRShare_AndroidNative.Java.Call("ZRShare_OnGame", listener.Name, listener.EnableZRShareLog);
    }

    private protected override JavaService Java => ZRShare_AndroidNative.Java;
}

internal static class ZRShare_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRShare");
}
