using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;

namespace VQ.TCP;

public partial class GameSocket
{
    public enum SocketStatusE
    {
        STATE_CLOSE = 0,
        STATE_CONNECTED = 1,
        STATE_TIMEOUT = 2,
        STATE_MANUAL_CLOSE = 3,
    }

    /// <summary>
    /// One TCP connection: connects within a time limit, sends one frame at a time, and cuts what arrives into
    /// messages. A frame is number (2 bytes), sequence (2), payload length (4) and payload, little-endian.
    /// </summary>
    public sealed class ConnectSocket(GameSocket owner)
    {
        private const int BUFFER_SIZE = 2_097_152;
        private const int HeaderSize = 8;
        internal const int MaxPayload = BUFFER_SIZE - HeaderSize;

        /// <summary>Frames that one step sends before it looks at what has arrived.</summary>
        private const int FramesPerStep = 32;
        private const int DefaultTimeout = 5;
        private const int LongestTimeout = int.MaxValue / 1_000_000;

        /// <summary>Seconds of silence after which the owner is told.</summary>
        private const long m_CheckDisconnectTime = 60;

        // Guards all below, and is held while the owner is told: a connection's messages then always stand between its
        // two events. It comes before all locks of the owner, for whoever hears a report through the log may send,
        // close or connect.
        private readonly Lock gate = new();
        private readonly byte[] m_SendBuffer = new byte[BUFFER_SIZE];
        private readonly byte[] m_RecvBuffer = new byte[BUFFER_SIZE];
        private int m_SendSize;
        private int m_SendedSize;
        private int m_RecvedSize;
        private long m_PrevReceiveMsgTime;
        private Socket? m_Socket;
        private volatile SocketStatusE m_State = SocketStatusE.STATE_CLOSE;
        private bool m_IsBattleSocket;

        public SocketStatusE GetState() => m_State;

        public bool IsSending() => m_SendSize > 0;

        public void SetIsBattleSocket() => m_IsBattleSocket = true;

        public bool IsNativeSocketState() => m_Socket?.Connected == true;

        /// <summary>
        /// Blocks until the connection stands or the time is up. Every call ends in exactly one state report.
        /// </summary>
        public void Connect(IPEndPoint endpoint)
        {
            lock (gate)
            {
                DropSocket();
                // Left without a report: the outcome of this attempt is what everybody waits for.
                if (m_State == SocketStatusE.STATE_CONNECTED)
                    m_State = SocketStatusE.STATE_CLOSE;
            }
            TcpTimeout = ReadTimeout();
            DebugLog.Info("Tcptimeout:" + TcpTimeout);
            Socket? socket = Open(endpoint, Math.Clamp(TcpTimeout, 0, LongestTimeout));
            lock (gate)
            {
                m_Socket = socket;
                m_PrevReceiveMsgTime = Environment.TickCount64;
                ChangeState(socket is null ? SocketStatusE.STATE_TIMEOUT : SocketStatusE.STATE_CONNECTED);
            }
        }

        /// <summary>
        /// Closes the link unless the new state is the connected one. Only a time-out is reported again when it
        /// repeats.
        /// </summary>
        public void ChangeState(SocketStatusE newState)
        {
            lock (gate)
            {
                SocketStatusE previous = m_State;
                if (newState == previous && newState != SocketStatusE.STATE_TIMEOUT)
                    return;
                if (newState != SocketStatusE.STATE_CONNECTED)
                    DropSocket();
                m_State = newState;
                owner.OnStateChange(previous, newState, m_IsBattleSocket);
            }
        }

        public void CutOff() => ChangeState(SocketStatusE.STATE_MANUAL_CLOSE);

        /// <summary>
        /// Takes the message for the next steps to send. False while an earlier frame is still on its way.
        /// </summary>
        public bool SendData(ModMessage message)
        {
            lock (gate)
            {
                if (IsSending())
                    return false;
                if (m_State == SocketStatusE.STATE_CONNECTED)
                    encodeMessage(message);
                return true;
            }
        }

        /// <summary>Sends and receives what the socket takes and has, without waiting. True when bytes moved.</summary>
        /// <param name="waiting">
        /// Emptied under the link's lock, so that no message of an old connection slips into a new one.
        /// </param>
        internal bool Step(Queue<ModMessage> waiting)
        {
            lock (gate)
            {
                if (m_State != SocketStatusE.STATE_CONNECTED || m_Socket is not { } socket)
                    return false;
                WatchSilence();
                int sent = SendWaiting(socket, waiting);
                int received = Receive(socket);
                // A peer that takes nothing more may still have last words; they are read before the link closes.
                if (received < 0 || (sent < 0 && received == 0))
                    ChangeState(SocketStatusE.STATE_CLOSE);
                return sent > 0 || received > 0;
            }
        }

        private static int ReadTimeout()
        {
            string? text = NetworkSetting("TcpTimeout");
            if (string.IsNullOrEmpty(text))
                return DefaultTimeout;
            return int.TryParse(text, out int seconds) ? seconds : 0;
        }

