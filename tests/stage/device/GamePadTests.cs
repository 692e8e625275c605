/*
 * Checks how input from game pads is merged across pads and how a pad stands in for the mouse. The
 * tests feed raw events into the host's input state, and a frame must pass before Input shows
 * them. Key codes exist for each pad and for any pad, and the south button and the left stick also
 * drive the mouse button and the pointer. Several tests guard the handover between pad and mouse,
 * where one device must not release or move what the other holds.
 */
using Stage.UI;

namespace Stage.Tests;

public sealed class GamePadTests : UiTest
{
    private InputState In => Host.Input;

    /// <summary>
    /// Lists the held pad keys in the order of their values. Codes below PadSouth are left out.
    /// </summary>
    private static string Held() =>
        string.Join(
            ' ',
            Enum.GetValues<KeyCode>().Where(key => key >= KeyCode.PadSouth && Input.GetKey(key)).Select(key => $"{key}")
        );

    [Fact]
    public void A_button_of_any_pad_is_held_until_no_pad_holds_it()
    {
        In.FeedPad(0, "first");
        In.FeedPad(1, "second");
        In.FeedKey(KeyCode.Pad1West, true);
        In.FeedKey(KeyCode.Pad2West, true);
        In.FeedPadAxis(1, PadAxis.LeftX, -1f);
        Frames(1);
        Assert.Equal(
            ("PadWest Pad1West Pad2West", -1f, -1f),
            (Held(), Input.GetAxis("Horizontal"), Input.GetAxis("Pad 2 Left X"))
        );
        // An empty name unplugs the pad. Its button and stick must fall back to rest, while the
        // button for any pad stays held through the first pad.
        In.FeedPad(1, "");
        Frames(1);
        Assert.Equal(("PadWest Pad1West", 0f), (Held(), Input.GetAxis("Pad Left X")));
        Assert.Equal(["first"], Input.PadNames);
        In.FeedPadAxis(0, PadAxis.LeftX, 1f);
        Frames(1);
        // Lets go of everything at once, including the stick that was just pushed fully to the
        // right.
        In.FeedRelease();
        Frames(1);
        Assert.Equal(("", 0f), (Held(), Input.GetAxisRaw("Horizontal")));
    }

    /// <summary>
    /// The pad button presses the mouse button over the UI button. Losing the pad ends that press,
    /// but it must not count as the release that completes a click.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_pad_that_is_taken_away_clicks_on_nothing(bool isUnplugged)
    {
        int clicks = 0;
        Box<Image>("button", null, 0, 0, 200, 200).Owner.AddComponent<Button>().OnClick.AddListener(() => clicks++);
        In.FeedPad(0, "pad");
        In.FeedMousePosition(new(50, 50));
        In.FeedKey(KeyCode.PadSouth, true);
        Frames(2);
        if (isUnplugged)
            In.FeedPad(0, "");
        else
            In.FeedRelease();
        Frames(3);
        Assert.Equal((0, "", false), (clicks, Held(), Input.GetMouseButton(0)));
    }

    [Fact]
    public void A_pad_that_has_not_moved_yet_presses_in_the_middle()
    {
        In.FeedKey(KeyCode.PadSouth, true);
        Frames(1);
        // No pointer position was ever fed, so the touch must start at the centre of the screen.
        Assert.Equal(Screen.Resolution / 2f, Assert.Single(Input.Touches).Position);
    }

    [Fact]
    public void Two_pads_and_the_mouse_do_not_let_go_for_each_other()
    {
        void Tap(KeyCode button)
        {
            In.FeedKey(button, true);
            Frames(1);
            In.FeedKey(button, false);
            Frames(1);
        }
        In.FeedPad(0, "first");
        In.FeedPad(1, "second");
        In.FeedKey(KeyCode.Pad2South, true);
        Frames(1);
        Tap(KeyCode.Pad1South);
        // The tap released only the first pad's button, and the second still holds the mouse
        // button down.
        Assert.True(Input.GetMouseButton(0));
        Input.ResetInputAxes();
        In.FeedPad(1, "");
        Frames(2);
        Assert.Empty(Input.Touches);
        In.FeedMouseButton(0, true);
        Frames(1);
        Tap(KeyCode.Pad1South);
        // The mouse itself is holding the button now, so the pad's release must not end it.
        Assert.True(Input.GetMouseButton(0));
    }

