/*
 * Plays a small state machine on a puppet and compares the result with bone positions worked out
 * by hand. The controller is written as JSON and handed to the base class, and the Animator
 * property attaches it to the puppet. A test asks for a state or sets a parameter, steps the clock
 * with Frames, and then reads Leg and Arm. Ten, Twenty and Hundred hold a bone at that number,
 * while Once and Loop move Leg from 0 to 1 in a second, so that Leg shows the clip's time. A frame
 * lasts 0.1 seconds unless a test sets another step.
 */
namespace Stage.Tests;

public sealed class AnimatorTests() : AnimationTest(("Moves.asset.json", Moves), ("Swapped.asset.json", Swapped))
{
    /// <summary>
    /// A transition without "From" can start in any state, and the entries of "When" must hold
    /// together. The exit times of 0.45 lie between two frames of 0.1 seconds, so rounding can't
    /// move an exit to another frame. Idle stands first in its layer and is where a new animator
    /// begins.
    /// </summary>
    private const string Moves = """
        { "class": "AnimatorController",
          "Parameters": { "Speed": 0.0, "Hit": "Trigger", "Dead": false, "Kind": 0 },
          "Layers": [
            { "Name": "Base",
              "States": [
                { "Name": "Idle", "Clip": "Ten", "Tag": "calm" }, { "Name": "Run", "Clip": "Twenty" },
                { "Name": "Hurt", "Clip": "Once" }, { "Name": "Dead", "Clip": "Once" }, { "Name": "Big", "Clip": "Hundred" },
                { "Name": "Loop", "Clip": "Loop" }, { "Name": "PingPong", "Clip": "PingPong" },
                { "Name": "BackLoop", "Clip": "Loop", "Speed": -1 },
                { "Name": "Back", "Clip": "Once", "Speed": -2 }, { "Name": "Empty" } ],
              "Transitions": [
                { "To": "Dead", "When": ["Dead"], "Fade": 0 },
                { "To": "Hurt", "When": ["Hit", "Speed < 1"], "Fade": 0 },
                { "From": "Idle", "To": "Run", "When": ["Speed >= 0.1", "!Dead"], "Fade": 0.4, "Name": "go" },
                { "From": "Hurt", "To": "Idle", "ExitTime": 0.45, "Fade": 0 },
                { "From": "Loop", "To": "Big", "When": ["Kind == 3"], "ExitTime": 0.45, "Fade": 0 } ] },
            { "Name": "Upper", "Mask": "Upper",
              "States": [{ "Name": "None" }, { "Name": "Wave", "Clip": "Hundred" }, { "Name": "Flinch" }],
              "Transitions": [{ "To": "Flinch", "When": ["Hit", "Speed < 1"], "Fade": 0 }] } ] }
        """;
    private const string Swapped = """
        { "class": "AnimatorOverrideController", "Base": "Moves", "Overrides": [["Ten", "Hundred"]] }
        """;

    /// <summary>
    /// The animator is added on first use, so the tests and IsIn share one instance with its
    /// parameters and states.
    /// </summary>
    private Animator Animator => field != null ? field : field = AddAnimator("Moves");

    private bool IsIn(string state, int layer = 0) => Animator.GetCurrentAnimatorStateInfo(layer).IsName(state);

    [Fact]
    public void A_condition_starts_a_fade_during_which_the_old_state_is_current()
    {
        Animator.SetFloat(Animator.StringToHash("Speed"), 0.1f);
        Frames(2);

        // The frame that meets the condition starts the fade at zero, and the next one adds 0.1 of
        // 0.4 seconds. A quarter of the way from 10 to 20 is 12.5.
        Near(12.5f, Leg);
        Assert.True(IsIn("Base.Idle") && Animator.GetCurrentAnimatorStateInfo(0).IsTag("calm"));
        Assert.Equal(Animator.StringToHash("Run"), Animator.GetNextAnimatorStateInfo(0).ShortNameHash);
        AnimatorTransitionInfo fade = Animator.GetAnimatorTransitionInfo(0);
        Assert.True(fade.IsName("Idle -> Run") && fade.IsUserName("go"));
        Frames(4);
        Near(20, Leg);
        Assert.True(IsIn("Run") && !Animator.IsInTransition(0));
    }

