/*
 * Checks the time helpers: server clock, texts for moments and durations, and two sets of timers.
 * TimeConverter timers advance only when UpdateTime is called after a frame, while TimerUtil
 * timers run with the frames alone. With frames of 0.02 s, 50 frames make a second, from which the
 * expected times follow.
 */
using Stage;
using VQ.Base;

namespace Client.Tests;

public sealed class TimeTests : HostTest
{
    [Fact]
    public void The_servers_clock_goes_on_from_its_last_word()
    {
        Frames(10);
        VQ_Time.RegisterServerTime(1_600_000_000);
        // 500 frames are 10 s, so the clock goes on by 10 from the registered value. That moment
        // is 12:26:50 in UTC and is shown eight hours ahead.
        Frames(500);
        Assert.Equal(1_600_000_010, VQ_Time.GetServerTime());
        Assert.Equal("20:26:50", VQ_Time.GetServerTime2String());
    }

    /// <summary>
    /// 13:00 UTC is 21:00 in the zone used. TimeConverter shows the same moment on a twelve-hour
    /// clock, hence 09.
    /// </summary>
    [Fact]
    public void Moments_show_the_wall_clock_of_the_servers_zone()
    {
        Assert.Equal("21:00:00", VQ_Time.ConvertToTimePoint(13 * 3600));
        Assert.Equal("09:00:00", TimeConverter.ConvertToTimePoint(13 * 3600));
        Assert.Equal("1970-01-02", TimeConverter.ConvertToLocalTimePoint(86400, "yyyy-MM-dd"));
    }

    /// <summary>
    /// Parts that are not asked for are dropped and not added to smaller ones: 3725 s is 1 h 2 min
    /// 5 s and shows as 02:05 without hours. With showZero off, zero parts vanish, so a duration of
    /// 0 gives an empty text.
    /// </summary>
    [Theory]
    [InlineData(3725, "02:05", "01:02:05", "2:5")]
    [InlineData(45, "00:45", "00:00:45", "45")]
    [InlineData(90061, "01:01", "01:01:01:01", "1:1")]
    [InlineData(0, "00:00", "00:00:00", "")]
    public void Durations_show_the_parts_asked_for(int seconds, string plain, string whole, string without0)
    {
        Assert.Equal(plain, VQ_Time.ConvertToTimeDuration(seconds));
        Assert.Equal(whole, VQ_Time.ConvertToTimeDuration(seconds, showHours: true, showDays: seconds >= 86400));
        Assert.Equal(
            without0,
            VQ_Time.ConvertToTimeDuration(TimeSpan.FromSeconds(seconds), showZero: false, format: "D")
        );
    }

    [Fact]
    public void The_largest_parts_alone_or_in_words()
    {
        Assert.Equal("01:01:01", VQ_Time.ConvertToTimeDuration(90061, showHours: true, showDays: true, limitCount: 3));
        Translate("TimeHours", "TimeMinutes");
        Assert.Equal(
            "01 of TimeHours02 of TimeMinutes",
            VQ_Time.ConvertToTimeDuration(3725, showSeconds: false, showHours: true, cn: true)
        );
    }

    /// <summary>
    /// Replaces the localization with a table made of the given names. A unit's id is its index,
    /// and its text repeats the name, so a result shows both the number and the unit chosen.
    /// </summary>
    private static void Translate(params string[] units) =>
        VQ_LocalizationText.InitLocalization(
            units.Contains,
            unit => Array.IndexOf(units, unit),
            _ => true,
            (unit, _) => "{0} of " + units[unit]
        );

    /// <summary>
    /// Values are cut, not rounded: 7199 s is one second short of two hours and gives 1. Less than
    /// a minute counts as one minute, and from 30 days the result is a bare word without a number.
    /// </summary>
    [Theory]
    [InlineData(5, "1 of TimeMinutes")]
    [InlineData(7199, "1 of TimeHours")]
    [InlineData(29 * 86400, "29 of TimeDays")]
    [InlineData(30 * 86400, "Month")]
    public void A_rough_duration_is_its_largest_unit(int seconds, string text)
    {
        Translate("TimeMinutes", "TimeHours", "TimeDays");
        Assert.Equal(text, TimeConverter.ConvertoTimestring(seconds));
    }

