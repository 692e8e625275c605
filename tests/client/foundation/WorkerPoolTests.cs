using VQ.Manager;

namespace Client.Tests;

public sealed class WorkerPoolTests : HostTest
{
    private readonly List<string> ran = [];
    private readonly VQ_LoomManager pool = VQ_LoomManager.GetInstance();

    public WorkerPoolTests() => pool.Init();

    [Fact]
    public void An_action_that_fails_stops_neither_the_next_nor_the_frame()
    {
        pool.QueueOnMainThread(() => throw new InvalidOperationException("broken"));
        pool.QueueOnMainThread(() =>
        {
            ran.Add("second");
            pool.QueueOnMainThread(() => ran.Add("next frame"));
        });
        pool.QueueOnMainThread(() => ran.Add("delayed"), -1f);
        Frames(1);
        Assert.Equal(["second", "delayed"], ran);
        Assert.Contains(Log, line => line.Text.Contains("broken"));
        Frames(1);
        Assert.Equal("next frame", ran[^1]);
    }

    [Fact]
    public void Delays_count_game_time()
    {
        Host.Clock.Scale = 0f;
        pool.QueueOnMainThread(() => ran.Add("late"), 0.1f);
        Frames(20);
        Assert.Empty(ran);
        Host.Clock.Scale = 1f;
        Frames(7);
        Assert.Single(ran);
    }

    [Theory]
    [InlineData(2, 2)]
    [InlineData(0, 1)] // a missing setting must not stop all work
    public void No_more_than_the_limit_run_at_once(int limit, int places)
    {
        VQ_LoomManager.S_MaxThreads = limit;
        using ManualResetEventSlim go = new();
        int running = 0;
        int most = 0;
        for (int i = 0; i < 5; i++)
            pool.AddAsyncTask(() =>
            {
                lock (ran)
                    most = Math.Max(most, ++running);
                go.Wait();
                lock (ran)
                    running--;
                throw new IOException();
            });
        pool.RunTasks();
        SpinWait.SpinUntil(() => running == places, 60_000);
        go.Set();
        StepUntil(() =>
        {
            lock (Log)
                return Log.Count(line => line.Text.Contains(nameof(IOException))) == 5;
        });
        Assert.Equal(places, most);
        StepUntil(() => VQ_LoomManager.S_NumThreads == 0, "the release of every place");
    }

    [Fact]
    public void Who_asks_a_full_pool_waits_for_a_place()
    {
        VQ_LoomManager.S_MaxThreads = 1;
        bool firstEnded = false;
        pool.RunAsync(() =>
        {
            Thread.Sleep(30);
            firstEnded = true;
        });
        pool.RunAsync(() =>
            pool.QueueOnMainThread(() => ran.Add(Thread.CurrentThread == Host.MainThread ? "back" : "elsewhere"))
        );
        Assert.True(firstEnded);
        StepUntil(() => ran.Count > 0 && VQ_LoomManager.S_NumThreads == 0);
        Assert.Equal(["back"], ran);
    }

    [Fact]
    public void A_listener_of_the_hub_that_fails_stops_no_other()
    {
        VQ_UpdateManager.Instance.OnUpdate += () => throw new InvalidOperationException();
        VQ_UpdateManager.Instance.OnUpdate += () => ran.Add("heard");
        Frames(2);
        Assert.Equal(["heard", "heard"], ran);
    }
}
