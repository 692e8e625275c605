/*
 * Checks tweens and what is built from them: sequences, loops, eases, paths, texts, punches and
 * routines that wait. The host steps 0.1 seconds a frame, so a linear tween of 0.4 seconds moves
 * in four equal parts, and the expected arrays follow from that. Many tests animate the field
 * value through To and read it after each frame with Run, while callbacks write into heard to show
 * their order; others move a scene node and read its place. The test runner makes a new instance
 * for each case, so value starts at 0 and heard starts empty.
 */
using Tweening;

namespace Stage.Tests;

public sealed class TweenTests() : HostTest(step: 0.1f)
{
    private float value;
    private readonly List<string> heard = [];

    private TweenerCore<float> To(float end, float duration) => Tweens.To(() => value, v => value = v, end, duration);

    /// <summary>Steps frames and returns the value after each.</summary>
    private float[] Run(int frames) =>
        [
            .. Enumerable
                .Range(0, frames)
                .Select(_ =>
                {
                    Host.Step();
                    // Rounded because steps of 0.1 add up with small float errors, which the exact
                    // comparison of arrays would not accept.
                    return MathF.Round(value, 3);
                }),
        ];

    [Fact]
    public void A_value_starts_where_it_stands_after_the_delay_and_ends_exactly()
    {
        To(3f, 0.4f).SetEase(Ease.Linear).SetDelay(0.2f).OnComplete(() => heard.Add("end"));
        // Set after the tween was made: the start is read when the delay is over, so the way leads
        // from 1 to 3, 0.5 a frame.
        value = 1f;
        Assert.Equal([1f, 1f, 1.5f, 2f, 2.5f, 3f], Run(6));
        Assert.Equal(["end"], heard);
        Assert.Empty(Tweens.Find());
    }

    [Fact]
    public void Each_tween_advances_in_the_phase_of_its_update_type()
    {
        // Half the step, so one frame holds two fixed updates.
        Time.FixedDelta = 0.05f;
        // Made in the reverse of the order in which they must run. Going linearly from 0 to 1 in
        // one second, the value equals the seconds the tween has seen.
        foreach (UpdateType type in (UpdateType[])[UpdateType.Late, UpdateType.Normal, UpdateType.Fixed])
            Tweens.To(time => heard.Add($"{type} {time:F2}"), 0f, 1f, 1f).SetEase(Ease.Linear).SetUpdate(type);
        Frames(1);
        Assert.Equal(["Fixed 0.05", "Fixed 0.10", "Normal 0.10", "Late 0.10"], heard);
    }

    /// <summary>
    /// A pass takes two frames, and the frame that ends it already shows where the next begins:
    /// Restart gives 0 instead of 2, except after the last pass. Yoyo turns round at 2, and
    /// Incremental adds the way of one pass each time.
    /// </summary>
    [Theory]
    [InlineData(LoopType.Restart, new[] { 1f, 0f, 1f, 0f, 1f, 2f })]
    [InlineData(LoopType.Yoyo, new[] { 1f, 2f, 1f, 0f, 1f, 2f })]
    [InlineData(LoopType.Incremental, new[] { 1f, 2f, 3f, 4f, 5f, 6f })]
    public void Loops_go_on_as_their_type_says(LoopType type, float[] expected)
    {
        To(2f, 0.2f)
            .SetEase(Ease.Linear)
            .SetLoops(3, type)
            .OnStepComplete(() => heard.Add("pass"))
            .OnComplete(() => heard.Add("end"));
        Assert.Equal(expected, Run(6));
        Assert.Equal(["pass", "pass", "pass", "end"], heard);
    }

    /// <summary>
    /// Zero, negative and NaN durations reach 5 in the first frame and complete once in three
    /// frames. The infinite one stays at 0 and does not complete.
    /// </summary>
    [Theory]
    [InlineData(0f, 5f)]
    [InlineData(-1f, 5f)]
    [InlineData(float.NaN, 5f)]
    [InlineData(float.PositiveInfinity, 0f)]
    public void A_duration_that_takes_no_time_jumps_to_the_end_and_none_writes_nonsense(float duration, float expected)
    {
        To(5f, duration).OnComplete(() => heard.Add("end"));
        Assert.All(Run(3), v => Assert.Equal(expected, v));
        Assert.Equal(expected == 5f ? 1 : 0, heard.Count);
    }

