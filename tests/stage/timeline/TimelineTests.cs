/*
 * Checks how a Director plays the clips of a Timeline: the order of notices, pauses, jumps, loops,
 * delays, bindings and fades, and what the packer says about bad tracks. A test builds a director
 * in code with Direct or instantiates the packed scene, then moves the host on in frames of 0.25
 * seconds, on which the expected values rest. NotingClip makes a behaviour that writes its notices
 * into the shared Probe.Heard. After runs frames and takes what was heard since the last take, so
 * older notices must be taken first where they would disturb a comparison.
 */
using Packer;
using Stage.Content;
using Stage.Timelines;

namespace Stage.Tests;

public sealed class TimelineTests() : HostTest(Packed.Value, step: 0.25f)
{
    /// <summary>
    /// Packed once, when first asked for, and shared by the tests. Slide moves X from 0 to 4 in one
    /// second; Flight shows it on the door from 0.5 to 1.5 and ends at 2. After n frames of a new
    /// scene the time is n * 0.25, and within the shot the door stands at 4 * (time - 0.5).
    /// </summary>
    private static readonly Lazy<string> Packed = new(() =>
        PackedContent.OfTexts(
            (
                "Slide.asset.json",
                """{ "class": "AnimationClip", "Length": 1, "Poses": [{ "Time": 0, "Ease": "Linear", "Move": { "": [0, 0, 0] } }, { "Time": 1, "Move": { "": [4, 0, 0] } }] }"""
            ),
            (
                "Flight.asset.json",
                """
                { "class": "Timeline", "Tracks": [
                  { "Target": "@door", "Clips": [{ "Start": 0.5, "Duration": 1, "class": "AnimationShot", "Clip": "Slide" }] },
                  { "Clips": [{ "Duration": 2, "class": "NotingClip", "Name": "@mail", "Eye": "@door" }] } ] }
                """
            ),
            (
                "Scene.template.json",
                """
                { "Director": { "Timeline": "Flight", "PlayOnWake": true, "Bindings": [["door", "#Door"]] }, "children": [{ "name": "Door", "Camera": {} }] }
                """
            )
        )
    );

    /// <summary>
    /// Play builds and starts the clips at once, so the probe holds those notices before a frame
    /// has run.
    /// </summary>
    private static Director Direct(params NotingClip[] clips)
    {
        Director director = new SceneObject().AddComponent<Director>();
        director.Timeline = new() { Tracks = [new() { Clips = [.. clips] }] };
        director.Play();
        return director;
    }

    private static NotingClip Clip(string name, double start, double duration, Action<Director>? inFrame = null) =>
        new()
        {
            Name = name,
            Start = start,
            Duration = duration,
            InFrame = inFrame,
        };

    private string After(int frames)
    {
        Frames(frames);
        return Probe.Take();
    }

    [Fact]
    public void Notices_come_in_order_through_a_pause_to_the_end_and_again_in_the_next_run()
    {
        // Given as b, a, blink, but heard by start time. Blink lasts 0.01 seconds and fits between
        // two frames.
        Director director = Direct(Clip("b", 0.5, 0.5), Clip("a", 0, 0.5), Clip("blink", 0.6, 0.01));
        for (int run = 0; run < 2; run++)
        {
            Assert.Equal(
                "a built, b built, blink built, a started, b started, blink started, b paused, blink paused",
                After(0)
            );
            // The frames are at 0.25 and 0.5; a ends at 0.5 and hears its pause before b begins
            // there.
            Assert.Equal("a played, a frame, a paused, b played, b frame", After(2));
            director.Pause();
            Assert.Equal(("b paused", 0.5), (After(3), director.Time));
            director.Play();
            // This frame goes from 0.5 to 0.75 and passes over blink, which still gets one frame
            // between its play and its pause.
            Assert.Equal("b played, b frame, blink played, blink frame, blink paused", After(1));
            Assert.Equal(("b paused", 1), (After(1), director.Time));
            // The last clip ended at time 1, but the stop comes one frame later and sets the time
            // back to 0.
            Assert.Equal(
                ("a stopped, b stopped, blink stopped", 0, DirectorState.Paused),
                (After(1), director.Time, director.State)
            );
            director.Play();
        }
    }

    [Fact]
    public void A_paused_director_resumes_without_its_delay()
    {
        Director director = new SceneObject().AddComponent<Director>();
        (director.Timeline, director.Delay) = (new() { Tracks = [new() { Clips = [Clip("a", 0, 5)] }] }, 0.5f);
        director.Play();
        Assert.Equal(DirectorState.Delayed, director.State);
        // One second outlasts the delay of 0.5, so the pause falls into playing.
        Frames(4);
        director.Pause();
        director.Play();
        Assert.Equal(DirectorState.Playing, director.State);
    }

