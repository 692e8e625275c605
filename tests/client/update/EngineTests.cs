using VQ.Manager;
using VQ.Net.HTTP;

namespace Client.Tests;

/// <summary>The download engine and the web clients as tools use them, without the update around them.</summary>
public sealed class EngineTests : HostTest
{
    private readonly UpdateServer server;
    private readonly VQ_HttpDownloadManager engine;
    private int pauses;
    private int finishes;

    public EngineTests()
    {
        server = new(Folder + "/server");
        VQ_LoomManager.GetInstance().Init();
        engine = VQ_HttpDownloadManager.GetInstance();
        engine.PauseEvent += () => Interlocked.Increment(ref pauses);
        engine.DownloadFinishEvent += () => finishes++;
    }

    /// <summary>Offers that many files and lets the engine verify them.</summary>
    private void Check(int count)
    {
        string[] lines =
        [
            .. Enumerable
                .Range(0, count)
                .Select(i => server.Entry(1, $"{i}.bin", UpdateServer.Noise(1000, i)).TrimEnd()),
        ];
        VQ_DownloadHelper.TryParseUpdateToDownDataMap(lines, 1, 0, "1.0.0", "Android", out List<VQ_DonwloadInfo> tasks);
        engine.SetSaveRootPath(Folder + "/saved");
        engine.AddCDN(server.Address);
        engine.AddTasks(tasks);
        bool isChecked = false;
        engine.VerifyFinishEvent += () => isChecked = true;
        engine.StartTasks();
        StepUntil(() => isChecked, "the check");
    }

    [Fact]
    public void The_check_tells_its_progress_by_lists_of_twenty_and_the_bytes_that_are_there()
    {
        Stage.WholeFile.Write(Folder + "/saved/3.bin", UpdateServer.Noise(1000, 3));
        Stage.WholeFile.Write(Folder + "/saved/4.bin", UpdateServer.Noise(1000, 3));
        List<float> progress = [];
        engine.VerifyDownloadProgressEvent += progress.Add;
        Check(45);
        Assert.Equal([1 / 3f, 2 / 3f, 1f], progress);
        Assert.Equal((1000L, 45_000L), (engine.CurrentDownloadSize, engine.TotalSize));
    }

    [Fact]
    public void Tasks_need_a_server_a_folder_a_name_and_an_idle_engine()
    {
        string Refusal(string name) =>
            Assert.ThrowsAny<Exception>(() => engine.AddTasks([new() { FileName = name }])).Message;
        Assert.Equal("请添加CDN地址", Refusal("a"));
        engine.AddCDN("cdn");
        Assert.Equal("请设置下载根路径", Refusal("a"));
        engine.SetSaveRootPath(Folder);
        Assert.StartsWith("donwloadInfo.FileName don't null", Refusal(""));
        engine.StartDownload();
        Assert.Equal(1, finishes);
        Assert.Equal("当前禁止添加任务，下载队列还有内容", Refusal("a"));
    }

    [Theory]
    [InlineData(10, 3, "4 4 2")]
    [InlineData(3, 3, "2 1 0")]
    [InlineData(2, 0, "2")]
    public void Several_queues_pause_together_and_finish_once(int count, int queues, string shares)
    {
        Check(count);
        engine.HttpWebRequestSuccessEvent += _ =>
        {
            if (pauses == 0)
                engine.PauseDownload();
        };
        engine.SetConcurrencyCount(queues);
        engine.StartDownloadMultiple();
        StepUntil(() => pauses > 0 && Host.Work.Count == 0, "the pause");
        Frames(5);
        Assert.Equal((1, 0), (pauses, finishes));

        engine.ContinueDownload();
        StepUntil(() => finishes > 0, "the end");
        Frames(20);
        Assert.Equal((1, 1, count * 1000L), (pauses, finishes, engine.CurrentDownloadSize));
        Assert.Equal(count, Directory.GetFiles(Folder + "/saved", "*.bin").Length);
        Assert.Equal(
            shares,
            string.Join(
                ' ',
                Log.Where(line => line.Text.StartsWith("[ 添加并发队列 ]")).Select(line => line.Text.Split('：')[^1])
            )
        );
    }

    [Fact]
    public void A_stop_empties_the_queue_without_an_end()
    {
        Check(3);
        engine.HttpWebRequestSuccessEvent += _ => engine.StopDownload();
        engine.StartDownload();
        StepUntil(() => Log.Exists(line => line.Text == "[ 当前下载状态 Stop ] 剩余个数：2"), "the stop");
        Frames(3);
        Assert.Equal(0, finishes);
    }

    [Theory]
    [InlineData("", 10000, 10000)]
    [InlineData("General: { HttpTimeout: 15 }", 15000, 10000)]
    [InlineData("General: { HttpReadWriteTimeoutTimeout: 3 }", 10000, 3000)]
    public void Time_limits_that_the_configuration_lacks_are_ten_seconds(
        string configuration,
        int timeout,
        int readTimeout
    )
    {
        VQ_VersionManager.GetInstance().LoadConfig(configuration);
        VQ_DownloadFile file = new();
        Assert.Equal((timeout, readTimeout), (file.Timeout, file.ReadWriteTimeout));
    }

    [Fact]
    public void An_address_is_alive_when_it_answers_with_200_in_time()
    {
        server.Put("a.txt", "text");
        server.Misbehave = request => request.Path == "/silent" ? Fault.Silence : Fault.None;
        string[] urls = [server.Address + "/a.txt", server.Address + "/b.txt", "http://127.0.0.1:1/", "no address"];
        Assert.Equal([true, false, false, false], urls.Select(url => VQ_WebClient.IsUrlAlive(url, 20)));
        Assert.False(VQ_WebClient.IsUrlAlive(server.Address + "/silent", 1));

        using VQ_WebClient client = new(20_000);
        Assert.Equal("text", client.DownloadString(urls[0]));
        client.TimeOut = 50;
        Assert.Throws<System.Net.WebException>(() => client.DownloadString(server.Address + "/silent"));
    }

    [Theory]
    [InlineData("""{ "version": "3", "cdn": "a,b" }""", "0 3 a+b 2")]
    [InlineData("""{ "version": 3, "cdn": "", "update_mode": 4 }""", "0 3  4")]
    [InlineData("""{ "version": -1, "cdn": "" }""", "1303 -1  2")]
    [InlineData("[", "1302 0  2")]
    public void A_server_can_tell_its_version_as_JSON(string text, string outcome)
    {
        server.Put("info", text);
        VQ_ServerInfoWorker worker = new();
        engine.StartRoutine(worker.MainTask(server.Address + "/info", 20, null));
        StepUntil(() => worker.isDone, "the answer");
        Assert.Equal(
            outcome,
            $"{worker.error} {worker.resVersion} {string.Join('+', worker.cdnUrlList)} {worker.updateCount}"
        );
    }

    public override void Dispose()
    {
        server.Dispose();
        base.Dispose();
    }
}
