using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Stage;
using VQ.IO;

namespace VQ.TCP;

public partial class GameSocket
{
    public enum SocketStatusE { STATE_CLOSE = 0, STATE_CONNECTED = 1, STATE_TIMEOUT = 2, STATE_MANUAL_CLOSE = 3 }

    /// <summary>One TCP connection: connects within a time limit, sends one frame at a time, and cuts what arrives into messages.
    /// A frame is number (2 bytes), sequence (2), payload length (4) and payload, little-endian.</summary>
    public sealed class ConnectSocket(GameSocket owner)
    {
        private const int BUFFER_SIZE = 2_097_152;
        private const int HeaderSize = 8;
        /// <summary>Seconds of silence after which the owner is told.</summary>
        private const long m_CheckDisconnectTime = 60;
        internal const int MaxPayload = BUFFER_SIZE - HeaderSize;

        // Guards the socket, the state and the buffers. The owner's locks are taken only after it was released.
        private readonly Lock gate = new();
        // Held by a step until everything it received is handed over: no message follows the news that its connection is gone.
        private readonly Lock stepping = new();
        private readonly byte[] m_SendBuffer = new byte[BUFFER_SIZE];
        private readonly byte[] m_RecvBuffer = new byte[BUFFER_SIZE];
        private readonly List<ModMessage> cut = [];
        private ManualResetEvent? _ConnectTimeOut;
        private Socket? m_Socket;
        private SocketStatusE m_State = SocketStatusE.STATE_CLOSE;
        private long m_PrevReceiveMsgTime;
        private bool m_IsInited;
        private int m_SendSize, m_SendedSize, m_RecvedSize;
        private bool m_IsBattleSocket;

        public SocketStatusE GetState() => m_State;
        public bool IsSending() => m_SendSize > 0;
        public void SetIsBattleSocket() => m_IsBattleSocket = true;
        public bool IsNativeSocketState() => m_Socket?.Connected == true;

        /// <summary>Blocks until the connection stands or the time is up. Every call ends in exactly one state report.</summary>
        public void Connect(IPEndPoint endpoint)
        {
            TcpTimeout = ReadTimeout();
            DebugLog.Info("Tcptimeout:" + TcpTimeout);
            Socket? attempt = null, old;
            try { attempt = new(endpoint.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true }; }
            catch (SocketException error) { DebugLog.Error(error.Message); }
            lock (gate)
            {
                (old, m_Socket) = (m_Socket, attempt);
                // Left without a report: the outcome of this attempt is what everybody waits for.
                if (m_State == SocketStatusE.STATE_CONNECTED) m_State = SocketStatusE.STATE_CLOSE;
                _ConnectTimeOut ??= new ManualResetEvent(false);
                _ConnectTimeOut.Reset();
            }
            Close(old);
            lock (stepping) { }
            try
            {
                if (attempt?.BeginConnect(endpoint, CallBack_Connect, attempt) is not null) _ConnectTimeOut.WaitOne(TimeSpan.FromSeconds(TcpTimeout));
            }
            catch (SocketException error) { DebugLog.Error(error.Message); }
            ChangeState(SocketStatusE.STATE_TIMEOUT, attempt);
        }

        private static int ReadTimeout()
        {
            string? text = VQ_Config.GetInstance().GetValue(VQ_Config.GetInstance().GetValue("Engine@NetworkModel") + "@TcpTimeout");
            return string.IsNullOrEmpty(text) ? 5 : int.TryParse(text, out int seconds) && seconds > 0 ? seconds : 0;
        }

        /// <summary>Runs on a thread of the socket layer. An attempt that was given up meanwhile changes nothing.</summary>
        private void CallBack_Connect(IAsyncResult result)
        {
            var attempt = (Socket)result.AsyncState!;
            try { attempt.EndConnect(result); }
            catch (Exception error) when (error is SocketException or ObjectDisposedException) { }
            bool connected = false;
            lock (gate)
            {
                if (attempt != m_Socket) return;
                try
                {
                    if (attempt.Connected)
                    {
                        attempt.Blocking = false;
                        m_SendSize = m_SendedSize = m_RecvedSize = 0;
                        m_IsInited = false;
                        m_State = SocketStatusE.STATE_CONNECTED;
                        connected = true;
                    }
                }
                catch (SocketException) { }
            }
            // The report comes before the waiting thread goes on, so that events keep the order in which things happened.
            if (connected) owner.OnStateChange(SocketStatusE.STATE_CLOSE, SocketStatusE.STATE_CONNECTED, m_IsBattleSocket);
            _ConnectTimeOut!.Set();
        }

        /// <summary>Closes the link unless the new state is the connected one. Only a time-out is reported again when it repeats.</summary>
        public void ChangeState(SocketStatusE newState) => ChangeState(newState, null);

