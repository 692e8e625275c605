using System.Net;
using System.Net.Sockets;

namespace Bench;

/// <summary>A game server on the loopback that sends back every byte, so that each request is its own reply.</summary>
internal sealed class EchoServer : IDisposable
{
    private readonly TcpListener listener = new(IPAddress.Loopback, 0);

    public EchoServer() => listener.Start();

    public IPEndPoint Address => (IPEndPoint)listener.LocalEndpoint;

    /// <summary>Serves the client that has just connected, until it goes.</summary>
    public void Accept()
    {
        Socket peer = listener.AcceptSocket();
        peer.NoDelay = true;
        new Thread(() => Echo(peer)) { IsBackground = true }.Start();
    }

    public void Dispose() => listener.Dispose();

    private static void Echo(Socket peer)
    {
        using var _ = peer;
        byte[] bytes = new byte[65536];
        while (peer.Receive(bytes, SocketFlags.None, out SocketError error) is > 0 and var count)
            peer.Send(bytes.AsSpan(0, count), SocketFlags.None, out error);
    }
}
