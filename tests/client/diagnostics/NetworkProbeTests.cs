/*
 * Drives the network probes against servers on the loopback address and judges them by the error
 * lines they log, the requests a server received and the files on disk. A typical test puts files
 * on the server, adds a probe with its addresses, then steps the host until an expected line
 * appears, since the answers arrive while frames run. The update server is created anew for each
 * case. Two tests bring a server of their own, to see request bodies or to send broken answers.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using AppFrame;
using Stage;
using VQ.Manager;
using VQ.Net.HTTP;

namespace Client.Tests;

public sealed class NetworkProbeTests : ProbeTest
{
    /// <summary>
    /// Port 1 on this machine, where the tests count on nothing listening, so a connection fails
    /// without leaving the computer.
    /// </summary>
    private const string Nowhere = "http://127.0.0.1:1";

    private readonly UpdateServer server;

    public NetworkProbeTests()
    {
        server = new(Folder + "/server");
        VQ_LoomManager.GetInstance().Init();
    }

    /// <summary>
    /// Steps the host until some logged error begins with the text; a prefix is enough because the
    /// rest of a line may hold a port that changes from run to run.
    /// </summary>
    private void Until(string error) => StepUntil(() => Errors.Any(line => line.StartsWith(error)), error);

    [Fact]
    public void The_web_client_downloads_the_names_of_its_list_and_stays_in_its_folder()
    {
        server.Put("iOS/ui/a.txt", "first");
        // This file does exist on the server, so its absence from the disk at the end cannot be
        // put down to a failed download.
        server.Put("out.txt", "outside");
        TestWebClient probe = Add<TestWebClient>();
        // Four lines: a name that climbs out of the folder, one the server lacks, a blank one and
        // a good one. The name ends at the first bar, so the last line yields ui/a.txt, the only
        // file expected on disk.
        probe.UpdateList = new("../out.txt|x\nmissing\n\nui/a.txt|md5|5"u8.ToArray());
        probe.FirstServer = server.Address;
        Frames(1);
        probe.Reset111();
        Until("UpdateDownload");
        Assert.Equal(["UpdateDownload    | "], Errors);
        Assert.Equal(
            [Util.DataPath + "Download_web/ui/a.txt"],
            Directory.GetFiles(Util.DataPath, "*.txt*", SearchOption.AllDirectories)
        );
    }

    [Fact]
    public void The_bug_report_logs_the_error_with_its_code()
    {
        using LocalServer bugs = new(_ => (500, "no"));
        // The slash at the end is trimmed because the request must arrive as /bugreport.php, with
        // a single slash.
        Add<Test_Http>().BugReportServer = bugs.Address.TrimEnd('/');
        Until("HTTP/1.1 500 Internal Server Error500");
        // Single also fails on a second request, so the report must be sent exactly once.
        Assert.Equal(
            ("POST", "/bugreport.php", "data=111111111"),
            bugs.Requests.Select(r => (r.Method, r.Path, r.Body)).Single()
        );
    }

    /// <summary>
    /// The third row asks for a page that exists, so its negative answer can only come from the
    /// closed domain port.
    /// </summary>
    [Theory]
    [InlineData("/here", true, true)]
    [InlineData("/missing", true, false)]
    [InlineData("/here", false, false)]
    public void A_url_is_alive_if_the_domain_port_is_open_and_it_answers_200(string path, bool portIsOpen, bool alive)
    {
        server.Put("here", "yes");
        Test_Http probe = Add<Test_Http>();
        probe.DomainPort = portIsOpen ? server.Port : 1;
        Assert.Equal(alive, probe.IsUrlAlive(server.Address + path, 20));
        // A dead address logs one error more than a live one, whichever of the two checks failed.
        Assert.Equal(alive ? 1 : 2, Errors.Length);
    }

    [Fact]
    public void The_timed_request_gives_up_after_three_seconds_of_game_time()
    {
        server.Misbehave = _ => Fault.Silence;
        // Disabled before its first hook, so that the routine started below is what does the
        // logging.
        Test_Http probe = Add<Test_Http>(probe => probe.Enabled = false);
        probe.url = server.Address;
        // At this scale three seconds of game time pass in 0.03 seconds of unscaled time.
        Time.Scale = 100f;
        probe.StartRoutine(probe.TestWWW_Time());
        Until("超时");
        // Distinct folds repeated lines, so the check covers which lines appear and in what order,
        // not how often.
        Assert.Equal(["WS", "W", "超时"], Errors.Distinct());
    }

    /// <summary>
    /// With 8, the ninth answer is the first good one; with int.MaxValue none is, and the text is
    /// null. Both rows end after nine requests: the first try and eight retries.
    /// </summary>
    [Theory]
    [InlineData(8, "packed")]
    [InlineData(int.MaxValue, null)]
    public async Task A_request_retries_broken_answers_eight_times_and_unpacks_gzip(int broken, string? text)
    {
        using TcpListener listener = new(IPAddress.Loopback, 0);
        listener.Start();
        List<string> heads = [];
        // The task is left running on purpose: it loops until the listener is disposed at the end
        // of the test, which makes the pending accept fail.
        _ = Task.Run(async () =>
        {
            byte[] body = VQ.IO.VQ_Zip.CompressBytes("packed"u8.ToArray())!;
            byte[] head = new byte[4096];
            while (true)
            {
                using Socket peer = await listener.AcceptSocketAsync();
                // The head is stored before the answer is chosen, so the count below is the number
                // of the current attempt, starting at one.
                heads.Add(Encoding.ASCII.GetString(head, 0, peer.Receive(head)));
                string whole = $"HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nContent-Length: {body.Length}\r\n\r\n";
                peer.Send(heads.Count <= broken ? "nonsense\r\n\r\n"u8 : [.. Encoding.ASCII.GetBytes(whole), .. body]);
            }
        });
        // SetResult throws when called twice, so the request may report its answer only once.
        TaskCompletionSource<string?> answer = new();
        new Request(
            "GET",
            $"http://{listener.LocalEndpoint}/",
            (_, response) => answer.SetResult(response?.Text)
        ).Send();
        StepUntil(() => answer.Task.IsCompleted);
        Assert.Equal((text, 9), (await answer.Task, heads.Count));
        Assert.Contains("Accept-Encoding: gzip", heads[0]);
    }

    /// <summary>
    /// The list comes from a working server in both rows. What differs is the file server: one
    /// answers but has no a.bin, the other cannot be reached.
    /// </summary>
    [Theory]
    [InlineData(true, "网页响应码： NotFound")]
    [InlineData(false, "没网络了")]
    public void The_download_probe_names_a_failure_and_pauses(bool serverIsUp, string line)
    {
        // Without this configuration the probe requests nothing, as a later test shows, and no
        // failure would ever be logged.
        WholeFile.Write(Application.PackagedFilesPath + "/Config/Application.ini", "[Engine]");
        server.Put("0.0.1/Android/1/update.txt", "a.bin|0|5|0|bin|\n");
        Add<Test_HttpDownload>(probe =>
            (probe.ListServer, probe.FileServer) = (server.Address, serverIsUp ? server.Address : Nowhere)
        );
        Until("[ 应用层 ] http://127.0.0.1:");
        Assert.Contains(line, Errors);
        StepUntil(() => VQ_DownloadFile.DownloadState == DownloadStateE.Pause);
    }

    [Fact]
    public void A_disabled_download_probe_has_its_files_verified_but_starts_no_download()
    {
        WholeFile.Write(Application.PackagedFilesPath + "/Config/Application.ini", "[Engine]");
        server.Put("0.0.1/Android/1/update.txt", "a.bin|0|5|0|bin|\n");
        // The addresses are set before activation, but the probe is disabled only after Add has
        // activated it and before a frame has run.
        Add<Test_HttpDownload>(probe => probe.ListServer = probe.FileServer = server.Address).Enabled = false;
        bool isVerified = false;
        VQ_HttpDownloadManager.GetInstance().VerifyFinishEvent += () => isVerified = true;
        StepUntil(() => isVerified);
        Assert.Equal(DownloadStateE.None, VQ_DownloadFile.DownloadState);
    }

    [Fact]
    public void Without_the_configuration_the_download_probe_requests_nothing_and_a_destroyed_one_hears_nothing()
    {
        Test_HttpDownload probe = Add<Test_HttpDownload>(probe => probe.ListServer = server.Address);
        Frames(3);
        Assert.Contains("打包失败 读取配置文件失败", Errors);
        Assert.Empty(server.TakeRequests());

        probe.Enabled = false;
        probe.Enabled = true;
        probe.Enabled = false;
        VQ_HttpDownloadManager.GetInstance().StartDownload();
        StageObject.DestroyNow(probe);
        VQ_HttpDownloadManager.GetInstance().StartDownload();
        // StartDownload ran twice and one line is expected: the disabled probe still listens,
        // switching it on and off has not doubled its subscription, and destroying it has ended
        // it.
        Assert.Single(Errors, line => line.StartsWith("下载完成"));
    }

    public override void Dispose()
    {
        // The base goes first, so the server can still answer while the host is being taken down.
        base.Dispose();
        server.Dispose();
    }
}
