using System.Net.Sockets;
using VQ.TCP;

namespace Client.Tests;

/// <summary>Tests the connection from scripts: what is sent, and which script function receives each message.</summary>
public sealed class ScriptedConnectionTests : ScriptedServerTest
{
    [Fact]
    public void The_first_frames_on_the_wire_count_from_two_and_the_count_wraps()
    {
        using Socket peer = Connect();
        Lua.DoString("Server.SendNotify(300, 'abc') Server.SendAsk(5, '', print)");
        Assert.Equal("2C01020003000000616263" + "0500030000000000", Convert.ToHexString(TestServer.Read(peer, 19)));

        Lua.DoString("Close() for i = 4, 65534 do Server.SendNotify(1, '') end");
        using Socket next = Connect();
        Lua.DoString("Server.SendNotify(6, '') Server.SendNotify(6, '')");
        Assert.Equal("0600FFFF00000000" + "0600000000000000", Convert.ToHexString(TestServer.Read(next, 16)));
    }

    [Fact]
    public void Each_change_of_the_connection_is_one_event_and_one_line_of_the_log()
    {
        using Socket first = Connect();
        Lua.DoString("Close() Close()");
        Connect().Dispose();
        StepUntil(() => Heard.Contains("event 2"));
        int port = Server.Port;
        Server.Dispose();
        Lua.DoString($"Connect({port})");
        StepUntil(() => Heard.Contains("event 7"));
        Lua.DoString($"Connect({port})");
        StepUntil(() => Heard.Length > 6);
        Frames(5);
        Assert.Equal(["event 1", "event 9", "event 1", "event 2", "event 7", "event 7"], Heard[1..]);
        Assert.Equal(
            ["服务器 连接成功", "手动关闭服务器", "服务器 连接成功", "服务器 关闭", "服务器 超时", "服务器 超时"],
            Log.Select(line => line.Text).Where(text => text.Contains("服务器") && text.Length < 9)
        );
    }

    [Fact]
    public void A_server_that_speaks_first_is_heard_between_the_two_events()
    {
        const int rounds = 40;
        Lua.DoString("Listen(600)");
        Task greeter = Task.Factory.StartNew(
            () =>
            {
                for (int i = 0; i < rounds; i++)
                    using (Socket peer = Server.Accept())
                        peer.Send(TestServer.Frame(600, "hello"));
            },
            TaskCreationOptions.LongRunning
        );
        for (int i = 1; i <= rounds; i++)
        {
            Lua.DoString($"Connect({Server.Port})");
            StepUntil(() => Heard.Length > 3 * i);
        }
        Assert.Equal(
            Enumerable.Repeat<string[]>(["event 1", "600: hello", "event 2"], rounds).SelectMany(round => round),
            Heard[1..]
        );
        Assert.False(greeter.IsFaulted);
    }

    [Fact]
    public void Reply_functions_may_fail_ask_give_up_and_close()
    {
        using Socket peer = Connect();
        Lua.DoString(
            """
            Listen(12)
            local function both(text) print('> both ' .. text) end
            Server.SendAsk(11, '', function() error('broken') end)
            Server.SendAsk(12, '', function() print('> pending ' .. Pending()) Server.RemoveAsk(12) Ask(11, 'again') end)
            Server.SendAsk(11, '', both)
            Server.SendAsk(13, '', both)
            Ask(12, 'given up')
            """
        );
        Answer(peer, "both c", (11, "a"), (12, "b"), (11, "c"));
        Answer(peer, "again=f", (12, "d"), (13, "e"), (11, "f"));
        Assert.Equal(["pending 12,11,13,12", "both c", "12: d", "both e", "again=f"], Heard[2..]);

        Lua.DoString("Server.SendAsk(11, '', Close) Ask(11, 'never')");
        Answer(peer, "event 9", (11, "g"), (11, "h"));
        Assert.Equal(("event 9", ""), (Heard[7], Lua.DoString<string>("return Pending()")));
    }

