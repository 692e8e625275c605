using System.Diagnostics;
using System.Net.Sockets;
using System.Text;
using Stage;
using Tests;
using VQ.TCP;

namespace Client.Tests;

/// <summary>The connection against a server that the test plays byte by byte.</summary>
public sealed class ConnectionTests : HostTest
{
    private readonly TestServer server = new();
    private readonly List<(int Number, string Text)> heard = [];
    private readonly GameSocket socket;

    public ConnectionTests()
    {
        socket = GameSocket.GetInstance();
        GameSocket.EnableSyncMessage = true;
        foreach (int number in new[] { 1, 2, 5, 7, 9, 300 })
            socket.RegisterNotify(number, message => heard.Add((number, Encoding.UTF8.GetString(message.protoMS!.ToArray()))));
        Frames(1);
    }

    private Socket Connect()
    {
        socket.SetWorldAddr("127.0.0.1", server.Port);
        Assert.True(socket.ConnectWorld());
        Socket peer = server.Accept();
        StepUntil(() => heard.Contains((1, "")), "the event of the connection");
        heard.Clear();
        return peer;
    }

    [Fact]
    public void Frames_carry_number_sequence_and_length_in_front_of_the_payload()
    {
        using Socket peer = Connect();
        socket.SendNotify(300, "abc"u8.ToArray());
        Assert.Equal([0x2C, 0x01, 0x02, 0x00, 0x03, 0x00, 0x00, 0x00, 0x61, 0x62, 0x63], TestServer.Read(peer, 11));
        byte[] large = new byte[1_500_000];
        new Random(1).NextBytes(large);
        socket.SendNotify(5, large);
        Assert.Equal(large, TestServer.Read(peer, large.Length + 8)[8..]);
    }

    [Fact]
    public void Messages_arrive_whole_and_in_order_however_the_bytes_are_cut()
    {
        using Socket peer = Connect();
        byte[] bytes = [.. TestServer.Frame(300, "one"), .. TestServer.Frame(5, ""), .. TestServer.Frame(300, "three")];
        foreach (byte b in bytes) { peer.Send([b]); Thread.Sleep(1); }
        peer.Send([.. bytes, .. bytes]);
        StepUntil(() => heard.Count >= 9);
        Assert.Equal(Enumerable.Repeat(new[] { (300, "one"), (5, ""), (300, "three") }, 3).SelectMany(m => m), heard);
    }

    [Fact]
    public void What_came_before_the_server_closed_is_still_delivered()
    {
        using (Socket peer = Connect()) peer.Send(TestServer.Frame(300, "bye"));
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
        peer.Send(TestServer.Frame(300, "", length));
        StepUntil(() => heard.Contains((2, "")));
        Assert.Contains(Log, line => line.Kind == LogKind.Error && line.Text.Contains(length.ToString()));
    }

    [Fact]
    public void A_refused_connection_is_reported_once_as_a_time_out()
    {
        int port = server.Port;
        server.Dispose();
        socket.SetWorldAddr("127.0.0.1", port);
        Assert.False(socket.ConnectWorld());
        Frames(5);
        Assert.Equal([(7, "")], heard);
        Assert.Contains(Log, line => line.Text == "Tcptimeout:5");
    }

    [Fact]
    public void A_name_that_is_not_found_never_leads_to_another_server()
    {
        using Socket peer = Connect();
        socket.CloseWorld();
        socket.SetWorldAddr("no such host", server.Port);
        Assert.False(socket.ConnectWorld());
        Frames(5);
        Assert.Equal([(9, ""), (7, "")], heard);
    }

    [Fact]
    public void What_no_frame_can_hold_is_refused_at_once()
    {
        using Socket peer = Connect();
        socket.SendAsk(5, new byte[2_097_145], null);
        Assert.Empty(socket.curMsgList);
        socket.SendNotify(300, "next"u8.ToArray());
        Assert.Equal((300, "next"), TestServer.ReadFrame(peer));
        Assert.Contains(Log, line => line.Kind == LogKind.Error && line.Text.Contains("2097145"));
    }

    [Theory]
    [InlineData(1, false, 4)]
    [InlineData(0, false, 1)]
    [InlineData(0, true, 40)]
    public void Handlers_get_the_time_that_a_frame_can_spare(int frameTimes, bool all, int most)
    {
        using Socket peer = Connect();
        (Host.TargetFrameRate, GameSocket.HandleMessageMultiple, GameSocket.EnableSyncMessage) = (30, frameTimes, all);
        socket.RegisterNotify(300, _ => { heard.Add((300, "")); Stopwatch busy = Stopwatch.StartNew(); while (busy.ElapsedMilliseconds < 10) { } });
        peer.Send([.. Enumerable.Repeat(TestServer.Frame(300, ""), 40).SelectMany(frame => frame)]);
        Thread.Sleep(100);
        List<int> perFrame = [];
        for (int i = 0; i < 6; i++)
        {
            int before = heard.Count;
            Frames(1);
            perFrame.Add(heard.Count - before);
        }
        Assert.Equal(most, perFrame.Max());
    }

    [Fact]
    public void Connecting_again_reports_the_new_outcome_and_forgets_the_old_link()
    {
        using Socket first = Connect();
        using Socket second = Connect();
        first.Close();
        second.Send(TestServer.Frame(300, "here"));
        StepUntil(() => heard.Count > 0);
        Assert.Equal([(300, "here")], heard);
        socket.CloseWorld();
        Frames(2);
        Assert.Equal((9, ""), heard[^1]);
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }
}
