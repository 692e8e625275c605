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

    public static void SendAsk(int number, byte[]? payload, LuaFunction? function) =>
        Socket.SendAsk(Check(number), payload, function);

    public static void SendNotify(int number, byte[]? payload) => Socket.SendNotify(Check(number), payload);

    public static void RemoveAsk(int number) => Socket.RemoveAsk(Check(number));

    public static void RegNotifyHd(int number, LuaFunction? function) => Socket.RegisterNotify(Check(number), function);

    public static void RegUpdateHd(int number, LuaFunction? function) =>
        Socket.RegisterSyncUpdate(Check(number), function);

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

    /// <summary>A frame has two bytes for the number, so a larger one would arrive as another message.</summary>
    private static ushort Check(int number) =>
        number is >= 0 and <= ushort.MaxValue
            ? (ushort)number
            : throw new ArgumentException($"A message number lies between 0 and {ushort.MaxValue}, not {number}.");

    private static void OnConnect(ModMessage message) =>
        Util.CallMethod("Network", "OnConnect", message.MsgNum.ToString());
}
