using Stage;
using Stage.Web;

namespace Stage.Tests;

public class WebRequestTests : HostTest
{
    private WebRequest Finish(WebRequest request)
    {
        request.Send();
        Assert.False(request.IsDone);
        StepUntil(() => request.IsDone);
        return request;
    }

    [Theory]
    [InlineData("{packaged}Config/a b%20.ini", "packaged")]
    [InlineData("file:///{data}/own.txt", "own")] // four slashes
    [InlineData("file://{data}/own.txt", "own")]
    [InlineData("{data}/own.txt", "own")]
    [InlineData("{data}/none.txt", null)]
    [InlineData("{packaged}../../data/own.txt", null)] // a packaged name stays in the package
    public void Every_form_of_a_file_address_is_read(string address, string? expected)
    {
        WholeFile.Write(Application.PackagedFilesPath + "/Config/a b%20.ini", "packaged");
        WholeFile.Write(Application.PersistentDataPath + "/own.txt", "own");
        WebRequest request = Finish(
            WebRequest.Get(
                address
                    .Replace("{packaged}", FileAddress.PackagedRoot)
                    .Replace("{data}", Application.PersistentDataPath)
            )
        );
        Assert.Equal(expected is null, request.Error.Length > 0);
        Assert.Equal(expected ?? "", request.Text);
    }

    [Fact]
    public void A_form_and_its_headers_arrive_and_a_bad_status_is_an_error()
    {
        using LocalServer server = new(r => (r.Path == "/ok" ? 200 : 503, r.Body));
        WebForm form = new();
        form.AddField("a b", "1&2=ü");
        WebRequest good = WebRequest.Post(server.Address + "ok", form);
        good.SetRequestHeader("apikey", "k");
        Assert.Equal(("", 200, "a%20b=1%262%3D%C3%BC"), (Finish(good).Error, good.ResponseCode, good.Text));
        Assert.Equal(
            ("k", "application/x-www-form-urlencoded"),
            (server.Requests[0].Headers["apikey"], server.Requests[0].Headers["Content-Type"])
        );

        form.AddBinaryData("file", [1, 2], "x.bin");
        WebRequest bad = Finish(WebRequest.Post(server.Address, form));
        Assert.Equal(503, bad.ResponseCode);
        Assert.NotEmpty(bad.Error);
        Assert.Contains("filename=\"x.bin\"", bad.Text);
    }

    [Theory]
    [InlineData("PUT", "/ok", "PUT body", WebResult.Success)]
    [InlineData("DELETE", "/gone", "DELETE ", WebResult.HttpError)]
    public void Other_methods_arrive_with_their_body(string method, string path, string echo, WebResult result)
    {
        using LocalServer server = new(r => (r.Path == "/ok" ? 200 : 404, $"{r.Method} {r.Body}"));
        string address = server.Address + path[1..];
        WebRequest request = method == "PUT" ? WebRequest.Put(address, "body"u8.ToArray()) : WebRequest.Delete(address);
        request.Timeout = int.MaxValue;
        Assert.Equal(
            (echo, result, $"{echo.Length}"),
            (Finish(request).Text, request.Result, request.GetResponseHeader("content-length"))
        );
    }

    [Theory]
    [InlineData("gzip")]
    [InlineData("deflate")]
    [InlineData("br")]
    public void A_compressed_answer_arrives_as_it_was_before(string encoding)
    {
        using LocalServer server = new(r =>
        {
            r.Response.AddHeader("Content-Encoding", encoding);
            return (200, "ü");
        });
        Assert.Equal(
            ("ü", ""),
            (Finish(WebRequest.Get(server.Address)).Text, Finish(WebRequest.Head(server.Address)).Error)
        );
    }

