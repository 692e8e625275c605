using System.Buffers.Binary;
using System.Collections;
using LuaRuntime;
using Stage.Web;

namespace VQ.TCP;

// Older request paths and field updates, which neither the client nor its scripts use. A prepared message is sent as a
// copy, so it still belongs to the caller.
public partial class GameSocket
{
    /// <summary>Receives one field update, whose data is the given range of the buffer.</summary>
    public delegate void UpdateHandler(int id, int index, byte[] buffer, int start, int length);

    private const ushort HttpProxyMessage = 199;
    private const ushort WebSucceeded = 1;
    private const ushort WebFailed = 0;
    private const int UpdateHeaderSize = 6;
    private const int FieldsPerModule = 100;

    private readonly SortedDictionary<int, MsgHandler?> handlersBySequence = [];
    private readonly Dictionary<int, UpdateHandler> updateHandlers = [];

    /// <summary>The sequence numbers of the requests that were made with a C# handler.</summary>
    public IReadOnlyCollection<int> AskedSequences => handlersBySequence.Keys;

    public static bool IsBattleMsg(ModMessage message) => message.MsgNum is >= 900 and <= 999;

    /// <summary>The handler receives message 1 with the body in its text, or message 0 if the request fails.</summary>
    public void HTTP(string url, MsgHandler? handler) => StartRoutine(Get(url, handler));

    /// <summary>
    /// Sends an empty message 199. The address stays in the message's text, which frames do not carry.
    /// </summary>
    public void HTTP2(string url, MsgHandler? handler) =>
        SendAsk(new ModMessage { MsgNum = HttpProxyMessage, StrData = url }, handler);

    /// <summary>
    /// Returns the sequence number. The handler is recorded but never called: the reply arrives as a notification.
    /// </summary>
    public int SendAsk(ModMessage message, MsgHandler? handler)
    {
        if (!Send(message))
            return 0;
        handlersBySequence[message.SeqNum] = handler;
        return message.SeqNum;
    }

    public int SendAsk(ModMessage message, LuaFunction? function) =>
        message.SeqNum = (ushort)SendAsk(message.MsgNum, message.Payload.ToArray(), function);

    public void SendNotify(ModMessage message) => Send(message);

    /// <summary>
    /// Posts a form whose only field is "data". One function is called, with the body or the error, and both are
    /// released.
    /// </summary>
    public void Http_Post1(string url, string data, LuaFunction? success, LuaFunction? failure) =>
        StartRoutine(PostOnce(url, data, success, failure));

    /// <summary>Registers the handler for the fields whose ID, divided by 100, is this module number.</summary>
    public void RegisterSyncUpdate(int number, UpdateHandler handler) => updateHandlers[number] = handler;

    /// <summary>
    /// Passes each record to its module's handler. A record is its whole length (2 bytes), a signed index (2), the
    /// field's ID (2) and the data, little-endian.
    /// </summary>
    public void OnSyncDataMessage(byte[] buffer)
    {
        for (int at = 0, length; at < buffer.Length; at += length)
        {
            ReadOnlySpan<byte> rest = buffer.AsSpan(at);
            length = rest.Length < sizeof(ushort) ? 0 : BinaryPrimitives.ReadUInt16LittleEndian(rest);
            if (length < UpdateHeaderSize || length > rest.Length)
            {
                DebugLog.Error($"The field update at byte {at} has the invalid length {length}.");
                return;
            }
            int index = BinaryPrimitives.ReadInt16LittleEndian(rest[2..]);
            int id = BinaryPrimitives.ReadUInt16LittleEndian(rest[4..]);
            if (updateHandlers.TryGetValue(id / FieldsPerModule, out UpdateHandler? handler))
                handler(id, index, buffer, at + UpdateHeaderSize, length - UpdateHeaderSize);
        }
    }

    public void AddUpdateMessage(byte[] bytes) => DebugLog.Error("禁止使用 单独字段更新");

    /// <param name="body">Null if the request failed.</param>
    private static ModMessage WebAnswer(string? body)
    {
        ModMessage message = NewMessage(body is null ? WebFailed : WebSucceeded, 0, []);
        message.StrData = body ?? "";
        return message;
    }

    private static IEnumerator Get(string url, MsgHandler? handler)
    {
        using WebRequest request = WebRequest.Get(url);
        yield return request.Send();
        handler?.Invoke(WebAnswer(request.Error.Length == 0 ? request.Text : null));
    }

    private static IEnumerator PostOnce(string url, string data, LuaFunction? success, LuaFunction? failure)
    {
        using (success)
        using (failure)
        {
            using WebRequest request = WebRequest.Post(url, DataForm(data));
            yield return request.Send();
            if (request.Error.Length == 0)
                success?.Call(new LuaByteBuffer(request.Data));
            else
                failure?.Call(request.Error);
        }
    }

    /// <summary>Stamps the message with the next sequence number. Returns false if it is too large to send.</summary>
    private bool Send(ModMessage message)
    {
        if (IsTooLarge(message.MsgNum, message.Payload))
            return false;
        message.SeqNum = ++m_PacketSeq;
        ModMessage copy = NewMessage(message.MsgNum, message.SeqNum, message.Payload);
        copy.StrData = message.StrData;
        SendMessage(copy);
        return true;
    }

    public sealed partial class ConnectSocket
    {
        public static void Log(bool isSend, string format, params object?[] args) =>
            DebugLog.Info(
                $"GameSocket[{(isSend ? "Send" : "Receive")}] at {DateTime.Now} {string.Format(format, args)}"
            );
    }
}
