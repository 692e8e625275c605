using LuaRuntime;
using Stage;
using Tweening;
using VQ.Manager;

namespace Client.Tests;

public sealed class PlayableAnimatorTests : PlayableTest
{
    [Theory]
    [InlineData("High", UpdateType.Normal)]
    [InlineData("High", UpdateType.Late)]
    [InlineData("PlainHigh", UpdateType.Late)]
    public void A_character_that_is_made_during_a_frame_has_its_pose_in_the_same_frame(string name, UpdateType phase)
    {
        SceneObject character = null!;
        var template = VQ_ResourceManager.LoadAsset<SceneObject>(name)!;
        Tweens.DelayedCall(0f, () => character = StageObject.Instantiate(template)).SetUpdate(phase);
        Frames(1);
        Assert.Equal(80f, character.Node.GetChild(0).LocalPosition.X);
    }

    [Fact]
    public void It_fades_from_the_state_machine_to_a_clip_to_another_and_back()
    {
        PlayableAnimator actor = New<PlayableAnimator>();
        actor.Play("10");
        Assert.Equal("0 2 4 6 8 10 10", Trace(7));
        actor.Play("20");
        Assert.Equal("10 12 14 16 18 20 20", Trace(7));
        actor.Play("Run");
        Assert.Equal("20 16 12 8 4 0", Trace(6));
        Assert.True(actor.GetCurrentAnimatorStateInfo(0).IsName("Run"));
    }

    [Theory]
    [InlineData("20", 2, "10", "14 12 10 10")] // the fade is reversed
    [InlineData("20", 2, "40", "32 36 40 40")] // the first clip is cut, and the second keeps its weight
    [InlineData("20", 2, "20", "14 16 18 20")] // the fade goes on
    [InlineData("10", 2, "40", "40 40 40 40")] // after a replay the next change is hard
    public void A_request_continues_from_the_weights_that_it_finds(
        string second,
        int frames,
        string third,
        string trace
    )
    {
        PlayableAnimator actor = New<PlayableAnimator>();
        actor.Play("10");
        Frames(10);
        actor.Play(second);
        Frames(frames);
        actor.Play(third);
        Assert.Equal(trace, Trace(4));
    }

    [Theory]
    [InlineData("Play", "10", 0, 48)]
    [InlineData("Play", "80", 0, -1)]
    [InlineData("ByTime", "10", 0.31, 16)] // the cross time before the call, still 0, is the one that counts
    [InlineData("ByTime", "Lost", 0.31, 16)]
    [InlineData("Auto", "10", 0.31, 48)]
    [InlineData("Auto", "80", 0.31, 16)]
    [InlineData("Auto", "10", -1, -1)]
    public void A_clip_exits_after_its_length_or_the_given_time(string call, string clip, float time, int frames)
    {
        PlayableAnimator actor = New<PlayableAnimator>();
        Action<string, float> play = call switch
        {
            "ByTime" => actor.PlayByTime,
            "Auto" => actor.PlayByTimeAuto,
            _ => (name, _) => actor.Play(name),
        };
        play(clip, time);
        Assert.Equal(frames, FramesUntilExit(actor));
    }

    [Fact]
    public void A_pause_stops_everything_and_only_the_playables_keep_their_speed_after_it()
    {
        PlayableAnimator actor = New<PlayableAnimator>();
        actor.SetSpeed(2);
        actor.Play("10");
        Assert.Equal("0 4", Trace(2));
        actor.Pause();
        Assert.Equal("8 8 8", Trace(3));
        actor.Restart();
        Frames(5);
        Assert.Equal(7 * 0.04f, Top.LocalPosition.Y, 0.001f);
        Assert.InRange(FramesUntilExit(actor), 38, 39);
    }

    [Fact]
    public void A_pause_before_the_first_frame_does_not_hold_the_character_for_good()
    {
        PlayableAnimator actor = New<PlayableAnimator>(actor => actor.Pause());
        actor.Play("10");
        Frames(6);
        Assert.Equal("10", Trace(1));
    }