    [Fact]
    public void A_trigger_waits_for_its_transition_and_is_then_used_up_on_all_layers()
    {
        // Both transitions on "Hit" also need a speed below 1. At speed 2 the trigger therefore
        // stays set, and Big goes on.
        Animator.Play("Big");
        Animator.SetFloat("Speed", 2);
        Animator.SetTrigger("Hit");
        Frames(2);
        Assert.True(IsIn("Big"));

        Animator.SetFloat("Speed", 0);
        Frames(5);
        Assert.True(IsIn("Hurt") && IsIn("Flinch", 1));
        // Hurt is entered at time 0 in the first of the five frames, so Leg is at 0.4, just short
        // of the exit time. The next frame reaches 0.5 and leaves for Idle.
        Near(0.4f, Leg);
        Frames(1);
        Assert.True(IsIn("Idle"));
    }

    [Fact]
    public void A_flag_does_not_restart_its_state_and_a_loop_waits_for_its_next_exit_time()
    {
        // The start at 0.6 is already past the exit time of 0.45, so the transition has to wait
        // for 1.45. Eight frames lead to 1.4 and the ninth to 1.5.
        Animator.Play("Loop", 0, 0.6f);
        Animator.SetInteger("Kind", 3);
        Frames(8);
        Assert.True(IsIn("Loop"));
        Frames(1);
        Assert.True(IsIn("Big"));

        // The flag stays true and its transition has no "From". If it could enter Dead again from
        // Dead, Leg would stay near 0 instead of reaching 0.3.
        Animator.SetBool("Dead", true);
        Frames(4);
        Near(0.3f, Leg);
    }

    [Fact]
    public void An_interrupted_fade_goes_on_from_the_blended_pose()
    {
        Animator.CrossFade("Run", 0.4f);
        Frames(2);
        // Halfway from Idle to Run the pose is 15. The new fade takes that as its start, so the
        // update by zero leaves it alone, and half a second later Leg is at 15 + 0.5 * 85 = 57.5.
        Animator.CrossFadeInFixedTime("Big", 1);
        Animator.Update(0);
        Near(15, Leg);
        Frames(5);
        Near(57.5f, Leg);
    }

    [Fact]
    public void A_fade_that_is_asked_for_in_every_frame_begins_once_and_after_a_pause_again()
    {
        Animator.Play("Loop");
        for (int i = 0; i < 7; i++)
        {
            Animator.CrossFade("Dead", 0.4f);
            Frames(1);
        }
        // Seven requests have led to one unbroken run of 0.7 seconds; a restart in each frame
        // would hold Leg at 0.1.
        Near(0.7f, Leg);
        // A frame without a request ends the series. The next call then starts Dead anew, at 0.1
        // after one frame, where an ignored call would have left it at 0.9.
        Frames(1);
        Animator.CrossFadeInFixedTime("Dead", 0.1f);
        Frames(1);
        Near(0.1f, Leg);
    }