        /// <summary>
        /// A connected socket that never blocks, or none. The caller's own thread waits, so no attempt outlives its
        /// call.
        /// </summary>
        private static Socket? Open(IPEndPoint endpoint, int seconds)
        {
            Socket? socket = null;
            try
            {
                socket = new(endpoint.AddressFamily, SocketType.Stream, ProtocolType.Tcp)
                {
                    NoDelay = true,
                    Blocking = false,
                };
                try
                {
                    socket.Connect(endpoint);
                }
                catch (SocketException error)
                    when (error.SocketErrorCode is SocketError.WouldBlock or SocketError.InProgress) { }
                if (socket.Poll(TimeSpan.FromSeconds(seconds), SelectMode.SelectWrite) && socket.Connected)
                    return socket;
            }
            catch (SocketException) { } // refused or unreachable: reported as a time-out
            socket?.Dispose();
            return null;
        }

        private void DropSocket()
        {
            m_SendSize = m_SendedSize = m_RecvedSize = 0;
            try
            {
                m_Socket?.Shutdown(SocketShutdown.Both);
            }
            catch (SocketException) { } // the peer was first
            m_Socket?.Dispose();
            m_Socket = null;
        }

        private void WatchSilence()
        {
            long now = Environment.TickCount64;
            if (now - m_PrevReceiveMsgTime < m_CheckDisconnectTime * 1000)
                return;
            m_PrevReceiveMsgTime = now;
            owner.NotifyConnectTimeout();
        }

        private void encodeMessage(ModMessage message)
        {
            ReadOnlySpan<byte> payload = message.Payload;
            BinaryPrimitives.WriteUInt16LittleEndian(m_SendBuffer, message.MsgNum);
            BinaryPrimitives.WriteUInt16LittleEndian(m_SendBuffer.AsSpan(2), message.SeqNum);
            BinaryPrimitives.WriteInt32LittleEndian(m_SendBuffer.AsSpan(4), payload.Length);
            payload.CopyTo(m_SendBuffer.AsSpan(HeaderSize));
            m_SendSize = payload.Length + HeaderSize;
            m_SendedSize = 0;
        }

        /// <summary>Bytes that the socket took; below 0 when it is broken.</summary>
        private int SendWaiting(Socket socket, Queue<ModMessage> waiting)
        {
            int sent = 0;
            for (int frames = 0; frames < FramesPerStep && (IsSending() || TakeNext(waiting)); frames++)
            {
                int taken = Send(socket);
                if (taken < 0)
                    return taken;
                sent += taken;
                if (IsSending())
                    break; // the socket is full
            }
            return sent;
        }

        private bool TakeNext(Queue<ModMessage> waiting)
        {
            ModMessage? message;
            lock (owner.m_SendLocker)
                waiting.TryDequeue(out message);
            if (message is null)
                return false;
            SendData(message);
            S_ModMessagePool.RecycleThreadSafe(message);
            return true;
        }

        private int Send(Socket socket)
        {
            int taken = socket.Send(
                m_SendBuffer.AsSpan(m_SendedSize..m_SendSize),
                SocketFlags.None,
                out SocketError error
            );
            if (error != SocketError.Success)
                return error == SocketError.WouldBlock ? 0 : -1;
            m_SendedSize += taken;
            if (m_SendedSize == m_SendSize)
                m_SendSize = m_SendedSize = 0;
            return taken;
        }

        /// <summary>
        /// Bytes that arrived; below 0 when the peer has closed, or sends what can never be a frame. There is always
        /// room: a full buffer holds a whole frame, which was cut.
        /// </summary>
        private int Receive(Socket socket)
        {
            int read = socket.Receive(m_RecvBuffer.AsSpan(m_RecvedSize), SocketFlags.None, out SocketError error);
            if (error == SocketError.WouldBlock)
                return 0;
            if (error != SocketError.Success || read == 0)
                return -1;
            m_PrevReceiveMsgTime = Environment.TickCount64;
            m_RecvedSize += read;
            return Cut() ? read : -1;
        }

        /// <summary>Hands over the frames that are whole. False at a length that no frame can have.</summary>
        private bool Cut()
        {
            ReadOnlySpan<byte> rest = m_RecvBuffer.AsSpan(0, m_RecvedSize);
            while (rest.Length >= HeaderSize)
            {
                uint length = BinaryPrimitives.ReadUInt32LittleEndian(rest[4..]);
                if (length > MaxPayload)
                {
                    DebugLog.Error($"The server announces a message of {length} bytes; the connection is closed.");
                    return false;
                }
                int size = HeaderSize + (int)length;
                if (rest.Length < size)
                    break;
                owner.AddRecievedMessage(
                    NewMessage(
                        BinaryPrimitives.ReadUInt16LittleEndian(rest),
                        BinaryPrimitives.ReadUInt16LittleEndian(rest[2..]),
                        rest[HeaderSize..size]
                    )
                );
                rest = rest[size..];
            }
            if (rest.Length < m_RecvedSize)
                rest.CopyTo(m_RecvBuffer);
            m_RecvedSize = rest.Length;
            return true;
        }
    }
}