    [Fact]
    public void The_first_port_that_is_not_shown_is_reused_and_every_clip_is_given_back()
    {
        PlayableAnimator actor = New<PlayableAnimator>();
        foreach (string clip in (string[])["10", "20", "40", "10", "80"])
        {
            actor.Play(clip);
            Frames(6);
        }
        Assert.Equal(("80", "eighty1 forty1 ten1"), (Trace(1), Loaded));
        actor.Dispose();
        actor.Init();
        actor.Play("20");
        Assert.Equal(("", 0), (Loaded, actor.GetCurrentAnimatorStateInfo(0).ShortNameHash));
        actor.SetBool(7, true);
        Assert.Contains((LogKind.Error, $"{actor.Name}   ctrlPlayable Is not Valid [7] [True]"), Log);
    }

    [Theory]
    [InlineData("Moves", "Idle", 0.9, true)]
    [InlineData("Moves", "Idle", 1, false)]
    [InlineData("Moves", "Run", 0, false)]
    [InlineData("Moves", "80", 0, false)]
    [InlineData("OneLayer", "Idle", 0, false)]
    public void Only_a_character_that_stands_free_reacts_to_a_hit(string moves, string doing, float cover, bool reacts)
    {
        PlayableAnimator actor = New<PlayableAnimator>(actor =>
            actor.runtimeAnimatorController = VQ_ResourceManager.LoadAsset<AnimatorController>(moves)
        );
        actor.Play(doing);
        actor.SetLayerWeight(1, cover);
        Frames(10);
        actor.Play("HitHard");
        Assert.Equal(reacts, actor.GetCurrentAnimatorStateInfo(0).IsName("HitHard"));
        actor.Play(reacts ? "HitHard" : "Unknown");
        Assert.False(Animator.IsInTransition(0));
    }

    [Fact]
    public void The_current_state_fades_into_itself()
    {
        New<PlayableAnimator>().Play("Idle");
        Assert.True(Animator.GetNextAnimatorStateInfo(0).IsName("Idle"));
    }

    [Fact]
    public void A_new_character_is_not_culled_for_two_frames_and_reports_a_name_that_is_listed_twice()
    {
        New<PlayableAnimator>(actor => actor.clipDatas.Add(new() { shortName = "10", fullName = "Other" }));
        Assert.Equal(AnimatorCulling.AlwaysAnimate, Animator.Culling);
        Frames(2);
        Assert.Equal(AnimatorCulling.CullUpdateTransforms, Animator.Culling);
        Assert.Contains((LogKind.Error, $"AddSameKey10 Ten   Other  {Animator.StringToHash("10")}"), Log);
    }

    [Fact]
    public void A_listener_reports_each_change_once_and_lets_go_of_its_tables()
    {
        using LuaState lua = new();
        lua.DoString(
            """
            heard = ''
            function Listener(name)
                local self = { name = name }
                function self:OnAnimatorStateChange(old, new)
                    heard = heard .. string.format('%s %d %d;', self.name, old, new)
                    error('a fault in the script')
                end
                return self
            end
            """
        );
        PlayableAnimator actor = New<PlayableAnimator>();
        AnimatorStateListener listener = actor.Owner.AddComponent<AnimatorStateListener>();
        LuaFunction make = (LuaFunction)lua["Listener"]!;
        int held = lua.ReferenceCount;
        foreach (string name in (string[])["first", "second"])
        {
            listener.Attach(make.Invoke<string, LuaTable>(name));
            Frames(3);
            actor.Play("Run");
        }
        actor.Dispose();
        Frames(3);
        var (idle, run) = (Animator.StringToHash("Idle"), Animator.StringToHash("Run"));
        Assert.Equal($"first -1 {idle};second {idle} {run};second {run} 0;", lua["heard"]);

        StageObject.DestroyNow(actor.Owner);
        lua.ReleaseQueued();
        Assert.Equal(held, lua.ReferenceCount);
        GC.KeepAlive(make);
    }

    [Fact]
    public void An_override_replaces_the_clip_of_its_name_with_one_that_is_loaded_once()
    {
        SceneObject hero = New<PlayableAnimator>().Owner;
        StageObject.DestroyNow(hero.GetComponent<PlayableAnimator>());
        AnimatorOverrideManager overrides = hero.AddComponent<AnimatorOverrideManager>();
        Animator.Controller!.AnimationClips[0].Name = "Forty";
        Assert.Equal("0", Trace(1));
        overrides.SetOverrideAnimationClip(["Forty", "Nothing"]);
        overrides.SetOverrideAnimationClip("Forty");
        Assert.Equal(("40", "forty1"), (Trace(1), Loaded));
    }
}
