/*
 * Plays scripted finger, mouse and key input through the host and compares the gestures that
 * TouchManager raises with an expected list. The constructor builds the scene and hooks the
 * manager's static events to one list, so whatever Perform or a direct feed sets off lands there
 * in order. Perform only appends to that list and then renders all of it, so a test can act
 * between two calls and still see the whole history in the second result.
 */
using System.Globalization;
using Stage.UI;
using Touching;
using Touching.Gestures;

namespace Stage.Tests;

/// <summary>The screen has a UI image around (1100, 600) and a box in its middle. A frame takes 0.02 seconds.</summary>
public sealed class GestureTests : UiTest
{
    /// <summary>
    /// Down events stay in here although Perform leaves them out of its result, so the last entry
    /// can be one.
    /// </summary>
    private readonly List<Gesture> heard = [];

    public GestureTests()
    {
        Box<Image>("panel", null, 1000, 500, 200, 200);
        // The box stays at the origin, five units in front of this camera, so a touch in the
        // middle of the screen, (640, 360), meets it.
        new SceneObject { Tag = "MainCamera" }
            .AddComponent<Camera>()
            .Node.Position = new(0, 0, -5);
        new SceneObject("box").AddComponent<BoxCollider>();
        Action<Gesture> keep = heard.Add;
        // The events have delegate types of their own, so an Action cannot be added directly: the
        // list's Add method is bound again to the type of the event at hand. This works only for
        // static events whose handler takes one Gesture.
        foreach (var gesture in typeof(TouchManager).GetEvents().Where(gesture => gesture.Name != "OnReady"))
            gesture.AddEventHandler(null, Delegate.CreateDelegate(gesture.EventHandlerType!, keep.Target, keep.Method));
        Frames(1);
    }

    /// <summary>
    /// Frames are separated by ";". In each, "a+X,Y" lands finger a, "a>X,Y" moves it, "a-X,Y" lifts it and "a!X,Y"
    /// cancels it; a bare number waits that many frames. Returns the gestures without repeats and without the down
    /// events.
    /// </summary>
    private string Perform(string script)
    {
        foreach (string frame in script.Split(';', StringSplitOptions.TrimEntries))
        {
            // A part that is not a whole number leaves wait at 0, and the Math.Max below turns
            // that into one frame for its moves.
            if (!int.TryParse(frame, out int wait))
                foreach (string move in frame.Split(' '))
                {
                    // In "a>90,50" the finger is at index 0, the sign at 1 and the position from 2
                    // on. The invariant culture keeps the decimal point independent of the
                    // machine.
                    float[] at = Array.ConvertAll(
                        move[2..].Split(','),
                        text => float.Parse(text, CultureInfo.InvariantCulture)
                    );
                    TouchPhase[] phases = [TouchPhase.Began, TouchPhase.Moved, TouchPhase.Ended, TouchPhase.Canceled];
                    // The signs stand in the same order as the phases: "-" is at index 2, which is
                    // Ended. An unknown sign gives -1 and throws.
                    Host.Input.FeedTouch(move[0], new(at[0], at[1]), phases["+>-!".IndexOf(move[1])]);
                }
            Frames(Math.Max(wait, 1));
        }
        // The down events must go before repeats are joined, or one between two Drag events would
        // keep both in the result.
        List<string> names =
        [
            .. heard.Select(gesture => gesture.Type.ToString()).Where(name => !name.EndsWith("TouchDown")),
        ];
        // A name is dropped only if it equals the one just before it, so "Pinch PinchOut Pinch
        // PinchIn" keeps its second Pinch.
        return string.Join(' ', names.Where((name, i) => i == 0 || name != names[i - 1])).Replace("TwoFinger", "2");
    }

