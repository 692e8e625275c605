using System.Net;
using VQ.IO;

namespace VQ.TCP;

/// <summary>
/// The connection to the game server. A network thread sends and receives; once a frame the main thread dispatches
/// received messages to their handlers, within a time budget. Connection events are queued in order with messages.
/// </summary>
public partial class GameSocket : VQ_SingletonSceneObject<GameSocket>
{
    [PerProcess]
    private static readonly VQ_ObjectPool<ModMessage> S_ModMessagePool = new();

    // A connection's lock may be held when taking either of these. While they are held, only pools may be locked and
    // nothing may be logged.
    private readonly Lock m_SendLocker = new();
    private readonly Lock m_RecvLocker = new();
    private readonly Lock m_ConnectLocker = new();
    private readonly Queue<ModMessage> m_WorldSendMessageQueue = new();
    private readonly Queue<ModMessage> m_BattleSendMessageQueue = new();
    private readonly ManualResetEventSlim queued = new(false, spinCount: 0);
    private readonly ConnectSocket m_WorldSocket;
    private readonly ConnectSocket m_BattleSocket;
    private IPEndPoint? m_WorldIPEndPoint;
    private IPEndPoint? m_BattleIPEndPoint;
    private string? worldHost;
    private Thread? m_Thread;
    private volatile bool m_Stop;

    public GameSocket()
    {
        m_WorldSocket = new ConnectSocket(this);
        m_BattleSocket = new ConnectSocket(this);
        m_BattleSocket.SetIsBattleSocket();
    }

    /// <summary>The time-out of the last connection attempt, in seconds.</summary>
    [PerHost]
    public static int TcpTimeout { get; set; }

    internal SocketLog _SocketLog { get; private set; } = null!;

    /// <summary>
    /// A name that cannot be resolved counts as a failed connection. The previous host's address is then cleared, so
    /// that nothing connects to the wrong server.
    /// </summary>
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
            if (worldHost != ServerIP || m_WorldIPEndPoint?.Port != ServerPort)
                m_WorldIPEndPoint = null;
            OnStateChange(SocketStatusE.STATE_CLOSE, SocketStatusE.STATE_TIMEOUT, false);
        }
    }

    public void SetBattleAddr(string ServerIP, int ServerPort) => m_BattleIPEndPoint = Resolve(ServerIP, ServerPort);

    /// <summary>Does nothing without an address, so an open connection keeps its pending requests.</summary>
    public bool ConnectWorld()
    {
        if (m_WorldIPEndPoint is null)
            return false;
        CleanSendQueue();
        return Connect(m_WorldSocket, m_WorldIPEndPoint);
    }

    public bool ConnectBattle() => Connect(m_BattleSocket, m_BattleIPEndPoint);

    public bool IsWorldConnected() => m_WorldSocket.GetState() == SocketStatusE.STATE_CONNECTED;

    public bool IsBattleConnected() => m_BattleSocket.GetState() == SocketStatusE.STATE_CONNECTED;

    public bool IsNativeWorldConnected() => m_WorldSocket.IsNativeSocketState();

    public void CloseWorld()
    {
        if (!IsWorldConnected())
            return;
        CleanSendQueue();
        m_WorldSocket.CutOff();
        DiscardUndispatched();
    }

    public void CloseBattle()
    {
        if (!IsBattleConnected())
            return;
        lock (m_SendLocker)
            m_BattleSendMessageQueue.Clear();
        m_BattleSocket.CutOff();
        DiscardUndispatched();
    }

    /// <summary>The message is silently dropped while the world server is not connected.</summary>
    public void SendMessage(ModMessage message)
    {
        if (!IsWorldConnected())
            return;
        lock (m_SendLocker)
        {
            NetworkStats.SendPackage(message);
            m_WorldSendMessageQueue.Enqueue(message);
        }
        queued.Set();
    }

    public void Stop()
    {
        m_Stop = true;
        stopping.Cancel();
    }

    public bool IsStop() => m_Stop;

    protected override void WhenCreated() => _SocketLog = Owner.AddComponent<SocketLog>();

    protected override void WhenStarted()
    {
        m_Thread = new Thread(RunNetwork) { Name = "GameSocket_Venture", IsBackground = true };
        m_Thread.Start();
    }

    protected override void WhenDestroyed()
    {
        Stop();
        m_WorldSocket.CutOff();
        m_BattleSocket.CutOff();
        m_Thread?.Join();
    }

    private static IPEndPoint Resolve(string host, int port) =>
        new(IPAddress.TryParse(host, out IPAddress? address) ? address : Dns.GetHostAddresses(host)[0], port);

    private static bool Connect(ConnectSocket link, IPEndPoint? endpoint)
    {
        if (endpoint is null)
            return false;
        link.Connect(endpoint);
        return link.GetState() == SocketStatusE.STATE_CONNECTED;
    }

    /// <summary>Reads a value from the configuration section that the network model setting names.</summary>
    private static string? NetworkSetting(string key)
    {
        VQ_Config config = VQ_Config.GetInstance();
        return config.GetValue($"{config.GetValue("Engine@NetworkModel")}@{key}");
    }

    private static ModMessage NewMessage(ushort number, ushort sequence, ReadOnlySpan<byte> payload)
    {
        ModMessage message = S_ModMessagePool.NewThreadSafe();
        (message.MsgNum, message.SeqNum) = (number, sequence);
        message.protoMS!.Capacity = payload.Length;
        message.protoMS.Write(payload);
        message.protoMS.Position = 0;
        return message;
    }

    /// <summary>
    /// After a step that transferred nothing, sleeps for a millisecond or until there is something to send.
    /// </summary>
    private void RunNetwork()
    {
        while (!m_Stop)
        {
            queued.Reset();
            bool moved = false;
            try
            {
                moved = m_WorldSocket.Step(m_WorldSendMessageQueue) | m_BattleSocket.Step(m_BattleSendMessageQueue);
                moved |= ServeHttpsRequest();
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
            if (!moved)
                queued.Wait(1);
        }
    }
}