    [Fact]
    public void A_request_made_while_disconnected_takes_nothing_from_the_next_connection()
    {
        Lua.DoString(
            "Ask(11, 'lost') Server.RegNotifyHd(11, error) Listen(11) Listen(12) Server.RegNotifyHd(12, nil) Server.RegUpdateHd(12, error)"
        );
        Assert.Equal("11", Lua.DoString<string>("return Pending()"));
        using Socket peer = Connect();
        Answer(peer, "11: news", (12, "unheard"), (11, "news"));
        Assert.Equal(["event 1", "11: news"], Heard[1..]);
        Assert.Equal(0, peer.Available);
        Assert.DoesNotContain(Log, line => line.Text.StartsWith("非法消息") || line.Text.Contains("unheard"));
    }

    [Fact]
    public void The_notice_of_silence_comes_once_and_alone_in_its_frame()
    {
        Lua.DoString($"GameMain.OnConnectTimeout = function() print('> silence') end Connect({Server.Port})");
        GameSocket.GetInstance().NotifyConnectTimeout();
        GameSocket.GetInstance().NotifyConnectTimeout();
        Frames(1);
        Assert.Equal(["silence"], Heard[1..]);
        Frames(1);
        Assert.Equal(["silence", "event 1"], Heard[1..]);
    }

    [Fact]
    public void The_silence_of_a_connection_is_not_laid_at_the_next_ones_door()
    {
        Lua.DoString("GameMain.OnConnectTimeout = function() print('> silence') end");
        using Socket first = Connect();
        GameSocket.GetInstance().NotifyConnectTimeout();
        using Socket second = Connect();
        Assert.Equal(["event 1", "event 1"], Heard[1..]);
    }

    [Fact]
    public void A_number_that_no_frame_can_carry_is_an_error_in_the_script()
    {
        using Socket peer = Connect();
        Lua.DoString(
            """
            for _, number in ipairs { 70000, -1 } do print('> ' .. tostring(pcall(Server.SendNotify, number, ''))) end
            Server.SendNotify(65535, '')
            """
        );
        Assert.Equal(["false", "false"], Heard[2..]);
        Assert.Equal((65535, ""), TestServer.ReadFrame(peer));
    }

    [Fact]
    public void Any_bytes_travel_from_the_writer_to_the_reader()
    {
        using Socket peer = Connect();
        Lua.DoString(
            """
            local write = VQ.TCP.VQ_ByteWrite.New()
            write:WriteShort(-2) write:WriteBuffer('\0\255') write:WriteVector3(Vector3.New(1, 2, 3))
            Server.SendAsk(11, write.Data, function(bytes)
                local read = VQ.TCP.VQ_ByteRead.New(bytes)
                print('> ' .. table.concat({ read:ReadShort(), read:ReadByte(), read:ReadByte(), read:ReadVector3().z, #read:ReadBuffer() }, ' '))
            end)
            """
        );
        peer.Send(TestServer.Read(peer, 8 + 16));
        StepUntil(() => Heard.Length > 2);
        Assert.Equal("-2 0 255 3 16", Heard[2]);
    }

    [Fact]
    public void Web_requests_and_pings_answer_to_script_functions()
    {
        using LocalServer web = new(request => (200, $"{request.Method} {request.Body}"));
        Lua.DoString(
            $$"""
            local function hear(text) print('> ' .. text) end
            Server.HttpGet('{{web.Address}}', hear, nil, 5)
            Server.HttpPost('{{web.Address}}', nil, 'x', hear, hear)
            VQ.Manager.VQ_PingManager.GetInstance():CreatePing({ 'no such host' }, 0, 0, function(address, time, last) hear(time .. tostring(last)) end)
            """
        );
        StepUntil(() => Heard.Length > 3);
        Assert.Equal(["999true", "GET ", "POST data=x"], Heard[1..].Order());
    }

    /// <summary>
    /// Sends these messages at once, and steps frames until the scripts have recorded the given line.
    /// </summary>
    private void Answer(Socket peer, string until, params (int Number, string Text)[] messages)
    {
        peer.Send([.. messages.SelectMany(message => TestServer.Frame(message.Number, message.Text))]);
        StepUntil(() => Heard.Contains(until), until);
    }
}