    /// <summary>
    /// Time and distance decide the single-finger cases. Waiting 5 frames (0.1 seconds) between
    /// taps makes a double tap, 30 frames (0.6 seconds) two simple ones, and holding for 60 frames
    /// (1.2 seconds) a long tap. Moving by 5 is still a tap, by 40 a swipe. A finger lifted far
    /// from where it landed, without a move before, gives a start and an end with no Swipe between
    /// them.
    /// </summary>
    [Theory]
    [InlineData("a+50,50; a-55,50", "TouchStart SimpleTap TouchUp")]
    [InlineData("a+50,50; a-50,50; 5; a+60,50; a-60,50", "TouchStart SimpleTap TouchUp TouchStart DoubleTap TouchUp")]
    [InlineData("a+50,50; a-50,50; 30; a+50,50; a-50,50", "TouchStart SimpleTap TouchUp TouchStart SimpleTap TouchUp")]
    [InlineData("a+50,50; 60; a-50,50", "TouchStart LongTapStart LongTap LongTapEnd TouchUp")]
    [InlineData("a+50,50; a>90,50; a>130,50; a-130,50", "TouchStart SwipeStart Swipe SwipeEnd TouchUp")]
    [InlineData("a+50,50; a-190,50", "TouchStart SwipeStart SwipeEnd TouchUp")]
    [InlineData("a+640,360; a>700,360; a>900,360; a-900,360", "TouchStart DragStart Drag DragEnd TouchUp")]
    [InlineData("a+50,50; a>90,50; a!90,50", "TouchStart SwipeStart SwipeEnd TouchCancel")]
    [InlineData("a+1100,600; a>50,50; a-50,50", "OverUIElement UIElementTouchUp")]
    [InlineData(
        "a+50,50; b+150,50; a-50,50; b>400,50; b-400,50",
        "TouchStart TouchCancel 2TouchStart 2SimpleTap 2TouchUp"
    )]
    [InlineData(
        "a+50,50 b+150,50; a>50,90 b>150,90; a-50,90",
        "TouchStart TouchCancel 2TouchStart 2SwipeStart 2SwipeEnd 2TouchUp"
    )]
    [InlineData(
        "a+50,50 b+150,50; b>250,50; b>200,50; b-200,50",
        "TouchStart TouchCancel 2TouchStart Pinch PinchOut Pinch PinchIn PinchEnd 2TouchUp"
    )]
    [InlineData("a+50,50 b+150,50; b>50,150; a!50,50", "TouchStart TouchCancel 2TouchStart Twist TwistEnd 2Cancel")]
    [InlineData(
        "a+50,50 b+150,50; a-50,190 b-150,190",
        "TouchStart TouchCancel 2TouchStart 2SwipeStart 2SwipeEnd 2TouchUp"
    )]
    [InlineData("a+50,50 b+150,50; b-250,50", "TouchStart TouchCancel 2TouchStart Pinch PinchOut PinchEnd 2TouchUp")]
    [InlineData("a+1100,600; b+50,50; b-50,50", "OverUIElement TouchStart OverUIElement SimpleTap TouchUp")] // A thumb on the stick pairs with nothing.
    public void Touches_become_gestures(string script, string expected) => Assert.Equal(expected, Perform(script));

    [Fact]
    public void Gestures_carry_their_measures()
    {
        // The drag runs from (640, 360) to (540, 460), hence (-100, 100). The two fingers start
        // 100 apart on a level line and end 200 apart on an upright one: a pinch of 100 and a
        // twist of 90 degrees. They stay down, so Current still holds these measures afterwards.
        Perform("a+640,360; a>600,400; a-540,460; 1; a+50,50 b+150,50; b>50,250");
        Gesture drag = heard.Single(gesture => gesture.Type == TouchManager.TouchEvent.DragEnd);
        Assert.Equal(
            ("box", TouchManager.SwipeDirection.UpLeft, new Vector2(-100, 100)),
            (drag.PickedObject!.Name, drag.Swipe, drag.SwipeVector)
        );
        Assert.Equal(0, drag.GetWorldPoint(Vector3.Zero).Z, 0.001f);
        Assert.Equal(
            (100f, 90f, 200f),
            (TouchManager.Current.DeltaPinch, TouchManager.Current.TwistAngle, TouchManager.Current.TwoFingerDistance)
        );
    }

