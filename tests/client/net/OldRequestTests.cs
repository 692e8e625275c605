using System.Net.Security;
using System.Net.Sockets;
using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using LuaRuntime;
using VQ.TCP;

namespace Client.Tests;

/// <summary>Tests the request paths that the client itself does not use, against local servers.</summary>
public sealed class OldRequestTests : ScriptedServerTest
{
    private readonly List<string> answers = [];
    private readonly LocalServer web = new(request =>
        request.Path == "/lost"
            ? (404, "")
            : (200, $"{request.Method} {request.Headers.GetValueOrDefault("Content-Type")} {request.Body}")
    );

    private static GameSocket Link => GameSocket.GetInstance();

    [UnsafeAccessor(UnsafeAccessorKind.Method)]
    private static extern void QueueHttpsRequest(GameSocket socket, string url);

    private static ModMessage Message(ushort number, string text)
    {
        ModMessage message = new() { MsgNum = number, protoMS = new() };
        message.protoMS.Write(System.Text.Encoding.UTF8.GetBytes(text));
        return message;
    }

    private void Keep(ModMessage message) => answers.Add($"{message.MsgNum} {message.StrData}".Trim());

    private LuaFunction Printer(string name)
    {
        Lua.DoString($"function {name}(text) print('> {name} ' .. text) end");
        return Lua.GetFunction(name)!;
    }

    [Fact]
    public void Prepared_messages_go_out_in_sequence_and_the_bookkeeping_is_emptied_with_the_queue()
    {
        using Socket peer = Connect();
        ModMessage notice = Message(7, "n");
        int first = Link.SendAsk(Message(5, "ask"), Keep);
        Link.HTTP2("http://unused", Keep);
        Link.SendNotify(notice);
        Assert.Equal(first + 3, Link.SendAsk(Message(8, "lua"), Printer("Reply")));
        Assert.Equal(
            [(5, "ask"), (199, ""), (7, "n"), (8, "lua")],
            Enumerable.Range(0, 4).Select(_ => TestServer.ReadFrame(peer))
        );
        Assert.Equal((7, first + 2), (notice.MsgNum, notice.SeqNum));

        peer.Send([.. TestServer.Frame(5, ""), .. TestServer.Frame(8, "back")]);
        StepUntil(() => Heard.Contains("Reply back"));
        Assert.Empty(answers);
        Assert.Equal([first, first + 1], Link.AskedSequences);
        Link.CleanSendQueue();
        Assert.Empty(Link.AskedSequences);
    }

    [Theory]
    [InlineData("", "1 GET", "Success POST application/x-www-form-urlencoded data=a%26b")]
    [InlineData("lost", "0", "Failure HTTP/1.1 404 Not Found")]
    public void Web_requests_answer_once_and_a_post_releases_both_functions(string path, string got, string posted)
    {
        var (success, failure) = (Printer("Success"), Printer("Failure"));
        Link.HTTP(web.Address + path, Keep);
        Link.Http_Post1(web.Address + path, "a&b", success, failure);
        StepUntil(() => answers.Count > 0 && Heard.Length > 1);
        Assert.Equal([got, posted], answers.Concat(Heard[1..]));
        Assert.False(success.IsAlive || failure.IsAlive);
    }

    [Fact]
    public void The_https_queue_answers_with_notifications_and_a_silent_server_holds_up_no_sender()
    {
        using Socket peer = Connect();
        using TestServer silent = new();
        Link.RegisterNotify(0, Keep);
        Link.RegisterNotify(1, Keep);
        foreach (
            string url in new[] { $"http://127.0.0.1:{silent.Port}/", web.Address + "lost", "no address", web.Address }
        )
            QueueHttpsRequest(Link, url);
        using Socket fetching = silent.Accept();
        Link.SendNotify(7, null);
        Frames(2);
        Assert.Empty(answers);

        StepUntil(() => answers.Count == 4);
        Assert.Equal(["0", "0", "0", "1 GET text/html"], answers);
        Assert.Equal((7, ""), TestServer.ReadFrame(peer));
    }

    [Fact]
    public void The_https_queue_refuses_a_certificate_that_nobody_vouches_for()
    {
        using Socket peer = Connect();
        using TestServer impostor = new();
        using ECDsa key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        using X509Certificate2 certificate = new CertificateRequest(
            "CN=127.0.0.1",
            key,
            HashAlgorithmName.SHA256
        ).CreateSelfSigned(DateTimeOffset.Now.AddDays(-1), DateTimeOffset.Now.AddDays(1));
        Link.RegisterNotify(0, Keep);
        Link.RegisterNotify(1, Keep);
        QueueHttpsRequest(Link, $"https://127.0.0.1:{impostor.Port}/");
        using SslStream tls = new(new NetworkStream(impostor.Accept(), ownsSocket: true));
        // The client hangs up during the handshake or just after it.
        Record.Exception(() =>
        {
            tls.AuthenticateAsServer(certificate);
            tls.Write("HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\nforged"u8);
        });
        StepUntil(() => answers.Count > 0);
        Assert.Equal(["0"], answers);
    }

    [Theory]
    [InlineData("0800FFFF2D01AABB", "301 -1 6 2", 0)]
    [InlineData("060000006400 060002008F01", "399 2 12 0", 0)] // The first record's module has no handler.
    [InlineData("0800FFFF2D01AABB 000000002D01 060000002D01", "301 -1 6 2", 1)]
    [InlineData("0900FFFF2D01AABB", "", 1)]
    [InlineData("0500FFFF2D01", "", 1)]
    [InlineData("08", "", 1)]
    public void Field_updates_reach_their_module_until_a_length_is_invalid(string bytes, string handled, int errors)
    {
        Link.RegisterSyncUpdate(3, (id, index, _, start, length) => answers.Add($"{id} {index} {start} {length}"));
        Link.OnSyncDataMessage(Convert.FromHexString(bytes.Replace(" ", "")));
        Assert.Equal(handled, string.Join(',', answers));
        Assert.Equal(errors, Log.Count(line => line.Text.Contains("invalid length")));
    }

    [Fact]
    public void The_profiler_writes_what_it_has_collected_once()
    {
        string before = Environment.CurrentDirectory;
        Environment.CurrentDirectory = Folder;
        try
        {
            GameSocketProfiler profiler = GameSocketProfiler.Instance;
            profiler.Begin(new int[2]);
            profiler.Add(WaitProcTypeE.WAIT_REPLY, 301, 1234.5f);
            profiler.End();
            profiler.Finish();
            profiler.Finish();
            Assert.Equal("2\n\t1,234.50\tWAIT_REPLY\t301\n\n\n\n", File.ReadAllText("GameSocketProfiler.log"));
        }
        finally
        {
            Environment.CurrentDirectory = before;
        }
    }

    public override void Dispose()
    {
        base.Dispose();
        web.Dispose();
    }
}
