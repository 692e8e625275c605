using Stage;

namespace Client.Tests;

public sealed class PlayableLayerAnimatorTests : PlayableTest
{
    private const int Halves = (int)EActiveLayerIndex.MixUpAndDown;
    private const int Full = (int)EActiveLayerIndex.Full;

    private readonly PlayableLayerAnimator actor;

    public PlayableLayerAnimatorTests() => actor = New<PlayableLayerAnimator>();

    [Theory]
    [InlineData(Halves)]
    [InlineData(Full)]
    public void A_layer_is_entered_at_once_and_its_clips_and_its_end_fade(int layer)
    {
        actor.Play("10", layer);
        Assert.Equal("10 10", Trace(2));
        actor.Play("20", layer);
        Assert.Equal("12 14 16 18 20 20", Trace(6));
        actor.Play("Run", layer);
        Assert.Equal("16 12 8 4 0 0", Trace(6));
        Assert.Equal((0, EActiveLayerIndex.Base), (Legs.LocalPosition.X, actor.layerIndex));
    }

    [Fact]
    public void The_legs_leave_the_clip_as_the_character_runs_and_the_full_layer_takes_them_back()
    {
        actor.PlayByTime("80", Halves, -1);
        Frames(30);
        actor.SetFloat("RunSpeed", 3);
        Assert.Equal("67 56 47", Trace(3, Legs));
        Frames(20);
        Assert.Equal((80, 0), (Top.LocalPosition.X, Legs.LocalPosition.X));
        actor.Play("10", Full);
        Assert.Equal("10", Trace(1, Legs));
    }

    [Fact]
    public void The_legs_enter_a_clip_with_the_weight_of_the_present_speed()
    {
        actor.SetFloat("RunSpeed", 3);
        actor.PlayByTime("80", Halves, -1);
        Frames(20);
        actor.StopClip();
        Frames(10);
        actor.SetFloat("RunSpeed", 0);
        actor.Play("10", Halves);
        Assert.Equal("10 10", Trace(2, Legs));
    }

    [Theory]
    [InlineData("10", 0, 53)]
    [InlineData("80", 0, 6)]
    [InlineData("80", 0.3, 18)]
    [InlineData("10", -1, -1)]
    public void The_fade_back_is_half_done_at_the_exit_time(string clip, float time, int frames)
    {
        actor.PlayByTimeAuto(clip, Full, time);
        Assert.InRange(FramesUntilExit(actor), frames, frames < 0 ? -1 : frames + 1);
    }

    [Fact]
    public void A_pause_allows_seeking_the_upper_half_but_does_not_delay_the_exit()
    {
        actor.Play("10", Halves);
        Frames(25);
        actor.SetTimeByRange(0.9f);
        Assert.Equal(0.5f, actor.GetTimeByRange(), 0.001f);
        actor.Pause();
        actor.SetTimeByRange(0.2f);
        Frames(50);
        Assert.Equal(0.2f, Top.LocalPosition.Y, 0.001f);
        Assert.Equal(0.5f, Legs.LocalPosition.Y, 0.02f);
        actor.Restart();
        Assert.InRange(FramesUntilExit(actor), 6, 7);
    }

    [Fact]
    public void A_request_ends_a_pause_and_plays_at_the_speed_that_was_set()
    {
        actor.SetSpeed(2);
        actor.Pause();
        actor.Play("10", Full);
        Frames(10);
        Assert.Equal(0.4f, actor.GetTimeByRange(), 0.001f);
    }

    [Fact]
    public void A_clip_that_interrupts_the_fade_back_is_shown_in_full()
    {
        actor.Play("10", Halves);
        Frames(30);
        actor.StopClip();
        Frames(3);
        actor.Play("10", Halves);
        Assert.Equal("10 10", Trace(2, Legs));
    }

    [Theory]
    [InlineData("20", "20")]
    [InlineData("Run", "0")]
    public void A_layer_that_is_overruled_within_its_frame_does_not_stay(string next, string shown)
    {
        actor.Play("10", Halves);
        Frames(2);
        actor.Play("40", Full);
        actor.Play(next, Halves);
        Frames(10);
        Assert.Equal(shown, Trace(1));
    }

    [Fact]
    public void Each_layer_loads_its_own_clips_and_gives_them_back()
    {
        actor.Play("10", Halves);
        foreach (string clip in (string[])["20", "40", "80"])
        {
            actor.PlayByTime(clip, Full, -1);
            Frames(2);
        }
        Frames(5);
        Assert.Equal(("80", "eighty1 ten2 twenty1"), (Trace(1), Loaded));
        StageObject.DestroyNow(actor.Owner);
        Assert.Equal("", Loaded);
    }

    [Fact]
    public void The_state_machine_hears_how_far_a_clip_on_the_halves_turns_the_body()
    {
        Top.LocalEulerAngles = new(0, 120, 30);
        actor.Play("10", Halves);
        Frames(1);
        Assert.Equal(0.5f, Animator.GetFloat("BodyRotate"), 0.001f);
        actor.Play("10", Full);
        Frames(1);
        Assert.Equal(0, Animator.GetFloat("BodyRotate"));
    }
}