    [Fact]
    public void An_error_ends_its_own_tween_and_no_other()
    {
        Tweens.To(() => 0f, _ => throw new InvalidOperationException("broken setter"), 1f, 1f);
        Tweens.To(() => 0f, _ => { }, 1f, 0f).OnComplete(() => throw new InvalidOperationException("broken callback"));
        To(1f, 0.2f).SetEase(Ease.Linear);
        Assert.Equal([0.5f, 1f], Run(2));
        // One entry for the setter and one for the callback. Had the first tween lived on, its
        // setter would have thrown again in the second frame.
        Assert.Equal(2, Log.Count(l => l.Kind == LogKind.Exception));
    }

    [Fact]
    public void Killing_by_id_stops_without_completing_and_a_destroyed_target_ends_its_tweens()
    {
        SceneObject a = new("a");
        SceneObject b = new("b");
        // This id is put together at run time, so Kill("bar1") must compare the characters and not
        // the reference.
        To(1f, 1f).SetId("bar" + 1).OnComplete(() => heard.Add("end")).OnKill(() => heard.Add("killed"));
        To(1f, 1f).SetId(a);
        Tween onB = To(1f, 1f).SetTarget(b).OnComplete(() => heard.Add("end"));
        Run(2);
        Assert.Equal(1, Tweens.Kill("bar1"));
        StageObject.DestroyNow(a);
        StageObject.DestroyNow(b);
        Assert.Equal(1, Tweens.Kill(a)); // destroyed objects equal each other, yet b's tween is not a's
        // Destroying the target does not end the tween at once; that happens in the frames that
        // follow.
        Assert.True(onB.IsActive);
        // Twelve frames outlast the tween's one second, so had it gone on without its target,
        // "end" would have been heard.
        Run(12);
        Assert.False(onB.IsActive);
        Assert.Equal(["killed"], heard);
    }

    /// <summary>
    /// The callback comes after the first 0.2 seconds and sees exactly 2. Join starts its tween
    /// together with the last Append, at 0.3. That last part goes down from 2, the value it finds
    /// when its turn comes.
    /// </summary>
    [Fact]
    public void A_sequence_keeps_its_parts_in_order()
    {
        float other = 0f;
        Tweens
            .Sequence()
            .Append(To(2f, 0.2f).SetEase(Ease.Linear))
            .AppendCallback(() => heard.Add($"call {value}"))
            .AppendInterval(0.1f)
            .Append(To(0f, 0.2f).SetEase(Ease.Linear))
            .Join(Tweens.To(() => other, v => other = v, 1f, 0.1f))
            .OnComplete(() => heard.Add("end"));
        Assert.Equal([1f, 2f, 2f, 1f, 0f], Run(5));
        Assert.Equal((1f, "call 2", "end"), (other, heard[0], heard[1]));
    }

    /// <summary>
    /// A pass takes three frames and ends at 4. Restart shows 0 in the third frame, Yoyo runs the
    /// parts backwards at their own speeds, and Incremental lifts the second pass by 4.
    /// </summary>
    [Theory]
    [InlineData(LoopType.Restart, new[] { 1f, 2f, 0f, 1f, 2f, 4f })]
    [InlineData(LoopType.Yoyo, new[] { 1f, 2f, 4f, 2f, 1f, 0f })]
    [InlineData(LoopType.Incremental, new[] { 1f, 2f, 4f, 5f, 6f, 8f })]
    public void A_sequence_repeats_runs_back_or_goes_on(LoopType type, float[] expected)
    {
        Tweens
            .Sequence()
            .Append(To(2f, 0.2f).SetEase(Ease.Linear))
            .Append(To(4f, 0.1f).SetEase(Ease.Linear))
            .SetLoops(2, type);
        Assert.Equal(expected, Run(6));
    }