    [Fact]
    public void A_drag_can_also_swipe_and_a_cancelled_finger_counts_no_more()
    {
        TouchManager.Instance.AlwaysSendSwipe = true;
        Perform("a+640,360; a>700,360");
        TouchManager.CancelTouches();
        // The two ends and the cancel come from CancelTouches. The finger's later move and lift
        // add nothing.
        Assert.Equal("TouchStart DragStart SwipeStart DragEnd SwipeEnd TouchCancel", Perform("a>800,360; a-800,360"));
    }

    [Fact]
    public void A_destroyed_camera_or_manager_leaves_the_earlier_ones_as_they_were()
    {
        TouchManager kept = TouchManager.Instance;
        Camera added = new SceneObject().AddComponent<Camera>();
        TouchManager.AddCamera(added);
        TouchManager own = new SceneObject().AddComponent<TouchManager>();
        Assert.Same(own, TouchManager.Instance);
        StageObject.Destroy(added.Owner);
        StageObject.Destroy(own.Owner);
        // The checks wait a frame so that both destructions have taken effect.
        Frames(1);
        Assert.Same(kept, TouchManager.Instance);
        Assert.Same(SceneObject.Find("box"), TouchManager.GetObjectAt(new(640, 360)));
    }

    [Fact]
    public void A_key_gives_the_mouse_a_second_finger()
    {
        Host.Input.FeedKey(KeyCode.LeftAlt, true);
        Host.Input.FeedMousePosition(new(740, 360));
        Host.Input.FeedMouseButton(0, true);
        Frames(1);
        Host.Input.FeedMousePosition(new(840, 360));
        Frames(1);
        // The mouse moves 100 to the right and the second finger 100 to the left, which adds 200
        // to their distance.
        Assert.Equal(200f, TouchManager.Current.DeltaPinch, 0.1f); // it moves as far to the other side
        Host.Input.FeedKey(KeyCode.LeftAlt, false);
        // Releasing the key ends the two-finger gesture while the button is still held. Releasing
        // the button afterwards must not add a gesture, so the same ending is expected again.
        Assert.EndsWith("PinchOut PinchEnd 2TouchUp", Perform("1"));
        Host.Input.FeedMouseButton(0, false);
        Assert.EndsWith("2TouchUp", Perform("1"));
    }

    [Fact]
    public void A_long_tap_that_comes_first_outlasts_a_movement()
    {
        TouchManager.Instance.LongTapFirst = true;
        // Without LongTapFirst a movement of 100 is far enough for a swipe, but here the long tap
        // runs on until the finger lifts.
        Assert.Equal("TouchStart LongTapStart LongTap LongTapEnd TouchUp", Perform("a+50,50; 60; a>150,50; a-150,50"));
    }

    /// <summary>
    /// The point halfway between 500 and 780 is 640, on the box, though neither finger touches it.
    /// At 630 and 650 both fingers do.
    /// </summary>
    [Theory]
    [InlineData(false, "a+500,360 b+780,360", true)] // the box is between them
    [InlineData(true, "a+500,360 b+780,360", false)]
    [InlineData(true, "a+630,360 b+650,360", true)]
    public void Two_fingers_pick_what_is_between_or_under_both(bool underBoth, string script, bool picks)
    {
        TouchManager.Instance.PickUnderBothFingers = underBoth;
        Perform(script);
        Assert.Equal(picks, heard[^1].PickedObject != null);
    }

    [Fact]
    public void Without_UI_compatibility_the_UI_takes_no_touch_away_and_switching_off_cancels()
    {
        TouchHub.Instance.UICompatibility = false;
        Perform("a+1100,600; a>900,600");
        TouchManager.Instance.Enabled = false;
        // The ending shows that switching off closed the swipe: a finger lifted normally would
        // have given TouchUp.
        Assert.Equal("TouchStart SwipeStart SwipeEnd TouchCancel", Perform("a>800,600; a-800,600"));
    }
}
