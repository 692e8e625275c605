using System.Net.Sockets;

namespace VQ.TCP;

/// <summary>
/// What the game sent just before it closed a connection. The network thread delivers it while the game goes on, and
/// then closes the socket.
/// </summary>
/// <param name="attempt">Not null if the game closed the connection before the server had accepted it.</param>
internal sealed class LastMessages(ConnectAttempt? attempt, Socket? socket, byte[] bytes) : IDisposable
{
    private const int MillisecondsAtMost = 3000;

    [PerProcess]
    private static readonly byte[] Ignored = new byte[4096];

    private readonly long end = Environment.TickCount64 + MillisecondsAtMost;
    private int sent;
    private bool isSent;

    /// <summary>Returns false once nothing is left to do.</summary>
    public bool Step()
    {
        if (Environment.TickCount64 >= end)
            return false;
        socket ??= attempt!.Step();
        if (socket is null)
            return attempt!.Failure is null;
        try
        {
            return isSent ? AwaitsPeer(socket) : Send(socket);
        }
        catch (SocketException) // the server closed the connection first
        {
            return false;
        }
    }

    public void Dispose()
    {
        attempt?.Dispose();
        socket?.Dispose();
    }

    private bool Send(Socket socket)
    {
        sent += socket.Send(bytes.AsSpan(sent), SocketFlags.None, out SocketError error);
        isSent = sent == bytes.Length;
        if (isSent)
            socket.Shutdown(SocketShutdown.Send);
        return error is SocketError.Success or SocketError.WouldBlock;
    }

    /// <summary>
    /// Returns true until the server has closed its side too. Closing a socket that has unread data would reset the
    /// connection, and the server could lose what it has not received yet.
    /// </summary>
    private static bool AwaitsPeer(Socket socket)
    {
        SocketError error;
        while (socket.Receive(Ignored, SocketFlags.None, out error) > 0) { }
        return error == SocketError.WouldBlock;
    }
}