    [Fact]
    public void Every_ease_starts_at_0_and_ends_at_1()
    {
        foreach (Ease ease in Enum.GetValues<Ease>())
        {
            Assert.Equal((0f, 1f), (Easing.Evaluate(ease, 0f), Easing.Evaluate(ease, 1f)));
            // Curves that swing or overshoot may leave the range from 0 to 1, but by no more than
            // 0.6.
            for (float t = 0.05f; t < 1f; t += 0.05f)
                Assert.InRange(Easing.Evaluate(ease, t), -0.6f, 1.6f);
            // Just before the end a curve must already be close to 1, or it would jump there. Step
            // is allowed to jump.
            if (ease != Ease.Step)
                Assert.Equal(1f, Easing.Evaluate(ease, 0.99999f), 0.01f);
        }
    }

    /// <summary>
    /// The values follow from the formulas: OutQuad is 1 - 0.5 * 0.5 = 0.75, OutExpo is 1 - 1/32 =
    /// 0.96875, and OutSine is the sine of 45 degrees. OutBack is above 1 here because it
    /// overshoots before it settles.
    /// </summary>
    [Theory]
    [InlineData(Ease.OutQuad, 0.5f, 0.75f)]
    [InlineData(Ease.InCubic, 0.5f, 0.125f)]
    [InlineData(Ease.OutSine, 0.5f, 0.70711f)]
    [InlineData(Ease.OutExpo, 0.5f, 0.96875f)]
    [InlineData(Ease.InOutQuad, 0.25f, 0.125f)]
    [InlineData(Ease.OutCirc, 0.5f, 0.86603f)]
    [InlineData(Ease.OutBack, 0.5f, 1.0877f)]
    [InlineData(Ease.OutBounce, 0.5f, 0.765625f)]
    public void Eases_follow_the_usual_curves(Ease ease, float time, float expected) =>
        Assert.Equal(expected, Easing.Evaluate(ease, time), 1e-4f);

    [Fact]
    public void A_curved_path_goes_through_its_points_at_an_even_speed()
    {
        // The points are 1, 10 and 4 apart, so a path that gave each stretch the same time would
        // run about ten times faster in the second than in the first.
        TweenPath path = new([new(0, 0, 0), new(1, 0, 0), new(1, 0, 10), new(5, 0, 10)]);
        float[] steps =
        [
            .. Enumerable.Range(0, 200).Select(i => Vector3.Distance(path.Point(i / 200f), path.Point((i + 1) / 200f))),
        ];
        // A straight distance across a bend is shorter than the way along it, hence some room
        // above 1.
        Assert.InRange(steps.Max() / steps.Min(), 1f, 1.15f);
        // The way is about 15 long, so the samples lie about 0.015 apart and one has to come
        // within 0.02 of the point.
        Assert.Contains(Enumerable.Range(0, 1001), i => Vector3.Distance(path.Point(i / 1000f), new(1, 0, 10)) < 0.02f);
        Assert.True(path.Point(1f).Near(new(5, 0, 10)));
    }

    [Fact]
    public void Speed_relative_ends_and_starting_points_are_worked_out_when_the_tween_begins()
    {
        value = 10f;
        // Based on speed, 20 means units per second, or 2 a frame; being relative, the end is 10 +
        // 4 = 14.
        To(4f, 20f).SetSpeedBased().SetRelative().SetEase(Ease.Linear);
        Assert.Equal([12f, 14f], Run(2));
        // From turns the way round: value jumps to 0 at once and runs back to the 14 where it
        // stood.
        To(0f, 0.2f).From().SetEase(Ease.Linear);
        Assert.Equal(0f, value);
        Assert.Equal([7f, 14f], Run(2));
    }