    /// <summary>
    /// Both clips are due in the first frame, a before b. Stopping, destroying or pausing within
    /// a's frame keeps b from playing; an exception does not, and b still gets its turn.
    /// </summary>
    [Theory]
    [InlineData("stop", "a played, a frame, a paused, a stopped, b stopped")]
    [InlineData("destroy", "a played, a frame, a paused, a stopped, b stopped")]
    [InlineData("pause", "a played, a frame, a paused")]
    [InlineData("throw", "a played, a frame, b played, b frame, b paused")]
    public void A_notice_may_interrupt_the_director(string deed, string heard)
    {
        Direct(
            Clip(
                "a",
                0,
                5,
                director =>
                {
                    if (deed == "stop")
                        director.Stop();
                    else if (deed == "destroy")
                        StageObject.DestroyNow(director.Owner);
                    else if (deed == "pause")
                        director.Pause();
                    else
                        throw new InvalidOperationException("on purpose");
                }
            ),
            Clip("b", 0, 0.1)
        );
        // Drops the notices of building and starting.
        Probe.Take();
        Assert.Equal(heard, After(1));
    }

    [Fact]
    public void A_jump_skips_clips_and_a_loop_plays_them_again_after_a_delay()
    {
        Director director = Direct(Clip("a", 0.1, 0.1), Clip("b", 1, 0.1));
        director.Stop();
        director.Loop = true;
        director.Delay = 0.6f;
        // Starting here leaves out a, at 0.1 to 0.2, in the first pass: b is heard, then a and b
        // in the next.
        director.Time = 0.5;
        director.Play();
        // Two frames make 0.5 seconds, still short of the delay of 0.6.
        Frames(2);
        Assert.Equal(DirectorState.Delayed, director.State);
        Assert.Equal(["b frame", "a frame", "b frame"], After(7).Split(", ").Where(notice => notice.EndsWith("frame")));
    }

    [Fact]
    public void Each_copy_of_a_packed_cut_scene_animates_its_own_bindings_and_holds_the_pose_when_paused()
    {
        SceneObject template = PackagedResources.Load<SceneObject>("Scene")!;
        SceneObject[] scenes = [StageObject.Instantiate(template), StageObject.Instantiate(template)];
        // The new name shows which copy a clip sees through its bound Eye. Its Name is a plain
        // string and keeps the "@".
        scenes[1].Node.GetChild(0).Name = "Gate";
        Assert.Contains("@mail sees Door, @mail frame, @mail played, @mail sees Gate", After(1));
        // Four frames in all lead to time 1, halfway through the shot, so the paused door holds at
        // 2 while the other goes on to 4.
        Frames(3);
        scenes[1].GetComponent<Director>()!.Pause();
        Frames(10);
        Assert.Equal([4f, 2f], scenes.Select(scene => scene.Node.GetChild(0).LocalPosition.X));
    }

    /// <summary>
    /// Five frames lead to 1.25 and the next to 1.5, the end of the shot; three lead to 0.75, and
    /// the jump to 1.6 lands behind it. The last pose, 4, must appear although no frame after the
    /// pause falls within the shot.
    /// </summary>
    [Theory]
    [InlineData(5, null)] // The first frame after the pause is beyond the shot.
    [InlineData(3, 1.6)]
    public void A_shot_that_is_left_during_a_pause_shows_its_last_pose_and_lets_go(int frames, double? jumpTo)
    {
        Director director = StageObject.Instantiate(PackagedResources.Load<Director>("Scene")!);
        SceneNode door = director.Node.GetChild(0);
        Frames(frames);
        director.Pause();
        if (jumpTo is { } time)
            director.Time = time;
        director.Play();
        Frames(1);
        Assert.Equal(4f, door.LocalPosition.X);
        // If the shot still held the door, the next frame would write 4 again.
        door.LocalPosition = Vector3.Zero;
        Frames(1);
        Assert.Equal(0f, door.LocalPosition.X);
    }

    /// <summary>
    /// In the third case the second jump goes back to 0.1 and the frame after it is at 0.35, before
    /// the shot, so the door stays at 0.
    /// </summary>
    [Theory]
    [InlineData(4, 2.0)] // the end of the timeline
    [InlineData(4, 1.6)]
    [InlineData(0, 2.0, 0.1)]
    public void A_jump_over_a_shot_shows_its_last_pose(float expected, params double[] jumps)
    {
        Director director = StageObject.Instantiate(PackagedResources.Load<Director>("Scene")!);
        SceneNode door = director.Node.GetChild(0);
        // The first run jumps while the director plays since waking, the second while it is
        // stopped.
        for (int run = 0; run < 2; run++)
        {
            foreach (double time in jumps)
                director.Time = time;
            director.Play(); // The second run begins at that time.
            Frames(1);
            Assert.Equal(expected, door.LocalPosition.X);
            director.Stop();
            door.LocalPosition = Vector3.Zero;
        }
    }