    [Fact]
    public void Script_timers_run_as_often_as_they_say_and_may_delete_each_other()
    {
        List<string> ran = [];
        int deleted = 0;
        TimeConverter.AddTimer(() => ran.Add($"{Time.Now:0.0}"), 1f, 0.5f, 3);
        // The lambda reads the variable when it runs, by which time the next line has set it. Both
        // timers are due in the same update, so the deletion happens while the timers are being
        // worked through.
        TimeConverter.AddTimer(() => Assert.True(TimeConverter.DeleteTimer(deleted)), 0.1f);
        deleted = TimeConverter.AddTimer(() => ran.Add("deleted"), 0.1f);
        int stopped = TimeConverter.AddTimer(() => ran.Add("stopped"), 0.1f);
        TimeConverter.StopTimer(stopped);
        TimeConverter.AddTimer(() => ran.Add("never"), 0f, 0f, 0);
        for (int i = 0; i < 200; i++)
        {
            Frames(1);
            TimeConverter.UpdateTime();
        }
        Assert.Equal(["1.0", "1.5", "2.0"], ran);
        // A stopped timer is kept and can still be found; a deleted one is gone.
        Assert.True(TimeConverter.HaveTimer(stopped));
        Assert.False(TimeConverter.HaveTimer(deleted));
    }

    [Fact]
    public void A_timer_may_start_itself_again_from_its_own_action()
    {
        int runs = 0;
        int timer = 0;
        timer = TimeConverter.AddTimer(
            () =>
            {
                if (++runs < 3)
                    Assert.True(TimeConverter.ResetTimer(timer));
            },
            0.1f
        );
        for (int i = 0; i < 50; i++)
        {
            Frames(1);
            TimeConverter.UpdateTime();
        }
        Assert.Equal((3, false), (runs, TimeConverter.HaveTimer(timer)));
    }

    /// <summary>
    /// At double speed the default group's 0.8 s pass in 0.4 s, so it runs at 0.4 and 0.8. The
    /// paused group is resumed after 1 s and then needs its full 0.5 s. The timeout keeps its 0.6
    /// s.
    /// </summary>
    [Fact]
    public void Groups_of_countdowns_are_paused_and_scaled_and_timeouts_are_not_scaled()
    {
        List<string> ran = [];
        TimerUtil.TimeoutDelegate Note(string name) => () => ran.Add($"{name} {Time.SinceStart:0.0}");
        TimerUtil.SetGroupTimeScale("default", 2f);
        TimerUtil.PauseTimerGroup("paused");
        TimerUtil.SetCountdownRepeat(2, 0.8f, Note("fast"));
        TimerUtil.SetCountdown(0.5f, "paused", Note("paused"));
        TimerUtil.SetTimeout(0.6f, Note("real"));
        Frames(50);
        TimerUtil.ResumeTimeGroup("paused");
        Frames(50);
        Assert.Equal(["fast 0.4", "real 0.6", "fast 0.8", "paused 1.5"], ran);
    }

    [Fact]
    public void Grouped_timers_are_cleared_by_id_owner_or_group_also_from_within()
    {
        List<int> owner = [1];
        int runs = 0;
        int own = 0;
        own = TimerUtil.SetTimeoutRepeat(
            0,
            0.1f,
            () =>
            {
                runs++;
                // The timer clears itself and then throws. It must neither run again nor disturb
                // the others.
                TimerUtil.ClearTimer(own);
                throw new IOException();
            }
        );
        TimerUtil.SetCountdown(0.1f, owner.Clear);
        TimerUtil.SetCountdown(0.1f, "gone", () => runs += 10);
        // The list is the target of the delegate owner.Clear, and that is how the timer is found.
        // Had it run, the list would be empty.
        TimerUtil.ClearTimer(owner);
        TimerUtil.ClearTimer("gone");
        Frames(20);
        Assert.Equal((1, 1), (runs, owner.Count));

        StageObject.DestroyNow(TimerUtil.instance!.Owner);
        // Without its component no timer can be started, which the id 0 reports.
        Assert.Equal(0, TimerUtil.SetTimeout(0f, owner.Clear));
    }

    /// <summary>
    /// 363725 s is 101 h 2 min 5 s. The TimerUtil texts let hours grow past 24, while SecondToTime
    /// wraps them by day: 101 - 4 * 24 = 5. The added 0.9 s shows that fractions are cut.
    /// </summary>
    [Theory]
    [InlineData(0, "0:0", "00:00:00", "", "00:00:00", "00:00")]
    [InlineData(125, "2:5", "00:02:05", "02m", "00:02:05", "02:05")]
    [InlineData(363725, "101:2:5", "101:02:05", "101h", "05:02:05", "02:05")]
    public void Seconds_as_texts(
        int seconds,
        string bare,
        string padded,
        string largest,
        string ofDay,
        string ofHour
    ) =>
        Assert.Equal(
            (bare, padded, largest, ofDay, ofHour),
            (
                TimerUtil.SecondsToFormat(seconds),
                TimerUtil.SecondsToFormatTime(seconds),
                TimerUtil.SecondsToFormatNum(seconds),
                StringUtil.SecondToTime(seconds + 0.9),
                StringUtil.SecondToTimeMS(seconds + 0.9)
            )
        );
}