    /// <summary>
    /// Fourteen frames are 1.4 seconds, and the root moves 2 in a second. PingPong goes forward by
    /// 2 and back by 0.8, which leaves 1.2, and it has not yet come back to the quarter mark. A
    /// state with negative speed begins at the clip's end, so its first event is "end".
    /// </summary>
    [Theory]
    [InlineData("Dead", 1f, "start quarter end", 2f)]
    [InlineData("Loop", 0.4f, "start quarter end start quarter", 2.8f)]
    [InlineData("BackLoop", 0.6f, "end quarter start end", -2.8f)]
    [InlineData("PingPong", 0.6f, "start quarter end", 1.2f)]
    [InlineData("Back", 0f, "end quarter start", -2f)]
    public void Time_events_and_root_motion_follow_the_wrap_mode(string state, float x, string events, float travelled)
    {
        // The quarter turn makes the clip's motion along z appear along x, which shows that root
        // motion follows the puppet's rotation.
        Puppet.Node.Rotation = Quaternion.Euler(0, 90, 0);
        Animator.ApplyRootMotion = true;
        Animator.Play(state);
        Frames(14);

        Near(x, Leg);
        Assert.Equal(events, Events);
        Near(travelled, Puppet.Node.Position.X);
    }

    [Fact]
    public void Root_motion_that_is_not_applied_can_be_applied_once_by_hand()
    {
        Animator.Play("Loop");
        Frames(3);
        Assert.Equal(Vector3.Zero, Puppet.Node.Position);
        Near(2, Animator.Velocity.Z);

        // Only the motion of the last frame is waiting, 2 * 0.1 = 0.2. The first call uses it up,
        // so the second adds nothing.
        Animator.ApplyBuiltinRootMotion();
        Animator.ApplyBuiltinRootMotion();
        Near(0.2f, Puppet.Node.Position.Z);
    }

    /// <summary>The arm moves 1 along x within the clip, and the root 2 along z.</summary>
    [Theory]
    [InlineData(0.1f, 1f, "Dead")]
    [InlineData(0.007f, 1f, "Dead")]
    [InlineData(0.3f, 1f, "Dead")]
    [InlineData(0.1f, 0.2f, "Loop")]
    public void A_hand_is_at_a_point_at_its_moment(float frame, float timeScale, string state)
    {
        (Host.Clock.Step, Time.Scale) = (frame, timeScale);
        (Animator.IkBones, Animator.ApplyRootMotion) = (["", "", "Leg", "Arm"], true);
        (Puppet.Node.Rotation, Puppet.Node.LocalScale) = (Quaternion.Euler(0, 90, 0), new(2, 2, 2));
        SceneNode arm = Puppet.Node.Find("Chest/Arm")!;
        Vector3 ledge = new(9, 3, 1);
        Animator.CrossFadeInFixedTime(state, 0.05f);
        Animator.ReachFor(IkGoal.RightHand, ledge, at: 0.75f, from: 0.25f);
        // The hand can pass the ledge between two frames, so the closest approach is kept and its
        // limit grows with the clip time of a frame. The longest step is limited as well, to 2.5
        // for a frame of 0.1 seconds, so that the puppet can't get there in one jump.
        float nearest = float.MaxValue;
        float longest = 0;
        while (Animator.IsReaching)
        {
            Vector3 before = Puppet.Node.Position;
            Frames(1);
            nearest = MathF.Min(nearest, Vector3.Distance(ledge, arm.Position));
            longest = MathF.Max(longest, Vector3.Distance(before, Puppet.Node.Position));
        }
        Assert.InRange(nearest, 0, 5 * frame * timeScale);
        Assert.InRange(longest, 0, 25 * frame * timeScale);
        // The reach ends in the first frame at or after its moment, hence the upper limit of one
        // more frame.
        Assert.InRange(Animator.GetCurrentAnimatorStateInfo(0).NormalizedTime, 0.749f, 0.751f + frame * timeScale);

        // Leaving the state for Idle ends a reach that is still under way.
        Animator.ReachFor(IkGoal.RightHand, ledge);
        Animator.Play("Idle");
        Frames(1);
        Assert.False(Animator.IsReaching);
    }

    [Fact]
    public void A_layer_covers_the_bones_of_its_mask_by_its_weight()
    {
        Animator.Play("Wave");
        Animator.SetLayerWeight(1, 0.5f);
        Frames(1);
        // Wave exists only on the upper layer, whose mask has Arm but not Leg. Leg keeps the 10 of
        // Idle, and Arm is halfway between 10 and 100.
        Assert.Equal((10f, 55f), (Leg, Arm));
    }