    [Fact]
    public void A_compressed_answer_without_its_end_is_an_error()
    {
        byte[] packed = LocalServer.Pack(File.ReadAllBytes(typeof(WebRequest).Assembly.Location), "gzip");
        using LocalServer server = new(r =>
        {
            r.Response.AddHeader("Content-Encoding", "gzip");
            r.Response.Close(packed[..(packed.Length / 2)], true);
            return default;
        });
        Assert.Equal(WebResult.NetworkError, Finish(WebRequest.Get(server.Address)).Result);
    }

    [Fact]
    public void A_redirect_without_end_and_a_write_to_a_file_are_errors()
    {
        using LocalServer server = new(r =>
        {
            r.Response.RedirectLocation = "/";
            return (302, "");
        });
        Assert.Equal("HTTP/1.1 302 Found", Finish(WebRequest.Get(server.Address)).Error);
        string file = Path.Combine(Folder, "kept.txt");
        File.WriteAllText(file, "kept");
        Assert.Equal(WebResult.HttpError, Finish(WebRequest.Delete(file)).Result);
    }

    [Fact]
    public void Requests_that_get_no_answer_end_with_an_error()
    {
        using ManualResetEventSlim over = new();
        using LocalServer silent = new(_ =>
        {
            over.Wait(5000);
            return (200, "");
        });
        WebRequest late = new(silent.Address) { Timeout = 1 };
        Assert.Equal("Request timeout", Finish(late).Error);
        WebRequest aborted = new(silent.Address);
        aborted.Send().Abort();
        StepUntil(() => aborted.IsDone);
        Assert.Equal("Request aborted", aborted.Error);
        over.Set();
        foreach (string address in new[] { "http://127.0.0.1:1/", "http://", "", "http://name.invalid/" })
            Assert.NotEmpty(Finish(WebRequest.Get(address)).Error);
        StepUntil(() => Host.Work.Count == 0, "the end of all requests"); // an aborted request finishes on its own thread
    }

    [Theory]
    [InlineData(4000, 0, 3, "")] // slow, but it arrives
    [InlineData(2000, 1, 0, "Request timeout")] // the time-out of the whole request
    [InlineData(10, 0, 1, "Request timeout")] // never ending
    public void The_idle_time_out_waits_for_a_slow_answer_but_not_for_a_trickle(
        int bytes,
        int timeout,
        int idleTimeout,
        string error
    )
    {
        using LocalServer server = new(r =>
        {
            r.Response.ContentLength64 = 12 * bytes;
            for (int i = 0; i < 12; i++)
            {
                r.Response.OutputStream.Write(new byte[bytes]);
                r.Response.OutputStream.Flush();
                Thread.Sleep(300);
            }
            return default;
        });
        Assert.Equal(error, Finish(new(server.Address) { Timeout = timeout, IdleTimeout = idleTimeout }).Error);
    }

    [Theory]
    [InlineData(
        "see http://me:secret@host:80/a?b=secret&c, or https://host/@me",
        "see http://***@host:80/a?b=***&*** or https://host/@me"
    )]
    [InlineData("ws://me:se/cr@et@host/", "ws://***@host/")]
    [InlineData(
        """{"u":"http:\/\/me:secret@host\/a?b=secret\u0026c=secret","d":1}""",
        """{"u":"http:\/\/***@host\/a?b=***","d":1}"""
    )]
    [InlineData("POST /login?password=secret failed. Why? a=b", "POST /login?password=*** failed. Why? a=b")]
    [InlineData("http://a/files.txt?v=12失败，磁盘已满", "http://a/files.txt?v=***，磁盘已满")]
    [InlineData("（http://me:se，cret@a/?b=se、cret&c=secret）失败", "（http://***@a/?b=***&c=***）失败")]
    [InlineData("http://[::1]:80/ and file:///a:1 for me@host", "http://[::1]:80/ and file:///a:1 for me@host")]
    public void The_log_hides_the_secrets_of_addresses(string text, string logged)
    {
        DebugLog.Info(text);
        DebugLog.Exception(new IOException(text));
        Assert.Equal([logged, "IOException: " + logged], Log.Select(line => line.Text));
    }
}