    [Fact]
    public void A_curve_is_an_ease_whatever_the_time_of_its_last_key()
    {
        // The last key is at 2, so the tween's progress u is stretched over 0 to 2. With slope 1
        // at the start and 0 at the end the curve is 2u - u * u: at u = 0.25 it gives 0.4375, and
        // 8 times that is 3.5.
        To(8f, 0.4f).SetEase(new AnimationCurve(new(0, 0, 1, 1), new(2, 1, 0, 0)));
        Assert.Equal([3.5f, 6f, 7.5f, 8f], Run(4));
    }

    [Fact]
    public void A_relative_path_keeps_its_speed_and_tells_its_points()
    {
        SceneNode node = new SceneObject("mover").Node;
        node.Position = new(10, 0, 0);
        // Both points are measured from the start at (10, 0), not one from the other. The way is 4
        // long and takes 0.4 seconds at speed 10, so the fifth frame is to spare.
        Tween walk = node.TweenPath([new(2, 0, 0), new(2, 2, 0)], 10f)
            .SetSpeedBased()
            .SetRelative()
            .SetEase(Ease.Linear)
            .OnWaypoint(index => heard.Add($"{index} at {node.Position.X} {node.Position.Y}"));
        Frames(5);
        Assert.Equal(["0 at 12 0", "1 at 12 2"], heard);
        Assert.Equal(4f, walk.PathLength());
    }

    [Fact]
    public void A_path_that_leads_from_its_end_comes_back_over_its_points()
    {
        SceneNode node = new SceneObject("mover").Node;
        node.Position = new(10, 0, 0);
        node.TweenPath([new(13, 0, 0), new(13, 1, 0)], 0.4f)
            .From()
            .SetEase(Ease.Linear)
            .OnWaypoint(index => heard.Add($"{index} at {node.Position.X} {node.Position.Y}"));
        // The node stands on the last point at once and then walks back. The points are told in
        // walking order, and index 1 is the place where it stood before.
        Assert.Equal(new(13, 1, 0), node.Position);
        Frames(5);
        Assert.Equal(["0 at 13 0", "1 at 10 0"], heard);
    }

    [Fact]
    public void A_restarted_sequence_calls_again_and_a_killed_one_takes_its_parts_along()
    {
        Sequence sequence = Tweens
            .Sequence()
            .AppendCallback(() => heard.Add("call"))
            .Append(To(1f, 1f).OnKill(() => heard.Add("part killed")));
        sequence.OnPlay(() => heard.Add("play")).OnPause(() => heard.Add("pause"));
        Run(2);
        sequence.Pause();
        // Goes back to the beginning and plays again, so "play" and the callback at time 0 are
        // heard a second time.
        sequence.Restart();
        Run(1);
        sequence.Kill();
        Assert.Equal(["play", "call", "pause", "play", "call", "part killed"], heard);
    }