        /// <param name="of">What happened to this socket no longer matters once the link has another.</param>
        private void ChangeState(SocketStatusE newState, Socket? of)
        {
            SocketStatusE previous;
            Socket? dropped = null;
            lock (gate)
            {
                if (of is not null && of != m_Socket) return;
                // An attempt whose time is up may have made it after all.
                if (newState == SocketStatusE.STATE_TIMEOUT ? m_State == SocketStatusE.STATE_CONNECTED : m_State == newState) return;
                if (newState != SocketStatusE.STATE_CONNECTED)
                {
                    m_SendSize = m_SendedSize = m_RecvedSize = 0;
                    (dropped, m_Socket) = (m_Socket, null);
                }
                (previous, m_State) = (m_State, newState);
            }
            Close(dropped);
            lock (stepping) owner.OnStateChange(previous, newState, m_IsBattleSocket);
        }

        private static void Close(Socket? socket)
        {
            try { if (socket?.Connected == true) socket.Shutdown(SocketShutdown.Both); }
            catch (Exception error) when (error is SocketException or ObjectDisposedException) { }
            socket?.Dispose();
        }

        public void CutOff()
        {
            ChangeState(SocketStatusE.STATE_MANUAL_CLOSE);
            m_IsInited = false;
        }

        /// <summary>False while an earlier frame is still on its way.</summary>
        public bool SendData(ModMessage message)
        {
            lock (gate)
            {
                if (m_SendSize > 0) return false;
                encodeMessage(message);
            }
            Step();
            return true;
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

        /// <summary>Sends and receives what the socket takes and has, without waiting. Runs on the network thread.</summary>
        internal void Step() { lock (stepping) StepAlone(); }

        private void StepAlone()
        {
            bool silent, open;
            Socket socket;
            lock (gate)
            {
                if (m_State != SocketStatusE.STATE_CONNECTED || m_Socket is null) return;
                socket = m_Socket;
                silent = HasBeenSilent();
                try { open = Send(socket) & Receive(socket); }
                catch (Exception error) when (error is SocketException or ObjectDisposedException) { open = false; }
            }
            if (silent) owner.NotifyConnectTimeout();
            foreach (ModMessage message in cut) owner.AddRecievedMessage(message);
            cut.Clear();
            if (!open) ChangeState(SocketStatusE.STATE_CLOSE, socket);
        }

        private bool HasBeenSilent()
        {
            long now = Environment.TickCount64;
            bool silent = m_IsInited && now - m_PrevReceiveMsgTime >= m_CheckDisconnectTime * 1000;
            if (silent || !m_IsInited) m_PrevReceiveMsgTime = now;
            m_IsInited = true;
            return silent;
        }

        private bool Send(Socket socket)
        {
            if (m_SendSize == 0) return true;
            int taken = socket.Send(m_SendBuffer.AsSpan(m_SendedSize, m_SendSize - m_SendedSize), SocketFlags.None, out SocketError error);
            if (error == SocketError.WouldBlock) return true;
            if (error != SocketError.Success) return false;
            m_SendedSize += taken;
            if (m_SendedSize == m_SendSize) m_SendSize = m_SendedSize = 0;
            return true;
        }

        /// <summary>False when the peer has closed, or sends what can never be a frame. What came before is still cut.</summary>
        private bool Receive(Socket socket)
        {
            if (!socket.Poll(0, SelectMode.SelectRead)) return true;
            int available = socket.Available;
            if (available == 0) return false;
            m_PrevReceiveMsgTime = Environment.TickCount64;
            m_RecvedSize += socket.Receive(m_RecvBuffer, m_RecvedSize, Math.Min(available, BUFFER_SIZE - m_RecvedSize), SocketFlags.None);
            return Cut();
        }

        private bool Cut()
        {
            int start = 0;
            while (m_RecvedSize - start >= HeaderSize)
            {
                ReadOnlySpan<byte> header = m_RecvBuffer.AsSpan(start);
                uint length = BinaryPrimitives.ReadUInt32LittleEndian(header[4..]);
                if (length > MaxPayload)
                {
                    DebugLog.Error($"The server announces a message of {length} bytes; the connection is closed.");
                    return false;
                }
                if (m_RecvedSize - start < HeaderSize + (int)length) break;
                ModMessage message = S_ModMessagePool.NewThreadSafe();
                message.MsgNum = BinaryPrimitives.ReadUInt16LittleEndian(header);
                message.SeqNum = BinaryPrimitives.ReadUInt16LittleEndian(header[2..]);
                message.protoMS!.Write(header.Slice(HeaderSize, (int)length));
                message.protoMS.Position = 0;
                cut.Add(message);
                start += HeaderSize + (int)length;
            }
            m_RecvedSize -= start;
            if (start > 0) Buffer.BlockCopy(m_RecvBuffer, start, m_RecvBuffer, 0, m_RecvedSize);
            return true;
        }
    }
}
