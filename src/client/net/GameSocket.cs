using System.Diagnostics;
using System.Net;
using AppFrame;
using LuaRuntime;
using Stage;
using VQ.Base;

namespace VQ.TCP;

/// <summary>The connection to the game server. A thread of its own moves the bytes; once a frame the main thread hands what arrived to
/// its handlers, for no longer than the frame can spare. Changes of the connection arrive in the same order as messages.</summary>
public partial class GameSocket : VQ_SingletonSceneObject<GameSocket>
{
    public delegate void MsgHandler(ModMessage message);

    public static bool EnableSyncMessage { get; set; }
    /// <summary>How many frame times the handlers may take each frame.</summary>
    public static int HandleMessageMultiple { get; set; }
    public static int WaitReplySeqListCount { get; set; }
    public static float WaitReplyTimeOut { get; set; }
    public static int TcpTimeout { get; set; }

    private static readonly SimpleArrayPool byteArrayPool = new(1024);
    internal static readonly VQ_ObjectPool<ModMessage> S_ModMessagePool = new();
    private static readonly VQ_ObjectPool<WaitProcMsg> S_WaitProcMsg = new();

    // Order: the send lock before the other two, and no lock at all while scripts run.
    private readonly Lock m_ConnectLocker = new(), m_RecvLocker = new(), m_SendLocker = new();
    private readonly Queue<WaitProcMsg> m_WaitProcMessageQueue = new(), msgQueue = new();
    private readonly Queue<ModMessage> m_WorldSendMessageQueue = new(), m_BattleSendMessageQueue = new();
    private readonly Dictionary<int, MsgHandler> m_dictNotifyMsgHandler = [];
    private readonly ConnectSocket m_WorldSocket, m_BattleSocket;
    private bool S_ConnectTimeout;
    private Thread? m_Thread;
    private volatile bool m_Stop;
    private ushort m_PacketSeq = 1;
    private IPEndPoint? m_WorldIPEndPoint, m_BattleIPEndPoint;
    private string? worldHost;

    static GameSocket() => StageHost.HostEnded += () =>
    {
        EnableSyncMessage = false;
        HandleMessageMultiple = _HttpRetryTimes = _HttpRetryTime = 0;
    };

    public GameSocket()
    {
        m_WorldSocket = new ConnectSocket(this);
        m_BattleSocket = new ConnectSocket(this);
    }

    internal SocketLog _SocketLog { get; private set; } = null!;

    protected override void WhenCreated() => _SocketLog = Owner.AddComponent<SocketLog>();

    protected override void WhenStarted()
    {
        m_BattleSocket.SetIsBattleSocket();
        m_Thread = new Thread(RunNetwork) { Name = "GameSocket_Venture", IsBackground = true };
        m_Thread.Start();
    }

    protected override void WhenDestroyed()
    {
        Stop();
        m_WorldSocket.CutOff();
        m_BattleSocket.CutOff();
        m_Thread?.Join(1000);
    }

    public void Stop() => m_Stop = true;
    public bool IsStop() => m_Stop;

    private void RunNetwork()
    {
        while (!m_Stop)
        {
            DebugLog.Guard(() =>
            {
                Drive(m_WorldSocket, m_WorldSendMessageQueue);
                Drive(m_BattleSocket, m_BattleSendMessageQueue);
            });
            Thread.Sleep(1);
        }
    }

    private void Drive(ConnectSocket link, Queue<ModMessage> waiting)
    {
        link.Step();
        if (link.GetState() != SocketStatusE.STATE_CONNECTED || link.IsSending()) return;
        lock (m_SendLocker)
        {
            if (!waiting.TryDequeue(out ModMessage? message)) return;
            link.SendData(message);
            S_ModMessagePool.RecycleThreadSafe(message);
        }
    }

    /// <summary>Dropped without a word while the world is not connected.</summary>
    public void SendMessage(ModMessage message)
    {
        if (!IsWorldConnected()) return;
        lock (m_SendLocker)
        {
            NetworkStats.SendPackage(message);
            m_WorldSendMessageQueue.Enqueue(message);
        }
    }

    /// <summary>A message whose number a request waits for is that request's reply; all others are notifications.</summary>
    internal void AddRecievedMessage(ModMessage message)
    {
        lock (m_RecvLocker)
        {
            int place = _WaitReplySeqList_Ex.FindIndex(key => key.nMsgID == message.MsgNum);
            Enqueue(message, place < 0 ? null : _WaitReplySeqList_Ex[place]);
            if (place >= 0) _WaitReplySeqList_Ex.RemoveAt(place);
        }
    }

    private void Enqueue(ModMessage message, LuaFunctionKey? asked)
    {
        WaitProcMsg entry = S_WaitProcMsg.NewThreadSafe();
        entry.waitType = asked is null ? WaitProcTypeE.WAIT_NOTIFY : WaitProcTypeE.WAIT_REPLY;
        (entry.data, entry.asked) = (message, asked);
        m_WaitProcMessageQueue.Enqueue(entry);
    }

    internal void OnStateChange(SocketStatusE previous, SocketStatusE state, bool isBattle)
    {
        var (number, text) = state switch
        {
            SocketStatusE.STATE_CONNECTED => (isBattle ? 3 : 1, "服务器 连接成功"),
            SocketStatusE.STATE_CLOSE => (isBattle ? 4 : 2, "服务器 关闭"),
            SocketStatusE.STATE_TIMEOUT => (isBattle ? 4 : 7, "服务器 超时"),
            _ => (isBattle ? 10 : 9, "手动关闭服务器"),
        };
        DebugLog.Info(text);
        ModMessage message = S_ModMessagePool.NewThreadSafe();
        message.MsgNum = (ushort)number;
        lock (m_RecvLocker) Enqueue(message, null);
    }

