using LuaRuntime;
using Stage;

namespace VQ.TCP;

// What scripts asked the server and still wait for. Replies are matched by message number, first asked, first answered.
public partial class GameSocket
{
    /// <summary>One request, told from others of its number by identity.</summary>
    internal sealed class LuaFunctionKey(int number, LuaFunction? function)
    {
        public int nMsgID => number;
        public LuaFunction? pFunction => function;
    }

    /// <summary>Requests whose reply has not arrived. The network thread takes them off.</summary>
    private readonly List<LuaFunctionKey> _WaitReplySeqList_Ex = [];
    /// <summary>Requests whose function has not run.</summary>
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
        LuaFunctionKey key = new(number, function);
        lock (m_RecvLocker) _WaitReplySeqList_Ex.Add(key);
        _MsgHandlersLua.Add(key);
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
        lock (m_RecvLocker) _WaitReplySeqList_Ex.RemoveAll(key => key.nMsgID == number);
        foreach (LuaFunctionKey key in _MsgHandlersLua.FindAll(key => key.nMsgID == number)) Forget(key);
    }

    private void Reply(ModMessage message, LuaFunctionKey? key)
    {
        NetworkStats.ReceivePackage(message);
        if (key is null || !_MsgHandlersLua.Contains(key)) // given up while the reply waited for this frame
        {
            DebugLog.Error("非法消息： " + message.MsgNum);
            return;
        }
        // The function may send, remove or close: only this very entry goes, whatever the list looks like afterwards.
        try { if (key.pFunction is not null) CallWithPayload(key.pFunction, message); }
        finally { Forget(key); }
    }

    private void Forget(LuaFunctionKey key) { if (_MsgHandlersLua.Remove(key)) key.pFunction?.Dispose(); }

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
