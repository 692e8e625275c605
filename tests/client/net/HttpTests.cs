using System.Text;
using Stage;
using VQ.IO;
using VQ.Manager;
using VQ.TCP;
using VQ_ByteRead = VQ.TCP.VQ_ByteRead;

namespace Client.Tests;

public sealed class HttpTests : HostTest
{
    private readonly List<string> heard = [];

    private static void Configure(string settings) =>
        VQ_Config.GetInstance().LoadConfigINI(Encoding.UTF8.GetBytes("[Engine]\nNetworkModel=Net\n[Net]\n" + settings));

    [Theory]
    [InlineData("HttpRetryTimes=3\nHttpRetryTime=1\n", 2, true, "ok", 3)]
    [InlineData("HttpRetryTimes=2\n", 2, true, "HTTP/1.1 500 Internal Server Error 500", 2)]
    [InlineData("HttpRetryTimes=3\n", 2, false, "HTTP/1.1 500 Internal Server Error 500", 1)]
    [InlineData("", 0, true, "ok", 1)]
    public void A_request_is_tried_as_often_as_the_settings_say_and_answers_once(
        string settings,
        int failures,
        bool retry,
        string answer,
        int tries
    )
    {
        Configure(settings);
        using LocalServer server = new(_ => failures-- > 0 ? (500, "") : (200, "ok"));
        GameSocket
            .GetInstance()
            .HttpGet(server.Address, heard.Add, (error, status) => heard.Add($"{error} {status}"), 5, retry);
        StepUntil(() => heard.Count > 0);
        Frames(100);
        Assert.Equal([answer], heard);
        Assert.Equal(tries, server.Requests.Count);
        Assert.Equal(answer == "ok" ? 0 : 1, Log.Count(line => line.Text == $"Code:500 {server.Address}"));
    }

    [Theory]
    [InlineData("http://", "login?name=me&password=my secret", "login?name=***&password=***")]
    [InlineData("", "login?secret", "login?***")]
    [InlineData("http://me:secret@", "login", "login")]
    [InlineData("me:secret@", "login#secret", "login#***")]
    public void The_log_names_a_failed_request_without_its_secrets(string start, string path, string logged)
    {
        using LocalServer server = new(_ => (500, ""));
        string host = server.Address["http://".Length..];
        GameSocket.GetInstance().HttpGet(start + host + path, null, (_, status) => heard.Add(status), 5, false);
        StepUntil(() => heard.Count > 0);
        string user = start.Contains('@') ? "***@" : "";
        Assert.Contains(
            $"Code:500 {(start.StartsWith("http") ? "http://" : "")}{user}{host}{logged}",
            Log.Select(line => line.Text)
        );
    }

    [Fact]
    public void A_post_carries_its_headers_and_the_field_data()
    {
        Configure("");
        using LocalServer server = new(request => (200, $"{request.Method} {request.Headers["Token"]} {request.Body}"));
        GameSocket.GetInstance().HttpPost(server.Address, new() { ["Token"] = "t" }, "a&b", heard.Add, heard.Add, 0);
        StepUntil(() => heard.Count > 0);
        Assert.Equal(["POST t data=a%26b"], heard);
    }

    [Theory]
    [InlineData(0, "Request timeout")]
    [InlineData(20, "xxxxxx")]
    public void A_try_may_take_the_callers_time_or_the_configured_one_although_data_arrives(int timeout, string answer)
    {
        Configure("HttpRetryTime=1\n");
        using LocalServer server = new(request =>
        {
            request.Response.ContentLength64 = 6000;
            for (int i = 0; i < 6; i++)
            {
                request.Response.OutputStream.Write([.. Enumerable.Repeat((byte)'x', 1000)]);
                request.Response.OutputStream.Flush();
                Thread.Sleep(300);
            }
            return default;
        });
        GameSocket socket = GameSocket.GetInstance();
        void Hear(string text) => heard.Add(text.Replace(new string('x', 1000), "x"));
        socket.HttpGet(server.Address, Hear, (error, _) => Hear(error), timeout, true);
        socket.HttpPost(server.Address, null, "", Hear, Hear, timeout);
        StepUntil(() => heard.Count > 1);
        Assert.Equal([answer, answer], heard);
    }

    [Fact]
    public void A_post_that_cannot_be_sent_fails_instead_of_never_answering()
    {
        GameSocket
            .GetInstance()
            .HttpPost("http://127.0.0.1:1", new() { ["Token"] = "two\nlines" }, "", null, heard.Add, 0);
        Assert.Single(heard);
    }

    [Fact]
    public void Each_distinct_address_is_measured_once_and_a_new_list_ends_the_old()
    {
        VQ_PingManager pings = VQ_PingManager.GetInstance();
        pings.CreatePing(["127.0.0.9"], 1, 0, (address, _, _) => heard.Add(address));
        pings.CreatePing(
            ["127.0.0.1", "127.0.0.1", "no such host"],
            1,
            0,
            (address, time, isLast) => heard.Add($"{address} {time <= 999} {isLast}")
        );
        StepUntil(() => heard.Count > 1);
        Frames(100);
        Assert.Equal([false, true], heard.Select(line => line.EndsWith("True True")));
        Assert.Equal(
            ["127.0.0.1 True", "no such host True"],
            heard.Select(line => line[..line.LastIndexOf(' ')]).Order()
        );
    }

    [Fact]
    public void Payloads_are_built_and_taken_apart_value_by_value()
    {
        VQ_ByteWrite write = new();
        write.WriteBool(true);
        write.WriteShort(-2);
        write.WriteFloat(1f);
        write.WriteString("é");
        write.WriteVector2(new(1, 2));
        Assert.Equal("01FEFF0000803FC3A90000803F00000040", Convert.ToHexString(write.Data));

        VQ_ByteRead read = new([1, 0, 0, 0, 2, 0]);
        Assert.Equal((1, 0, 2), (read.ReadInt(), read.ReadInt(), read.ReadShort()));
        Assert.Equal("", read.ReadString());
        Assert.Equal(2, Log.Count(line => line.Text == "Endian has read to the end"));
        Assert.Equal("abc\0\0\0\0\0", new VQ_ByteRead("abc\0\0\0\0\0"u8.ToArray()).ReadString());
    }
}
