/*
 * Checks VQ_Scheduler, which runs timeouts, intervals and per-frame actions as frames pass. Times
 * are in milliseconds and a frame is 20 ms unless a test changes the clock. Tasks follow real time
 * by default or game time on request, and a Proxy ties tasks to an owner. The actions write their
 * names to one shared list, whose content and order are then compared.
 */
using VQ.Base;

namespace Client.Tests;

public sealed class SchedulerTests : HostTest
{
    private readonly List<string> ran = [];

    /// <summary>
    /// Each call makes a new delegate. That matters because the scheduler treats an equal action as
    /// the same task.
    /// </summary>
    private Action Note(string name) => () => ran.Add(name);

    [Fact]
    public void The_same_action_keeps_its_first_task()
    {
        Action action = Note("once");
        int id = VQ_Scheduler.Timeout(action, 100);
        // The second call returns the existing id and its delay of 5000 is ignored: the action
        // still runs after 100 ms.
        Assert.Equal(id, VQ_Scheduler.Timeout(action, 5000));
        Frames(4);
        Assert.Empty(ran);
        Frames(20);
        Assert.Equal(["once"], ran);
        Assert.False(VQ_Scheduler.RemoveTask(id));
    }

    /// <summary>
    /// An interval of 210 ms fits four times into the 50 frames, which make 1000 ms. A count of 3
    /// stops it before that.
    /// </summary>
    [Theory]
    [InlineData(3, 3)]
    [InlineData(0, 4)] // for ever
    [InlineData(-1, 4)] // also for ever
    public void Intervals_repeat(int count, int runsInASecond)
    {
        VQ_Scheduler.Interval(Note("tick"), 210, count);
        Frames(50);
        Assert.Equal(runsInASecond, ran.Count);
    }

    /// <summary>
    /// A failed run still counts as one of the three, and the other tasks go on in the same frames.
    /// </summary>
    [Fact]
    public void A_task_that_fails_stops_no_other_and_goes_on_itself()
    {
        int tries = 0;
        VQ_Scheduler.EnterFrame(Note("every frame"));
        VQ_Scheduler.Interval(
            () =>
            {
                tries++;
                throw new InvalidOperationException();
            },
            20,
            3
        );
        VQ_Scheduler.Timeout(Note("timeout"), 20);
        Frames(10);
        Assert.Equal(3, tries);
        Assert.Equal(10, ran.Count(name => name == "every frame"));
        Assert.Contains("timeout", ran);
    }

    [Fact]
    public void A_task_completed_early_may_add_itself_again()
    {
        int task = 0;
        void Tick()
        {
            ran.Add("tick");
            if (ran.Count < 3)
                task = VQ_Scheduler.Timeout(Tick, 100);
        }
        task = VQ_Scheduler.Timeout(Tick, 100);
        // The action runs inside this call and stores a new id in the very variable passed by
        // reference. The id must be cleared before the action runs, or the new one would be lost.
        VQ_Scheduler.Complete(ref task);
        Assert.NotEqual(0, task);
        Frames(50);
        Assert.Equal(3, ran.Count);
    }

    /// <summary>
    /// A repeating task of every frame lies among the timed ones, maybe behind some that are not due.
    /// </summary>
    [Fact]
    public void Tasks_that_are_not_due_hide_none_that_is()
    {
        // Real time gets a second ahead of the standing game time. The due time of the game task
        // is then a smaller number than those of the real ones, yet it is not reached until the
        // game runs again.
        Host.Clock.Scale = 0f;
        Frames(50);
        VQ_Scheduler.Timeout(Note("far"), 5000);
        int scattered = VQ_Scheduler.Interval(Note("scattered"), 100, -1);
        Frames(6);
        VQ_Scheduler.Timeout(Note("game"), 90, false);
        VQ_Scheduler.Timeout(Note("real"), 50);
        Frames(6);
        Assert.Equal(["scattered", "real", "scattered"], ran);
        Assert.True(VQ_Scheduler.RemoveTask(scattered));
        Host.Clock.Scale = 1f;
        Frames(6);
        Assert.Equal(["scattered", "real", "scattered", "game"], ran);
    }

    [Fact]
    public void Only_real_time_goes_on_while_the_game_stands()
    {
        Host.Clock.Scale = 0f;
        VQ_Scheduler.Timeout(Note("game"), 100, false);
        VQ_Scheduler.Timeout(Note("real"), 100, true);
        Frames(10);
        Assert.Equal(["real"], ran);
    }

    [Fact]
    public void Due_tasks_run_by_time_and_frame_tasks_newest_first_until_a_timed_one_exists()
    {
        foreach (string name in new[] { "a", "b" })
            VQ_Scheduler.EnterFrame(Note(name));
        VQ_Scheduler.Timeout(Note("later"), 15);
        VQ_Scheduler.Timeout(Note("sooner"), 10);
        VQ_Scheduler.Timeout(Note("also later"), 15);
        VQ_Scheduler.EnterFrame(Note("c"));
        Frames(1);
        // One frame of 20 ms makes the three timed tasks due; equal times keep the order of
        // adding. Frame task c was added after timed tasks existed, so it comes behind a and not
        // first.
        Assert.Equal(["b", "a", "c", "sooner", "later", "also later"], ran);
    }

    [Fact]
    public void A_proxy_takes_its_tasks_along()
    {
        VQ_Scheduler.Proxy proxy = new();
        int done = proxy.Timeout(Note("completed"), 9f);
        Assert.True(proxy.Complete(ref done));
        Assert.Equal(0, done);
        proxy.EnterFrame(Note("never"));
        proxy.Destroy();
        // After Destroy the proxy gives no usable id, but the action is still scheduled and runs.
        Assert.Equal(-1, proxy.EnterFrame(Note("unowned")));
        Frames(1);
        Assert.Equal(["completed", "unowned"], ran);
    }

    [Fact]
    public void A_proxy_that_nobody_holds_is_cleaned_up_on_the_main_thread()
    {
        Forget();
        Frames(1);
        Assert.NotEmpty(ran);
        GC.Collect();
        GC.WaitForPendingFinalizers();
        // The finalizer runs on a thread of its own, so the tasks are removed only in the next
        // frame. That frame may still add a note, hence the Clear after it.
        Frames(1);
        ran.Clear();
        Frames(2);
        Assert.Empty(ran);

        // A separate method, so that no local variable of the test keeps the proxy alive during
        // the collection.
        void Forget() => new VQ_Scheduler.Proxy().EnterFrame(Note("frame"));
    }

    [Fact]
    public void Timers_keep_their_time_when_the_milliseconds_outgrow_32_bits()
    {
        // 25 days are 2,160,000,000 ms, more than an int can hold. As float seconds the clock
        // would also be too coarse for steps of 0.02. The interval must still run at 210 and 420
        // ms within the 500 ms that follow.
        Host.Clock.Step = 25 * 86400f;
        Frames(1);
        Host.Clock.Step = 0.02f;
        VQ_Scheduler.Interval(Note("tick"), 210, 0);
        Frames(25);
        Assert.Equal(2, ran.Count);
    }
}