    [Fact]
    public void Bones_that_a_state_leaves_out_are_reset_in_every_frame_also_after_a_rebind()
    {
        Animator.Update(0);
        SceneNode arm = Puppet.Node.Find("Chest/Arm")!;
        // One frame runs while the bone is missing. The new Leg is then found by its name in
        // Rebind.
        StageObject.DestroyNow(Puppet.Node.Find("Leg")!.Owner);
        Frames(1);
        new SceneObject("Leg").Node.SetParent(Puppet.Node);
        Animator.Rebind();
        Frames(1);
        Near(10, Leg);

        Animator.Play("Empty");
        Frames(1);
        arm.LocalPosition = new(7, 0, 0);
        Frames(1);
        // Arm stood at 10 when Rebind ran, so 0 shows that a posed bone is not taken for its rest
        // position. The 7 set by hand is also gone after one frame.
        Assert.Equal((0f, 0f), (Leg, Arm));
    }

    [Fact]
    public void Overrides_replace_clips_without_restarting_the_machine()
    {
        Animator.Play("Run");
        AnimatorOverrideController overrides = new(Load<AnimatorController>("Swapped"));
        Animator.Controller = overrides;
        overrides["Twenty"] = Load<AnimationClip>("Ten");
        Frames(1);
        // Run now plays Ten in place of Twenty. The replacement isn't replaced in turn, or the Ten
        // to Hundred of the inner controller would give 100.
        Near(10, Leg);
        Assert.True(IsIn("Run"));
        Assert.Equal(
            [null, "Ten"],
            overrides.Overrides[..2].Select(pair => pair.Replacement == null ? null : pair.Replacement.Name)
        );

        Animator.Play("Idle");
        Frames(1);
        // Idle gets Hundred from the inner controller, since the outer one has no replacement for
        // Ten.
        Near(100, Leg);
    }

    [Theory]
    [InlineData(false, "Idle")]
    [InlineData(true, "Big")]
    public void Deactivation_resets_the_state_unless_it_is_to_be_kept(bool keep, string expected)
    {
        Animator.KeepStateOnDisable = keep;
        Animator.Play("Big");
        Puppet.SetActive(false);
        Frames(1);
        Near(0, Leg);
        Puppet.SetActive(true);
        Frames(1);
        Assert.True(IsIn(expected));
        Assert.NotEqual(0, Leg);
    }

    [Fact]
    public void Bad_numbers_and_an_event_that_destroys_its_object_do_no_harm()
    {
        // None of these values may take effect: Leg at 0.1 is one ordinary frame of Loop from its
        // start.
        Animator.Speed = float.NaN;
        Animator.SetLayerWeight(1, float.NaN);
        Animator.CrossFade("Loop", float.NaN, 0, float.PositiveInfinity);
        Animator.Update(float.NaN);
        Frames(1);
        Near(0.1f, Leg);

        // The callback runs in the middle of an update, starts another one and then destroys the
        // puppet whose events are being sent.
        Puppet.GetComponent<EventLog>()!.OnMark = () =>
        {
            Animator.Update(1);
            StageObject.DestroyNow(Puppet);
        };
        Animator.Speed = float.MaxValue;
        Frames(2);
        Assert.True(Puppet == null);
    }

    [Fact]
    public void A_steady_update_allocates_nothing()
    {
        Animator.FireEvents = false;
        Animator.Play("Wave");
        Animator.CrossFadeInFixedTime("Loop", 100);
        // The first 30 frames let buffers grow to their final size before the measurement. The
        // fade lasts 100 seconds, so both its states and the upper layer are still at work while
        // bytes are counted.
        Frames(30);

        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 30; i++)
            Animator.Update(0.1f);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }
}
