using LuaRuntime;
using Stage.Web;
using VQ.TCP;
using static VQ.TCP.ConnectionTypeEventE;

namespace VQ.Lua;

/// <summary>What scripts use to talk to the server.</summary>
public class VQ_MLayerMgr
{
    private static readonly ConnectionTypeEventE[] Events =
    [
        CONNECTION_EVENT_WORLD_ATTACH,
        CONNECTION_EVENT_WORLD_DETACH,
        CONNECTION_EVENT_WORLD_TIMEOUT,
        CONNECTION_EVENT_WORLD_MANUAL_CLOSE,
    ];

    private static GameSocket Socket => GameSocket.GetInstance();

    /// <summary>From now on "Network.OnConnect" is called when the connection's state changes.</summary>
    public static void Init()
    {
        Util.CallMethod("Network", "Start");
        foreach (ConnectionTypeEventE number in Events)
            Socket.RegisterNotify((int)number, OnConnect);
    }

    public static void SendAsk(ushort number, byte[]? payload, LuaFunction? function) =>
        Socket.SendAsk(number, payload, function);

    public static void SendNotify(ushort number, byte[]? payload) => Socket.SendNotify(number, payload);

    public static void RemoveAsk(ushort number) => Socket.RemoveAsk(number);

    public static void RegNotifyHd(ushort number, LuaFunction? function) => Socket.RegisterNotify(number, function);

    public static void RegUpdateHd(ushort number, LuaFunction? function) => Socket.RegisterSyncUpdate(number, function);

    public static int[] GetMsgList() => Socket.curMsgList;

    public static void HttpGet(string url, Action<string>? success, Action<string, string>? failure, int timeout) =>
        Socket.HttpGet(url, success, failure, timeout, true);

    public static void HttpPost(
        string url,
        Dictionary<string, string>? headers,
        string data,
        Action<string>? success,
        Action<string>? failure
    ) => Socket.HttpPost(url, headers, data, success, failure, 0);

    public static void HttpPostForm(
        string url,
        Dictionary<string, string>? headers,
        WebForm form,
        Action<string>? success,
        Action<string>? failure
    ) => Socket.HttpPostForm(url, headers, form, success, failure, 0);

    private static void OnConnect(ModMessage message) =>
        Util.CallMethod("Network", "OnConnect", message.MsgNum.ToString());
}
