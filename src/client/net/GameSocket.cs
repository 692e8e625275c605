using System.Net;
using VQ.IO;

namespace VQ.TCP;

/// <summary>
/// The connection to the game server. A thread of its own moves the bytes; once a frame the main thread hands what
/// arrived to its handlers, for no longer than the frame can spare. Changes of the connection arrive in the same order
/// as messages.
/// </summary>
public partial class GameSocket : VQ_SingletonSceneObject<GameSocket>
{
    [PerProcess]
    private static readonly VQ_ObjectPool<ModMessage> S_ModMessagePool = new();

    // A link's own lock may be held around each of these. Under them only pools are locked, and nothing is logged.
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

    /// <summary>Seconds that the last connect was given.</summary>
    [PerHost]
    public static int TcpTimeout { get; set; }

    internal SocketLog _SocketLog { get; private set; } = null!;

    /// <summary>
    /// A name that cannot be found counts as a failed connect. The address of another host is then forgotten, so that
    /// nobody connects to the wrong server.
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

    /// <summary>Without an address nothing changes: a connection that still stands keeps its requests.</summary>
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

    /// <summary>Dropped without a word while the world is not connected.</summary>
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

    public void Stop() => m_Stop = true;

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

    /// <summary>A value of the section that the configuration names as its network model.</summary>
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

    /// <summary>Rests for a millisecond after a step that moved nothing, or until there is something to send.</summary>
    private void RunNetwork()
    {
        while (!m_Stop)
        {
            queued.Reset();
            bool moved = false;
            try
            {
                moved = m_WorldSocket.Step(m_WorldSendMessageQueue) | m_BattleSocket.Step(m_BattleSendMessageQueue);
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
