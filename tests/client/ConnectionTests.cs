using System.Net;
using System.Net.Sockets;
using System.Text;
using Stage;
using Tests;
using VQ.TCP;

namespace Client.Tests;

/// <summary>The connection against a server that the test plays byte by byte.</summary>
public sealed class ConnectionTests : HostTest
{
    private readonly TcpListener listener = new(IPAddress.Loopback, 0);
    private readonly List<(int Number, string Text)> heard = [];
    private readonly GameSocket socket;

    public ConnectionTests()
    {
        socket = GameSocket.GetInstance();
        listener.Start();
        GameSocket.EnableSyncMessage = true;
        foreach (int number in new[] { 1, 2, 5, 7, 9, 300 })
            socket.RegisterNotify(number, message => heard.Add((number, Encoding.UTF8.GetString(message.protoMS!.ToArray()))));
        Frames(1);
    }

    private int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    private Socket Connect()
    {
        socket.SetWorldAddr("127.0.0.1", Port);
        Assert.True(socket.ConnectWorld());
        Socket peer = listener.AcceptSocket();
        peer.NoDelay = true;
        StepUntil(() => heard.Contains((1, "")), "the event of the connection");
        heard.Clear();
        return peer;
    }

    private static byte[] Frame(ushort number, string text, uint? length = null)
    {
        byte[] payload = Encoding.UTF8.GetBytes(text);
        return [.. BitConverter.GetBytes(number), 0, 0, .. BitConverter.GetBytes(length ?? (uint)payload.Length), .. payload];
    }

    private static byte[] Read(Socket peer, int count)
    {
        byte[] bytes = new byte[count];
        peer.ReceiveTimeout = 5000;
        for (int got = 0; got < count;) got += peer.Receive(bytes, got, count - got, SocketFlags.None);
        return bytes;
    }

    [Fact]
    public void Frames_carry_number_sequence_and_length_in_front_of_the_payload()
    {
        using Socket peer = Connect();
        socket.SendNotify(300, "abc"u8.ToArray());
        Assert.Equal([0x2C, 0x01, 0x02, 0x00, 0x03, 0x00, 0x00, 0x00, 0x61, 0x62, 0x63], Read(peer, 11));
        byte[] large = new byte[1_500_000];
        new Random(1).NextBytes(large);
        socket.SendNotify(5, large);
        Assert.Equal(large, Read(peer, large.Length + 8)[8..]);
    }

    [Fact]
    public void Messages_arrive_whole_and_in_order_however_the_bytes_are_cut()
    {
        using Socket peer = Connect();
        byte[] bytes = [.. Frame(300, "one"), .. Frame(5, ""), .. Frame(300, "three")];
        foreach (byte b in bytes) { peer.Send([b]); Thread.Sleep(1); }
        peer.Send([.. bytes, .. bytes]);
        StepUntil(() => heard.Count >= 9);
        Assert.Equal(Enumerable.Repeat(new[] { (300, "one"), (5, ""), (300, "three") }, 3).SelectMany(m => m), heard);
    }

    [Fact]
    public void What_came_before_the_server_closed_is_still_delivered()
    {
        using (Socket peer = Connect()) peer.Send(Frame(300, "bye"));
        StepUntil(() => heard.Count == 2);
        Assert.Equal([(300, "bye"), (2, "")], heard);
        Assert.False(socket.IsWorldConnected());
    }

    [Theory]
    [InlineData(0xFFFFFFFFu)]
    [InlineData(2_097_145u)]
    public void A_length_that_can_never_arrive_ends_the_connection(uint length)
    {
        using Socket peer = Connect();
        peer.Send(Frame(300, "", length));
        StepUntil(() => heard.Contains((2, "")));
        Assert.Contains(Log, line => line.Kind == LogKind.Error && line.Text.Contains(length.ToString()));
    }

    [Fact]
    public void A_refused_connection_is_reported_once_as_a_time_out()
    {
        int port = Port;
        listener.Stop();
        socket.SetWorldAddr("127.0.0.1", port);
        Assert.False(socket.ConnectWorld());
        Frames(5);
        Assert.Equal([(7, "")], heard);
    }

    [Fact]
    public void Connecting_again_reports_the_new_outcome_and_forgets_the_old_link()
    {
        using Socket first = Connect();
        using Socket second = Connect();
        first.Close();
        second.Send(Frame(300, "here"));
        StepUntil(() => heard.Count > 0);
        Assert.Equal([(300, "here")], heard);
        socket.CloseWorld();
        Frames(2);
        Assert.Equal((9, ""), heard[^1]);
    }

    public override void Dispose()
    {
        base.Dispose();
        listener.Dispose();
        GameSocket.EnableSyncMessage = false;
    }
}