    [Fact]
    public void A_jump_does_not_repeat_a_shot_that_has_played()
    {
        Director director = StageObject.Instantiate(PackagedResources.Load<Director>("Scene")!);
        SceneNode door = director.Node.GetChild(0);
        Frames(7);
        Assert.Equal(4f, door.LocalPosition.X);
        door.LocalPosition = Vector3.Zero; // somebody shuts it
        director.Time = director.Duration;
        Frames(2);
        Assert.Equal(0f, door.LocalPosition.X);
    }

    [Fact]
    public void A_name_that_is_not_bound_is_reported()
    {
        Director director = StageObject.Instantiate(PackagedResources.Load<Director>("Scene")!);
        director.Stop();
        director.Bindings = [new() { Name = "dor", Object = director.Owner }];
        List<string> hints = [];
        // Listening just around Play keeps out hints from the run that began on waking.
        DebugLog.Hinted += hints.Add;
        director.Play();
        DebugLog.Hinted -= hints.Add;
        Assert.Equal(2, hints.Count(hint => hint.Contains("\"@door\""))); // the track's target and a clip's field
    }

    [Fact]
    public void A_shot_fades_in_and_out_at_its_own_speed()
    {
        AnimationShot shot = new()
        {
            Clip = PackagedResources.Load<AnimationClip>("Slide"),
            Duration = 2,
            Speed = 0.5f,
            FadeIn = 0.5f,
            FadeOut = 1,
        };
        Director director = new SceneObject().AddComponent<Director>();
        director.Timeline = new() { Tracks = [new() { Clips = [shot] }] };
        director.Play();
        // At half speed X grows by 0.5 a frame. Time 0.25 is halfway into the fade in, hence 0.5 *
        // 0.5. The fade out lasts from 1 to 2, so time 1.25 gives 2.5 * 0.75 and 1.5 gives 3 *
        // 0.5.
        foreach (float expected in new[] { 0.5f * 0.5f, 1, 1.5f, 2, 2.5f * 0.75f, 3 * 0.5f })
        {
            Frames(1);
            Assert.Equal(expected, director.Node.LocalPosition.X, 0.001f);
        }
    }

    [Fact]
    public void The_time_of_a_loop_never_returns_to_zero_which_would_read_as_its_end()
    {
        Director director = Direct(Clip("a", 0, 0.5));
        director.Loop = true;
        // Two frames end exactly on the length of 0.5, where the loop wraps.
        Frames(2);
        Assert.InRange(director.Time, double.Epsilon, 0.001);
    }

    [Theory]
    [InlineData("""{ "Target": "hero" }""", "as in \"@hero\"")]
    [InlineData("""{ "Clips": [{ "Start": 1 }] }""", "names its \"class\"")]
    [InlineData("""{ "Clips": [{ "class": "NotingClip", "Duration": -1 }] }""", "cannot be negative")]
    [InlineData(
        """{ "class": "NotingTrack", "Clips": [{ "class": "AnimationShot" }] }""",
        "takes clips of the class NotingClip"
    )]
    public void The_packer_names_what_is_wrong_with_a_track(string track, string message)
    {
        WholeFile.Write(
            Folder + "/source/Bad.asset.json",
            $$"""{ "class": "Timeline", "Tracks": [{{"\n" + track}}] }"""
        );
        string errors = string.Join('\n', ContentPacker.Pack([Folder + "/source"], Folder + "/out"));
        Assert.StartsWith("Bad.asset.json(2)", errors);
        Assert.Contains(message, errors);
    }
}

/// <summary>
/// Accepts one class of clip, so the packer must refuse the AnimationShot that a test puts on it.
/// </summary>
public sealed class NotingTrack : TimelineTrack
{
    public override Type ClipClass => typeof(NotingClip);
}

public sealed class NotingClip : TimelineClip
{
    public string Name = "";
    public Camera? Eye;
    internal Action<Director>? InFrame;

    protected override ClipBehaviour CreateBehaviour(Director director) => new Noting(this);

    private sealed class Noting(NotingClip clip) : ClipBehaviour
    {
        protected override void WhenBuilt() => Note("built");

        protected override void WhenGraphStarted() => Note("started");

        protected override void WhenPlayed() => Note("played");

        protected override void EachFrame(double time)
        {
            if (clip.Eye != null)
                Note("sees " + clip.Eye.Name);
            Note("frame");
            // Comes after the notice, so "frame" is heard even if the action throws or stops the
            // director.
            clip.InFrame?.Invoke(Director);
        }

        protected override void WhenPaused() => Note("paused");

        protected override void WhenGraphStopped() => Note("stopped");

        private void Note(string notice) => Probe.Heard.Add($"{clip.Name} {notice}");
    }
}
