using LuaRuntime;
using Stage;

namespace VQ.TCP;

// What scripts asked the server and still wait for. Replies are matched by message number, first asked, first answered.
public partial class GameSocket
{
    private sealed record LuaFunctionKey(int nMsgID, LuaFunction? pFunction, float time);

    private readonly List<int> _WaitReplySeqList_Ex = [];
    private readonly List<LuaFunctionKey> _MsgHandlersLua = [];
    private readonly Dictionary<int, LuaFunction> m_dictNotifyMsgHandlerLua = [], m_dictModSyncHandlerLua = [];

    /// <summary>Numbers of the requests without a reply, oldest first.</summary>
    public int[] curMsgList => _MsgHandlersLua.ConvertAll(key => key.nMsgID).ToArray();

    /// <summary>Gives the sequence number. A request made while nothing is connected is lost but stays on the list.</summary>
    public int SendAsk(ushort number, byte[] payload, LuaFunction? function)
    {
        if (IsTooLarge(number, payload)) return 0;
        ModMessage message = NewMessage(number, payload);
        ushort sequence = message.SeqNum;
        lock (m_RecvLocker) _WaitReplySeqList_Ex.Add(number);
        _MsgHandlersLua.Add(new(number, function, Time.SinceStart));
        SendMessage(message);
        return sequence;
    }

    public void SendNotify(ushort number, byte[] payload) { if (!IsTooLarge(number, payload)) SendMessage(NewMessage(number, payload)); }

    private static bool IsTooLarge(ushort number, byte[] payload)
    {
        if (payload.Length <= ConnectSocket.MaxPayload) return false;
        DebugLog.Error($"Message {number} is too large to send: {payload.Length} bytes.");
        return true;
    }

    private ModMessage NewMessage(ushort number, byte[] payload)
    {
        ModMessage message = S_ModMessagePool.NewThreadSafe();
        message.MsgNum = number;
        message.protoMS!.Write(payload);
        message.SeqNum = ++m_PacketSeq;
        return message;
    }

    public void RemoveAsk(int number)
    {
        lock (m_RecvLocker) _WaitReplySeqList_Ex.RemoveAll(n => n == number);
        foreach (LuaFunctionKey key in _MsgHandlersLua.FindAll(key => key.nMsgID == number)) Forget(key);
    }

    private void Reply(ModMessage message)
    {
        NetworkStats.ReceivePackage(message);
        if (_MsgHandlersLua.Find(key => key.nMsgID == message.MsgNum) is not { } key)
        {
            DebugLog.Error("非法消息： " + message.MsgNum);
            return;
        }
        // The function may send, remove or close: only this very entry goes, whatever the list looks like afterwards.
        try { if (key.pFunction is not null) CallWithPayload(key.pFunction, message); }
        finally { Forget(key); }
    }

    private void Forget(LuaFunctionKey key)
    {
        int place = _MsgHandlersLua.FindIndex(held => ReferenceEquals(held, key));
        if (place < 0) return;
        _MsgHandlersLua.RemoveAt(place);
        key.pFunction?.Dispose();
    }

    /// <summary>Nothing waits to be sent or answered any more.</summary>
    public void CleanSendQueue()
    {
        lock (m_SendLocker) m_WorldSendMessageQueue.Clear();
        lock (m_RecvLocker) _WaitReplySeqList_Ex.Clear();
        foreach (LuaFunctionKey key in _MsgHandlersLua.ToArray()) Forget(key);
    }

    public void RegisterNotify(int number, LuaFunction? function)
    {
        RemoveNotifyLua(number);
        if (function is not null) m_dictNotifyMsgHandlerLua[number] = function;
    }

    public void RemoveNotifyLua(int number) { if (m_dictNotifyMsgHandlerLua.Remove(number, out LuaFunction? old)) old.Dispose(); }

    public void RegisterSyncUpdate(int number, LuaFunction function)
    {
        if (m_dictModSyncHandlerLua.Remove(number, out LuaFunction? old)) old.Dispose();
        m_dictModSyncHandlerLua[number] = function;
    }
}
