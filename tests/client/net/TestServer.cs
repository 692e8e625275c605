using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Client.Tests;

/// <summary>A game server that the test controls byte by byte.</summary>
internal sealed class TestServer : IDisposable
{
    private readonly TcpListener listener = new(IPAddress.Loopback, 0);

    public TestServer() => listener.Start();

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public Socket Accept()
    {
        Socket peer = listener.AcceptSocket();
        (peer.NoDelay, peer.ReceiveTimeout) = (true, 60_000);
        return peer;
    }

    /// <param name="length">What the header says; the payload's own length when left out.</param>
    public static byte[] Frame(int number, string text, uint? length = null)
    {
        byte[] payload = Encoding.UTF8.GetBytes(text);
        return
        [
            .. BitConverter.GetBytes((ushort)number),
            0,
            0,
            .. BitConverter.GetBytes(length ?? (uint)payload.Length),
            .. payload,
        ];
    }

    public static byte[] Read(Socket peer, int count)
    {
        byte[] bytes = new byte[count];
        for (int got = 0; got < count; )
            got += peer.Receive(bytes, got, count - got, SocketFlags.None) is > 0 and var more
                ? more
                : throw new EndOfStreamException();
        return bytes;
    }

    public static (int Number, string Text) ReadFrame(Socket peer)
    {
        byte[] header = Read(peer, 8);
        return (BitConverter.ToUInt16(header), Encoding.UTF8.GetString(Read(peer, BitConverter.ToInt32(header, 4))));
    }

    public void Dispose() => listener.Dispose();
}
