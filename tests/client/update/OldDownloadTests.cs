using AppFrame;
using Stage;
using VQ.Manager;

namespace Client.Tests;

/// <summary>The thread manager of the application frame, and the earlier download worker that uses it.</summary>
public sealed class OldDownloadTests : GameTest
{
    private const int Size = 200_000;

    private readonly UpdateServer server;
    private readonly ThreadManager threads;
    private readonly VQ_FileDownWorker_old worker = new();
    private bool hasEnded;

    public OldDownloadTests()
    {
        server = new(Folder + "/server");
        StartGame();
        threads = ApplicationFrame.GetManager<ThreadManager>("ThreadManager")!;
    }

    private string Saved => Folder + "/saved";
    private string[] SavedFiles =>
        Directory.Exists(Saved) ? [.. Directory.GetFiles(Saved).Select(file => Path.GetFileName(file)).Order()] : [];

    /// <summary>Starts a round of two files from two servers. The second one knows itself as "localhost".</summary>
    private void Start(string second = "b.bin")
    {
        var files = new[] { "a.bin", second }.ToDictionary(
            name => name,
            name => new VQ_DownloadFileData(server.Entry(1, name, UpdateServer.Noise(Size)), 1)
        );
        List<string> urls =
        [
            $"{server.Address}/{UpdateServer.Root}/",
            $"http://localhost:{server.Port}/{UpdateServer.Root}/",
        ];
        threads.StartRoutine(worker.MainTask(Saved, urls, "1.0.0", files, () => hasEnded = true));
    }

    [Theory]
    [InlineData(Fault.None, Fault.None, 0, 2)]
    [InlineData(Fault.Cut, Fault.None, 0, 2)]
    [InlineData(Fault.NotFound, Fault.Cut, 3002, 1)]
    [InlineData(Fault.WrongBytes, Fault.None, 3005, 1)]
    public void A_failed_transfer_moves_on_to_the_next_server(Fault first, Fault second, int error, int files)
    {
        server.Misbehave = request =>
            !request.Path.EndsWith("b.bin") ? Fault.None
            : request.Host.StartsWith("localhost") ? second
            : first;
        Start();
        StepUntil(() => hasEnded);
        Assert.Equal((error == 0, error), (worker.isSuccess, worker.error));
        Assert.Equal(new[] { "a.bin", "b.bin" }[..files], SavedFiles);
        Assert.Equal(SavedFiles, worker.downQueue);
        Assert.Equal(error == 3002 ? Size : 2 * Size, worker.downSize);
    }

    [Fact]
    public void A_name_cannot_leave_the_data_folder_and_a_failure_after_a_switch_to_mobile_data_says_so()
    {
        Start("../out.bin");
        Host.Device.NetworkReach = NetworkReach.CarrierData;
        StepUntil(() => hasEnded);
        Assert.Equal(3001, worker.error);
        Assert.False(File.Exists(Folder + "/out.bin"));
    }

    [Fact]
    public void A_file_that_is_gone_after_its_download_ends_the_worker()
    {
        Start();
        // No frame runs meanwhile, so the worker cannot look at the file before it is deleted.
        Assert.True(SpinWait.SpinUntil(() => File.Exists(Saved + "/a.bin"), 60_000));
        File.Delete(Saved + "/a.bin");
        StepUntil(() => hasEnded);
        Assert.Equal(3004, worker.error);
    }

    [Fact]
    public void An_external_cause_cancels_a_stalled_transfer_and_leaves_no_partial_file()
    {
        server.Misbehave = request => request.Method == "GET" ? Fault.Stall : Fault.None;
        Start();
        StepUntil(() => worker.downSize > 0);
        worker.externalCause = 8888;
        StepUntil(() => hasEnded);
        Assert.Equal((8888, "", 0), (worker.error, worker.message, worker.downSize));
        Assert.Empty(SavedFiles);
    }

    [Fact]
    public void Destroying_the_manager_cancels_the_running_job_and_the_waiting_one()
    {
        server.Entry(1, "a.bin", UpdateServer.Noise(Size));
        server.Misbehave = request => request.Method == "GET" ? Fault.Stall : Fault.None;
        ThreadEvent job = new("UpdateDownload", $"{server.Address}/{UpdateServer.Root}/1/a.bin", "a.bin", Saved);
        List<string> notices = [];
        threads.AddEvent(job, notice => notices.Add(notice.Name));
        threads.AddEvent(job, notice => notices.Add(notice.Name));
        StepUntil(() => notices.Count > 0);
        StageObject.DestroyNow(threads);
        StepUntil(() => notices.Count(name => name != "UpdateProgress") == 2);
        Assert.Equal(["UPDATE_DOWNLOAD_CANCELLED", "UPDATE_DOWNLOAD_CANCELLED"], notices[^2..]);
    }

    [Fact]
    public void Jobs_run_in_order_and_each_ends_with_one_notice()
    {
        server.Entry(1, "all.zip", UpdateServer.Zipped(("ui/a.txt", "inside")));
        string url = $"{server.Address}/{UpdateServer.Root}/1/all.zip";
        List<string> notices = [];
        ThreadEvent[] jobs =
        [
            new("UpdateDownload", url, "all.zip", Saved),
            new("UpdateDownload", url, "", Saved),
            new("UpdateExtract", Saved + "/all.zip", "all", Saved),
        ];
        foreach (ThreadEvent job in jobs)
            threads.AddEvent(job, notice => notices.Add(notice.Name));
        threads.AddEvent(jobs[0], notice => notices.Add(notice.Name), new(canceled: true));
        StepUntil(() => notices.Contains("UPDATE_DOWNLOAD_CANCELLED"));
        // There is one progress notice for each read, and the body may arrive in pieces.
        notices.RemoveRange(0, notices.LastIndexOf("UpdateProgress"));
        Assert.Equal(
            ["UpdateProgress", "UpdateDownload", "UpdateDownloadError", "UpdateExtract", "UPDATE_DOWNLOAD_CANCELLED"],
            notices
        );
        Assert.Equal("inside", File.ReadAllText(Saved + "/all/ui/a.txt"));
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
    }
}