    [Fact]
    public void A_worn_stick_leaves_the_mouse_to_the_hand_that_moves_it()
    {
        void Play(float x, float y)
        {
            In.FeedPadAxis(0, PadAxis.LeftX, x);
            In.FeedPadAxis(0, PadAxis.RightY, y);
            Frames(1);
        }
        Play(0.4f, 0.4f);
        In.FeedMousePosition(new(500, 500));
        // The stick rests near 0.4 and only trembles, so it must not take the pointer away from
        // the mouse.
        Play(0.42f, 0.38f);
        Assert.Equal((new Vector3(500, 500, 0), Vector2.Zero), (Input.MousePosition, Input.MouseScrollDelta));
        // A real push gives the pointer to the stick. After that even 0.4 keeps moving it, as the
        // next steps show.
        Play(0.9f, 0f);
        Play(0.4f, 0f);
        float before = Input.MousePosition.X;
        Play(0.4f, 0f);
        Assert.InRange(Input.MousePosition.X, before + 0.1f, 600f);
        Host.Clock.Step = 3f; // a scene was loaded
        Play(0.4f, 0f);
        // Such a long frame must not fling the pointer across the screen, so the upper bound stays
        // the same.
        Assert.InRange(Input.MousePosition.X, before + 0.1f, 600f);
        Cursor.LockState = CursorLock.Locked; // the mouse turns the camera, and the stick the hero
        Play(0.9f, 0f);
        Assert.Equal(0f, Input.GetAxis("Mouse X"));
    }

    /// <summary>
    /// The second row agrees with a dead zone of 0.2 stretched back to the full range: (0.6 - 0.2)
    /// / 0.8 = 0.5. In the third the length is 1.27, which is cut to 1 and leaves 0.9 / 1.27 =
    /// 0.707 on each axis.
    /// </summary>
    [Theory]
    [InlineData(0.15f, 0f, 0f)] // a stick at rest
    [InlineData(0.6f, 0f, 0.5f)]
    [InlineData(0.9f, 0.9f, 0.707f)] // some sticks reach into the corners
    public void A_stick_reads_from_zero_to_one_in_every_direction(float x, float y, float expected)
    {
        In.FeedPadAxis(0, PadAxis.RightX, x);
        In.FeedPadAxis(0, PadAxis.RightY, y);
        Frames(1);
        Assert.Equal(expected, Input.GetAxis("Pad Right X"), 0.001f);
    }

    [Fact]
    public void A_pad_points_and_clicks_until_the_game_takes_it()
    {
        int clicks = 0;
        Box<Image>("button", null, 840, 260, 200, 200).Owner.AddComponent<Button>().OnClick.AddListener(() => clicks++);
        float turned = 0f;
        // The scroll delta belongs to a single frame, so it has to be summed at the end of each
        // one.
        Host.FrameEnded += () => turned += Input.MouseScrollDelta.Y;
        // The stick must carry the pointer onto the button within 0.3 seconds before the key is
        // pressed. The right stick then scrolls down for one second at full tilt, which makes
        // about -12 notches.
        InputReplay replay = InputReplay.Parse(["0 stick 1,0 0.3 left", "0 key PadSouth", "0 stick 0,-1 1 right"]);
        while (!replay.IsDone)
        {
            // Feeds the events before the frame runs, so that this frame already sees them.
            replay.Step();
            Frames(1);
        }
        Frames(2);
        Assert.Equal(1, clicks);
        Assert.Equal(-12f, turned, 0.5f); // notches a second
        // From here the pad no longer acts as a mouse: the stick leaves the pointer alone, and the
        // south button counts only as Submit.
        Input.PadAsMouse = false;
        Vector3 before = Input.MousePosition;
        In.FeedPadAxis(0, PadAxis.LeftX, 1f);
        In.FeedKey(KeyCode.PadSouth, true);
        Frames(2);
        Assert.Equal((before, false, true), (Input.MousePosition, Input.GetMouseButton(0), Input.GetButton("Submit")));
    }
}
