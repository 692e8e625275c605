/*
 * Feeds made-up touches and keys to on-screen sticks and pads and compares what they tell and
 * move. Add builds one control named "control" and sends its events to heard, whose strings the
 * tests compare in order; the same name is the key by which TouchHub's static calls reach the
 * control. Finger feeds one touch event and runs one frame, so each call stands for a frame of
 * play. Where a test sets no step of its own, the expected distances fit a frame of 0.02 seconds.
 */
using Stage.UI;
using Touching;

namespace Stage.Tests;

public sealed class TouchControlTests : UiTest
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so this list starts empty each
    /// time.
    /// </summary>
    private readonly List<string> heard = [];

    /// <summary>A control of 200 × 200 around (200, 200).</summary>
    private T Add<T>()
        where T : TouchControl
    {
        T control = Box<Image>("control", null, 100, 100, 200, 200).Owner.AddComponent<T>();
        control.OnMoveStart.AddListener(() => heard.Add("start"));
        control.OnMove.AddListener(value => heard.Add(value.ToString()));
        control.OnMoveEnd.AddListener(() => heard.Add("end"));
        // The thumb's box begins 80 in from the control's corner and is 40 wide, so its centre
        // starts on the control's, at (200, 200).
        if (control is TouchStick stick)
            stick.Thumb = (RectNode)Box("thumb", control.Owner, 80, 80, 40, 40).Node;
        return control;
    }

    /// <summary>
    /// A held finger needs no further events: it stays down while Frames runs or another id is fed.
    /// </summary>
    private void Finger(int id, float x, float y, TouchPhase phase)
    {
        Host.Input.FeedTouch(id, new(x, y), phase);
        Frames(1);
    }

    [Fact]
    public void A_stick_moves_each_frame_while_held_and_no_further_than_its_radius()
    {
        TouchStick stick = Add<TouchStick>();
        stick.OnUp.AddListener(() => heard.Add("up"));
        // The radius is 100, half the control's width. At x 250 the finger is 50 off the centre,
        // which gives 0.50; at y 700 it is 500 off and is cut to 1.00, with the thumb at 300.
        Finger(1, 250, 200, TouchPhase.Began);
        Finger(1, 200, 700, TouchPhase.Moved);
        // The second finger is not taken, but its two events run two frames, which bring the two
        // repeated (0.00, 1.00) after "up".
        Finger(2, 150, 200, TouchPhase.Began);
        Finger(2, 150, 200, TouchPhase.Ended);
        Assert.Equal(new Vector2(200, 300), WorldRect(stick.Thumb!.Owner).Center);
        Assert.Equal(1f, TouchHub.GetAxis("Vertical"));
        Finger(1, 200, 700, TouchPhase.Ended);
        Assert.Equal(["start", "(0.50, 0.00)", "(0.00, 1.00)", "up", "(0.00, 1.00)", "(0.00, 1.00)", "end"], heard);
        Assert.Equal(new Vector2(200, 200), WorldRect(stick.Thumb.Owner).Center);
    }

    [Fact]
    public void A_floating_stick_comes_to_the_finger_and_goes_home_when_it_is_switched_off()
    {
        TouchStick stick = Add<TouchStick>();
        (stick.Ring, stick.Floating) = ((RectNode)Box("ring", stick.Owner, 50, 50, 100, 100).Node, true);
        // The ring comes to the finger, so the touch itself gives zero. Its radius is 50, so 25
        // further on gives 0.50.
        Finger(1, 120, 120, TouchPhase.Began);
        Finger(1, 145, 120, TouchPhase.Moved);
        // Switching off ends the hold, so the next move is not heard although the finger is still
        // down.
        TouchHub.SetActivated("control", false);
        Finger(1, 160, 120, TouchPhase.Moved);
        Assert.Equal(["start", "(0.00, 0.00)", "(0.50, 0.00)", "end"], heard);
        Assert.Equal(new Vector2(200, 200), WorldRect(stick.Ring.Owner).Center);
    }

    [Fact]
    public void A_control_keeps_its_name_when_the_hub_is_destroyed()
    {
        TouchPad pad = Add<TouchPad>();
        StageObject.Destroy(TouchHub.Instance.Owner);
        // The destruction gets a frame to take effect; the static call after it must still reach
        // the pad by its name.
        Frames(1);
        TouchHub.SetSwipeIn("control", true);
        Assert.True(pad.SwipeIn);
    }

    [Fact]
    public void A_pad_hears_a_flick_that_moves_only_as_it_lifts()
    {
        Add<TouchPad>();
        Finger(1, 150, 200, TouchPhase.Began);
        // The whole way comes with the Ended event, so the 40 units have to be told before "end".
        Finger(1, 190, 200, TouchPhase.Ended);
        Assert.Equal(["start", "(40.00, 0.00)", "end"], heard);
    }

    [Theory]
    [InlineData(0.01f)]
    [InlineData(0.1f)]
    public void A_stroked_pad_glides_as_far_at_every_frame_rate(float step)
    {
        TouchPad pad = Add<TouchPad>();
        pad.Inertia = new(0.5f, 0.5f);
        float way = 0f;
        pad.OnMove.AddListener(value => way += value.X);
        // The finger goes 2 units a frame at a step of 0.01 and 20 at 0.1, and is at 270 after 0.8
        // seconds either way.
        Host.Clock.Step = step;
        Finger(1, 110, 200, TouchPhase.Began);
        for (int frame = 1; frame <= 0.8f / step; frame++)
            Finger(1, 110 + frame * 200 * step, 200, TouchPhase.Moved);
        // From here only the glide counts: the finger lifts where it already is and adds no way of
        // its own.
        way = 0f;
        Finger(1, 270, 200, TouchPhase.Ended);
        // Three seconds are six times the inertia, enough for the glide to run out. "end" must
        // come after its last move, not at the lift.
        Frames((int)(3f / step));
        Assert.Equal(200f * 0.5f, way, 4f); // 200 units a second, for the time of the inertia
        Assert.Equal("end", heard[^1]);
    }

    [Fact]
    public void A_stick_that_keeps_its_place_walks_an_object_on_until_it_is_released()
    {
        TouchStick stick = Add<TouchStick>();
        (stick.KeepsPlace, stick.EnableY, stick.Speed) = (true, false, new(2f, 2f));
        stick.MovedObject = new SceneObject("walker").Node;
        stick.TurnedObject = new SceneObject("dial").Node;
        new SceneObject { Tag = "MainCamera" }
            .AddComponent<Camera>()
            .Node.EulerAngles = new(30f, 90f, 0f);
        Finger(1, 290, 200, TouchPhase.Began);
        // The place of the lift still counts, so the stick stays at full deflection with no finger
        // down. With the 48 frames that follow this makes about one second at speed 2: 2 units of
        // way and 2 degrees of turn.
        Finger(1, 300, 200, TouchPhase.Ended);
        Frames(48);
        Assert.Equal(new Vector2(300, 200), WorldRect(stick.Thumb!.Owner).Center);
        TouchHub.Release("control");
        // If the release did not stop the motion, these frames would add 0.4, more than the
        // tolerance of 0.1.
        Frames(10);
        Assert.Equal(new Vector2(200, 200), WorldRect(stick.Thumb.Owner).Center);
        Assert.Equal(-2f, stick.MovedObject.Position.Z, 0.1f); // right of the camera, which looks along x
        Assert.Equal(2f, stick.TurnedObject.EulerAngles.Y, 0.1f);
    }

    [Fact]
    public void A_character_that_a_stick_moves_stops_at_a_wall()
    {
        TouchStick stick = Add<TouchStick>();
        stick.Speed = new(5f, 5f);
        stick.MovedObject = new SceneObject("hero", typeof(CharacterController)).Node;
        // The near face is at x = 2.5. At a deflection of 0.9 the hero would get about 4.5 units
        // far without the wall, whose height lets him still meet it while he falls.
        SceneObject wall = new("wall", typeof(BoxCollider));
        (wall.Node.Position, wall.Node.LocalScale) = (new(3, 0, 0), new(1, 1000, 10));
        Finger(1, 290, 200, TouchPhase.Began);
        Frames(50);
        Assert.Equal(2f, stick.MovedObject.Position.X, 0.1f); // the wall is half a metre thick on this side, and so is the hero
        Assert.True(stick.MovedObject.Position.Y < -1f, "the hero does not fall");
    }

    [Fact]
    public void A_pad_tilts_a_view_up_to_the_zenith_and_no_further()
    {
        TouchPad pad = Add<TouchPad>();
        pad.TurnedObject = new SceneObject("view").Node;
        // One unit of way turns one degree, so 30 across give a yaw of 30. The 180 upward are cut
        // to 85 degrees, which reads as 360 - 85 = 275.
        Finger(1, 150, 110, TouchPhase.Began);
        Finger(1, 180, 290, TouchPhase.Moved);
        Assert.True(
            Vector3.Distance(new(275, 30, 0), pad.TurnedObject.EulerAngles) < 0.1f,
            $"{pad.TurnedObject.EulerAngles}"
        );
    }

    [Fact]
    public void A_touched_stick_shows_its_tint()
    {
        TouchStick stick = Add<TouchStick>();
        stick.TouchTint = Color.Red;
        Finger(1, 200, 200, TouchPhase.Began);
        Frames(10);
        Assert.Equal(Color.Red, stick.GetComponent<Image>()!.Renderer.Tint);
        Finger(1, 200, 200, TouchPhase.Ended);
        Frames(10);
        Assert.Equal(Color.White, stick.GetComponent<Image>()!.Renderer.Tint);
    }

    [Fact]
    public void Keys_move_a_stick_that_follows_them()
    {
        Add<TouchStick>().FollowsKeys = true;
        Host.Input.FeedKey(KeyCode.A, true);
        Frames(1);
        Host.Input.FeedKey(KeyCode.A, false);
        // The first of these frames brings "end" with no zero move before it; the second must add
        // nothing.
        Frames(2);
        Assert.Equal(["start", "(-1.00, 0.00)", "end"], heard);
    }

    [Theory]
    [InlineData(150, false, "start (10.00, 0.00) (0.00, 0.00) end")]
    [InlineData(50, false, "")]
    [InlineData(50, true, "start (10.00, 0.00) (0.00, 0.00) end")]
    public void A_hidden_pad_tells_each_frames_way_of_a_finger_that_it_takes(
        float landsAt,
        bool swipeIn,
        string expected
    )
    {
        TouchPad pad = Add<TouchPad>();
        (pad.SwipeIn, pad.Visible) = (swipeIn, false);
        // The pad begins at x = 100, so a finger that lands at 50 is outside. With SwipeIn it is
        // taken at 150, and the 100 units it came before that are not told.
        Finger(1, landsAt, 200, TouchPhase.Began);
        Finger(1, 150, 200, TouchPhase.Moved);
        Finger(1, 160, 200, TouchPhase.Moved);
        // Once the finger has moved, a frame at rest is told as zero. Before that it is not, so
        // the Moved event at 150 leaves no value.
        Frames(1);
        Finger(1, 160, 200, TouchPhase.Ended);
        Assert.Equal(expected, string.Join(' ', heard));
    }

    [Fact]
    public void A_following_camera_makes_up_two_thirds_of_its_way_within_its_lag_and_looks_at_the_target()
    {
        TouchStick stick = Add<TouchStick>();
        SceneNode camera = new SceneObject("camera").Node;
        SceneNode target = new SceneObject("target").Node;
        stick.FollowCamera = camera;
        stick.FollowTarget = target;
        stick.FollowLag = 0.2f;
        (camera.Position, target.Position) = (stick.FollowOffset, new(10, 0, 0));
        // Ten frames of 0.02 seconds are one lag, in which an exponential approach covers 1 - 1/e
        // of the 10 units: 6.32.
        Frames(10);
        Assert.Equal(6.32f, camera.Position.X, 0.01f);
        Assert.Equal(1f, Vector3.Dot(camera.Forward, (target.Position - camera.Position).Normalized), 0.001f);
    }

    [Fact]
    public void A_faint_control_is_as_faint_when_it_shows_again()
    {
        TouchStick stick = Add<TouchStick>();
        CanvasGroup group = stick.Owner.AddComponent<CanvasGroup>();
        group.Alpha = 0.5f;
        // Hiding overwrites the group's alpha with 0, so the 0.5 has to be remembered and put
        // back, and switching the object off and on must not disturb it.
        stick.Visible = false;
        Assert.Equal(0f, group.Alpha);
        stick.Visible = true;
        stick.Owner.SetActive(false);
        stick.Owner.SetActive(true);
        Assert.Equal(0.5f, group.Alpha);
    }
}
