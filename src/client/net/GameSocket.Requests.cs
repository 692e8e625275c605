using LuaRuntime;

namespace VQ.TCP;

// Requests sent by scripts and their pending replies. Replies are matched by message number, first in, first out.
public partial class GameSocket
{
    /// <summary>
    /// One request. Requests with the same number are distinguished by reference, so they are never pooled.
    /// </summary>
    internal sealed class LuaFunctionKey(int number, LuaFunction? function)
    {
        public int nMsgID => number;
        public LuaFunction? pFunction => function;
    }

    /// <summary>
    /// Requests whose reply has not arrived. The network thread takes them off, under the receive lock.
    /// </summary>
    private readonly List<LuaFunctionKey> _WaitReplySeqList_Ex = [];

    /// <summary>Requests whose callback has not run yet.</summary>
    private readonly List<LuaFunctionKey> _MsgHandlersLua = [];
    private ushort m_PacketSeq = 1;

    /// <summary>Numbers of the requests without a reply, oldest first.</summary>
    public int[] curMsgList => [.. _MsgHandlersLua.Select(key => key.nMsgID)];

    /// <summary>
    /// Returns the sequence number. A request made while disconnected is not sent but stays on the pending list.
    /// </summary>
    public int SendAsk(ushort number, byte[]? payload, LuaFunction? function)
    {
        if (IsTooLarge(number, payload))
        {
            function?.Dispose();
            return 0;
        }
        LuaFunctionKey key = new(number, function);
        lock (m_RecvLocker)
            _WaitReplySeqList_Ex.Add(key);
        _MsgHandlersLua.Add(key);
        SendMessage(NewMessage(number, ++m_PacketSeq, payload));
        return m_PacketSeq;
    }

    public void SendNotify(ushort number, byte[]? payload)
    {
        if (!IsTooLarge(number, payload))
            SendMessage(NewMessage(number, ++m_PacketSeq, payload));
    }

    /// <summary>
    /// Cancels all requests with this number. A reply that still arrives is treated as a notification.
    /// </summary>
    public void RemoveAsk(int number)
    {
        lock (m_RecvLocker)
            _WaitReplySeqList_Ex.RemoveAll(key => key.nMsgID == number);
        foreach (LuaFunctionKey key in _MsgHandlersLua.FindAll(key => key.nMsgID == number))
            Forget(key);
    }

    /// <summary>Discards all unsent messages and pending requests.</summary>
    public void CleanSendQueue()
    {
        lock (m_SendLocker)
            m_WorldSendMessageQueue.Clear();
        lock (m_RecvLocker)
            _WaitReplySeqList_Ex.Clear();
        foreach (LuaFunctionKey key in _MsgHandlersLua)
            key.pFunction?.Dispose();
        _MsgHandlersLua.Clear();
        handlersBySequence.Clear();
    }

    private static bool IsTooLarge(ushort number, ReadOnlySpan<byte> payload)
    {
        if (payload.Length <= ConnectSocket.MaxPayload)
            return false;
        DebugLog.Error($"Message {number} is too large to send: {payload.Length} bytes.");
        return true;
    }

    /// <summary>
    /// Removes and returns the oldest request with this number, or null if the message is a notification.
    /// </summary>
    private LuaFunctionKey? TakeAsked(int number)
    {
        int place = Contains_MsgNum(number);
        if (place < 0)
            return null;
        LuaFunctionKey key = _WaitReplySeqList_Ex[place];
        _WaitReplySeqList_Ex.RemoveAt(place);
        return key;
    }

    private int Contains_MsgNum(int number) => _WaitReplySeqList_Ex.FindIndex(key => key.nMsgID == number);

    private void Reply(ModMessage message, LuaFunctionKey key)
    {
        NetworkStats.ReceivePackage(message);
        if (!_MsgHandlersLua.Contains(key)) // cancelled while its reply was queued
        {
            DebugLog.Error("非法消息： " + message.MsgNum);
            return;
        }
        // The callback may send, cancel or close, so exactly this entry is removed, wherever it is in the list
        // afterwards.
        try
        {
            if (key.pFunction is not null)
                CallWithPayload(key.pFunction, message);
        }
        finally
        {
            Forget(key);
        }
    }

    private void Forget(LuaFunctionKey key)
    {
        if (_MsgHandlersLua.Remove(key))
            key.pFunction?.Dispose();
    }
}