    [Fact]
    public void A_text_is_written_over_the_old_one_by_one_shown_character_a_step()
    {
        // Three characters are shown, one a frame. Tags do not count and are closed where the text
        // is cut. The first character takes two chars in a C# string and must not be split. The
        // rest of the old text keeps its own tags.
        Tweens.To(() => "<i>old</i>", heard.Add, "<b>𠀀b</b>c", 0.3f).SetEase(Ease.Linear);
        Frames(3);
        Assert.Equal(["<b>𠀀</b><i>ld</i>", "<b>𠀀b</b><i>d</i>", "<b>𠀀b</b>c"], heard);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Punches_and_shakes_leave_a_walking_object_where_it_went(bool areKilled)
    {
        SceneNode node = new SceneObject("hero").Node;
        Quaternion facing = node.LocalRotation = Quaternion.Euler(10, 80, 0);
        // The effects last 0.35 to 0.5 seconds, so each round starts new ones over those still
        // running and moves the node in between. An effect that put back a remembered position
        // would undo steps forward.
        for (int i = 0; i < 10; i++)
        {
            node.PunchScale(new(0.5f, 0.5f, 0.5f), 0.4f);
            node.PunchRotation(new(120, 0, 30), 0.35f);
            node.ShakeRotation(0.4f, new(0, 90, 90));
            node.ShakePosition(0.5f, Vector3.One);
            Frames(1);
            node.LocalPosition += Vector3.Forward;
        }
        // Shows that effects are still at work here, so the kill has something to take back.
        Assert.False(node.LocalScale.Near(Vector3.One));
        if (areKilled)
            node.KillTweens();
        else
            Frames(5);
        Assert.Equal(0f, Vector3.Distance(node.LocalPosition, Vector3.Forward * 10f), 1e-4f);
        Assert.Equal(0f, Vector3.Distance(node.LocalScale, Vector3.One), 1e-4f);
        Assert.Equal(0f, Quaternion.Angle(node.LocalRotation, facing), 0.1f);
    }

    [Fact]
    public void A_sequence_gives_tweens_with_a_speed_the_time_that_their_way_takes()
    {
        Tween AtTenASecond(float end) => To(end, 10f).SetSpeedBased().SetEase(Ease.Linear);
        // Prepend goes in front of the callback, so a pass leads from 0 to 4, calls, and goes on
        // to 1, in seven frames. How long the second part takes depends on where the first ends.
        // The way back passes the callback again at 4.
        Tweens
            .Sequence()
            .AppendCallback(() => heard.Add($"call {value}"))
            .Append(Tweens.Sequence().Append(AtTenASecond(1f)))
            .Prepend(AtTenASecond(4f))
            .SetLoops(2, LoopType.Yoyo)
            .OnComplete(() => heard.Add("end"));
        Assert.Equal([1f, 2f, 3f, 4f, 3f, 2f, 1f, 2f, 3f, 4f, 3f, 2f, 1f, 0f], Run(14));
        Assert.Equal(["call 4", "call 4", "end"], heard);
    }

    [Fact]
    public void A_sequence_goes_on_after_a_tween_with_a_speed_that_is_already_where_it_goes()
    {
        Tween AtTenASecond(float end) => To(end, 10f).SetSpeedBased();
        // The way from 0 to 0 takes no time, yet the callback behind it must follow in both
        // passes. A pass lasts 0.1 seconds, for the way from 0 to 1.
        Tweens
            .Sequence()
            .AppendCallback(() => heard.Add("before"))
            .Append(AtTenASecond(0f))
            .AppendCallback(() => heard.Add("after"))
            .Append(AtTenASecond(1f))
            .SetLoops(2)
            .OnComplete(() => heard.Add("end"));
        Frames(4);
        Assert.Equal("before after before after end", string.Join(" ", heard));
    }

    [Fact]
    public void Killing_the_tweens_of_an_object_takes_them_out_of_sequences()
    {
        SceneNode killed = new SceneObject("killed").Node;
        SceneNode other = new SceneObject("other").Node;
        Tweens.Sequence().Append(killed.TweenPositionX(1f, 1f).SetEase(Ease.Linear)).Join(other.TweenPositionX(1f, 1f));
        Frames(5);
        Assert.True(Tweens.IsTweening(killed));
        // Leaves this node at 0.5, while the sequence goes on and brings the other one to 1.
        Assert.Equal(1, killed.KillTweens());
        Assert.False(Tweens.IsTweening(killed));
        Frames(6);
        Assert.Equal((0.5f, 1f), (killed.Position.X, other.Position.X));
    }

    [Fact]
    public void Pausing_and_completing_the_tweens_of_an_object_reaches_the_sequences_that_move_it()
    {
        SceneNode node = new SceneObject("knight").Node;
        Sequence inner = Tweens.Sequence().Append(node.TweenPositionX(1f, 1f)).Append(node.TweenPositionY(1f, 1f));
        Tweens.Sequence().AppendInterval(1f).Append(inner).AppendCallback(() => heard.Add("end"));
        // The interval takes ten frames, so this is 0.4 seconds into the move along X, two
        // sequences deep.
        Frames(14);
        // The node has two moves, but the whole nest counts once.
        Assert.Equal(1, node.PauseTweens());
        Vector3 place = node.Position;
        Frames(5);
        Assert.Equal(place, node.Position);
        Assert.Equal(1, node.PlayTweens());
        Frames(1);
        Assert.NotEqual(place, node.Position);
        Assert.Equal(1, node.CompleteTweens());
        Assert.Equal(new(1, 1, 0), node.Position);
        Assert.Equal(["end"], heard);
    }

    [Fact]
    public void A_jump_that_loops_incrementally_hops_on_and_can_be_rewound()
    {
        SceneNode frog = new SceneObject("frog").Node;
        // Three frames are one and a half hops of 2: X = 3 at the top of the second, where Y = 1.
        // SetAutoKill(false) keeps the tween after its last hop, so that it can be rewound.
        Tween hops = frog.TweenJump(new(2, 0, 0), 1f, 1, 0.2f).SetLoops(3, LoopType.Incremental).SetAutoKill(false);
        Frames(3);
        Assert.True(frog.Position.Near(new(3, 1, 0)), frog.Position.ToString());
        Frames(4);
        Assert.True(frog.Position.Near(new(6, 0, 0)), frog.Position.ToString());
        hops.Rewind();
        Assert.True(frog.Position.Near(Vector3.Zero), frog.Position.ToString());
    }

    [Fact]
    public void Movements_that_add_up_end_at_their_sum_and_a_whole_turn_turns()
    {
        SceneNode node = new SceneObject("mover").Node;
        node.TweenBlendableLocalPosition(new(4, 0, 0), 0.4f);
        node.TweenBlendableLocalPosition(new(0, 2, 0), 0.2f);
        node.TweenLocalRotation(new(0, 360, 0), 0.4f, RotateMode.FastBeyond360).SetEase(Ease.Linear);
        Frames(2);
        // A turn of 360 degrees ends where it began, so the view halfway is what shows that the
        // node turned.
        Assert.Equal(180f, node.LocalEulerAngles.Y, 0.1f);
        Frames(3);
        Assert.True(Vector3.Distance(node.LocalPosition, new(4, 2, 0)) < 1e-4f);
        node.TweenPath([new(8, 2, 0), new(8, 6, 0)], 0.4f).SetEase(Ease.Linear);
        Frames(2);
        Assert.True(Vector3.Distance(node.Position, new(8, 2, 0)) < 1e-3f, node.Position.ToString());
        // The path is the one tween left; the three before it have ended.
        Assert.Equal(1, node.KillTweens());
    }

    [Fact]
    public void Routines_go_on_in_the_frame_after_what_they_wait_for_or_after_the_kill()
    {
        Tween tween = To(1f, 0.2f).SetDelay(0.2f).SetLoops(2);
        Tween endless = To(1f, 1f).SetLoops(-1);
        Waiter waiter = new SceneObject("Waiter").AddComponent<Waiter>();
        int start = Host.Clock.FrameCount;
        // The delay ends in frame 2, position 0.1 is reached in frame 3, and the passes end in
        // frames 4 and 6. Each routine goes on one frame later, hence 3, 4, 5 and 7.
        object[] waits =
        [
            tween.WaitForStart(),
            tween.WaitForPosition(0.1f),
            tween.WaitForLoops(1),
            tween.WaitForCompletion(),
            endless.WaitForCompletion(),
        ];
        int[] ends = new int[waits.Length];
        // The index is a parameter so that each routine keeps its own; captured from the loop, it
        // would be one variable shared by all.
        System.Collections.IEnumerator Wait(int i)
        {
            yield return waits[i];
            ends[i] = Host.Clock.FrameCount - start;
        }
        for (int i = 0; i < waits.Length; i++)
            waiter.StartRoutine(Wait(i));

        Frames(9);
        // An endless tween does not complete, so this kill after frame 9 is what lets its routine
        // go on, in frame 10.
        endless.Kill();
        Frames(1);

        Assert.Equal([3, 4, 5, 7, 10], ends);
    }

    private sealed class Waiter : ScriptComponent;
}