    internal void NotifyConnectTimeout() { lock (m_ConnectLocker) S_ConnectTimeout = true; }

    protected override void EachFrame()
    {
        bool silent;
        lock (m_ConnectLocker) (silent, S_ConnectTimeout) = (S_ConnectTimeout, false);
        if (silent)
        {
            Util.CallMethod("GameMain", "OnConnectTimeout");
            return;
        }
        lock (m_RecvLocker)
            while (m_WaitProcMessageQueue.TryDequeue(out WaitProcMsg? arrived)) msgQueue.Enqueue(arrived);
        Dispatch();
    }

    private void Dispatch()
    {
        int frameRate = Application.TargetFrameRate > 0 ? Application.TargetFrameRate : 30;
        float budget = 1f / frameRate * Math.Max(0, HandleMessageMultiple), spent = 0f;
        while ((spent <= budget || EnableSyncMessage) && msgQueue.TryDequeue(out WaitProcMsg? entry))
        {
            long start = Stopwatch.GetTimestamp();
            var (message, type, asked) = (entry.data!, entry.waitType, entry.asked);
            (entry.data, entry.asked) = (null, null);
            S_WaitProcMsg.RecycleThreadSafe(entry);
            if (type == WaitProcTypeE.WAIT_REPLY) Reply(message, asked);
            else if (type == WaitProcTypeE.WAIT_NOTIFY) Notify(message);
            else if (type == WaitProcTypeE.WAIT_UPDATE) DebugLog.Error("WAIT_UPDATE 禁用");
            message.Release();
            spent += (float)Stopwatch.GetElapsedTime(start).TotalSeconds;
        }
    }

    private void Notify(ModMessage message)
    {
        NetworkStats.ReceivePackage(message);
        if (m_dictNotifyMsgHandler.TryGetValue(message.MsgNum, out MsgHandler? handler)) handler(message);
        if (m_dictNotifyMsgHandlerLua.TryGetValue(message.MsgNum, out LuaFunction? function)) CallWithPayload(function, message);
    }

    /// <summary>The script gets the bytes as a text; the array behind them is lent for this call only.</summary>
    private static void CallWithPayload(LuaFunction function, ModMessage message)
    {
        ReadOnlySpan<byte> payload = message.Payload;
        using SimpleArrayPool.IArray scratch = byteArrayPool.Alloc(payload.Length);
        payload.CopyTo(scratch.Array);
        function.Call(new LuaByteBuffer(scratch.Array));
    }

    public void RegisterNotify(int number, MsgHandler handler) => m_dictNotifyMsgHandler[number] = handler;
    public void RemoveNotify(int number) => m_dictNotifyMsgHandler.Remove(number);

    /// <summary>A name that cannot be found counts as a failed connect. The address of another host is then forgotten, so that nobody
    /// connects to the wrong server.</summary>
    public void SetWorldAddr(string ServerIP, int ServerPort)
    {
        try
        {
            m_WorldIPEndPoint = Resolve(ServerIP, ServerPort);
            worldHost = ServerIP;
        }
        catch (Exception error)
        {
            DebugLog.Error(error.Message);
            m_WorldIPEndPoint = m_WorldIPEndPoint is { } known && worldHost == ServerIP ? new(known.Address, ServerPort) : null;
            OnStateChange(SocketStatusE.STATE_CLOSE, SocketStatusE.STATE_TIMEOUT, false);
        }
    }

    public void SetBattleAddr(string ServerIP, int ServerPort) => m_BattleIPEndPoint = Resolve(ServerIP, ServerPort);

    private static IPEndPoint Resolve(string host, int port) =>
        new(IPAddress.TryParse(host, out IPAddress? address) ? address : Dns.GetHostAddresses(host)[0], port);

    public bool ConnectWorld()
    {
        CleanSendQueue();
        if (m_WorldIPEndPoint is null) return false;
        m_WorldSocket.Connect(m_WorldIPEndPoint);
        return IsWorldConnected();
    }

    public bool ConnectBattle()
    {
        if (m_BattleIPEndPoint is null) return false;
        m_BattleSocket.Connect(m_BattleIPEndPoint);
        return IsBattleConnected();
    }

    public bool IsWorldConnected() => m_WorldSocket.GetState() == SocketStatusE.STATE_CONNECTED;
    public bool IsBattleConnected() => m_BattleSocket.GetState() == SocketStatusE.STATE_CONNECTED;
    public bool IsNativeWorldConnected() => m_WorldSocket.IsNativeSocketState();

    public void CloseWorld()
    {
        if (!IsWorldConnected()) return;
        CleanSendQueue();
        Close(m_WorldSocket);
    }

    public void CloseBattle()
    {
        if (!IsBattleConnected()) return;
        lock (m_SendLocker) m_BattleSendMessageQueue.Clear();
        Close(m_BattleSocket);
    }

    private void Close(ConnectSocket link)
    {
        link.CutOff();
        while (msgQueue.TryDequeue(out WaitProcMsg? left)) S_WaitProcMsg.RecycleThreadSafe(left);
    }
}
