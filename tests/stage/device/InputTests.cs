namespace Stage.Tests;

public sealed class InputTests() : HostTest(step: 0.05f)
{
    private InputState In => Host.Input;

    private string Phases() => string.Join(' ', Input.Touches.Select(t => $"{t.FingerId}{t.Phase}{t.Position.X}"));

    [Fact]
    public void A_key_shows_its_press_and_release_for_one_frame_each()
    {
        In.FeedKey(KeyCode.Space, true);
        In.FeedKey(KeyCode.Space, true); // repeated by the system while it is held
        Frames(1);
        List<(bool, bool, bool, bool)> seen = [];
        void See() =>
            seen.Add(
                (
                    Input.GetKeyDown(KeyCode.Space),
                    Input.GetButton("Jump"),
                    Input.GetKeyUp(KeyCode.Space),
                    Input.GetButtonUp("Jump")
                )
            );
        Host.Queue.Post(See);
        In.FeedKey(KeyCode.A, true);
        Frames(1);
        In.FeedKey(KeyCode.Space, false);
        Host.Queue.Post(See);
        Frames(1);
        Assert.Equal([(false, true, false, false), (false, false, true, true)], seen);
    }

    [Fact]
    public void A_quick_click_is_spread_over_frames_so_that_nobody_misses_it()
    {
        List<string> seen = [];
        In.FeedMousePosition(new(10, 5));
        In.FeedMouseButton(0, true);
        In.FeedMousePosition(new(12, 5));
        In.FeedMousePosition(new(20, 5));
        In.FeedMouseButton(0, false);
        for (int i = 0; i < 4; i++)
        {
            Host.Queue.Post(() =>
                seen.Add(
                    $"{Phases()} {Input.GetMouseButtonDown(0)} {Input.GetMouseButton(0)} {Input.GetMouseButtonUp(0)} {Input.MousePosition.X}"
                )
            );
            Frames(1);
        }
        Assert.Equal(
            [
                "0Began10 True True False 10",
                "0Moved20 False True False 20",
                "0Ended20 False False True 20",
                " False False False 20",
            ],
            seen
        );
    }

    [Fact]
    public void A_mouse_that_is_no_touch_still_clicks()
    {
        new SceneObject("events").AddComponent<UIEvents.EventSystem>();
        SceneObject canvas = new("Canvas", typeof(RectNode), typeof(Canvas), typeof(UI.GraphicRaycaster));
        Touched button = new SceneObject("button", typeof(RectNode), typeof(UI.Image)).AddComponent<Touched>();
        button.Node.SetParent(canvas.Node, false);
        Input.MouseAsTouch = false;
        In.FeedMousePosition(new(640, 360));
        In.FeedMouseButton(0, true);
        Frames(1);
        Assert.Equal(0, Input.TouchCount);
        In.FeedMouseButton(0, false);
        Frames(1);
        Assert.Equal(1, button.Clicks);
    }

    [Fact]
    public void Fingers_keep_their_numbers_and_the_first_one_is_the_mouse()
    {
        List<string> seen = [];
        void Step()
        {
            Host.Queue.Post(() =>
                seen.Add(
                    $"{Phases()} {Input.MousePosition.X} {Input.GetMouseButton(0)} {Input.GetAxis("Mouse X") != 0f}"
                )
            );
            Frames(1);
        }
        In.FeedTouch(77, new(1, 0), TouchPhase.Began);
        In.FeedTouch(78, new(2, 0), TouchPhase.Began);
        Step();
        In.FeedTouch(77, new(1, 0), TouchPhase.Ended);
        In.FeedTouch(78, new(3, 0), TouchPhase.Moved);
        Step();
        In.FeedTouch(79, new(9, 0), TouchPhase.Began);
        Step();
        Assert.Equal(
            ["0Began1 1Began2 1 True False", "0Ended1 1Moved3 1 False False", "1Stationary3 0Began9 1 False False"],
            seen
        );
    }

    [Fact]
    public void Losing_the_focus_lets_go_of_everything()
    {
        In.FeedKey(KeyCode.W, true);
        In.FeedMouseButton(0, true);
        In.FeedMouseButton(1, true);
        Frames(1);
        In.FeedRelease();
        Frames(2);
        Assert.False(Input.AnyKey);
        Assert.Equal(0, Input.TouchCount);
    }

    [Fact]
    public void Axes_follow_keys_gradually_and_the_wheel_at_once()
    {
        List<float> seen = [];
        In.FeedKey(KeyCode.D, true);
        In.FeedWheel(new(0, 1));
        In.FeedWheel(new(0, 2));
        for (int i = 0; i < 8; i++)
        {
            Host.Queue.Post(() => seen.Add(Input.GetAxis("Horizontal")));
            if (i == 0)
                Host.Queue.Post(() => Assert.Equal(3f, Input.MouseScrollDelta.Y));
            Frames(1);
        }
        Assert.Equal(seen.Order(), seen);
        Assert.InRange(seen[0], 0.05f, 0.3f);
        Assert.Equal(1f, seen[^1]);
        Assert.Throws<ArgumentException>(() => Input.GetAxis("Nonsense"));
    }

    [Fact]
    public void Typed_text_and_keys_keep_their_order()
    {
        string seen = "";
        string composing = "";
        In.FeedComposition("ni");
        In.FeedText("你");
        In.FeedKey(KeyCode.Backspace, true);
        In.FeedText("好");
        Host.Queue.Post(() => (seen, composing) = (Input.InputString, Input.CompositionString));
        Frames(1);
        Assert.Equal(("你\b好", "ni"), (seen, composing));
    }

    private sealed class Touched : UIEvents.UIBehaviour, UIEvents.IPointerClickHandler, UIEvents.IDragHandler
    {
        public int Clicks;
        public Vector2 Dragged;

        public void OnPointerClick(UIEvents.PointerEventData eventData) => Clicks++;

        public void OnDrag(UIEvents.PointerEventData eventData) => Dragged += eventData.Delta;
    }

    [Fact]
    public void A_replay_waits_for_its_objects_and_clicks_drags_and_types()
    {
        new SceneObject("events").AddComponent<UIEvents.EventSystem>();
        SceneObject canvas = new("Canvas", typeof(RectNode), typeof(Canvas), typeof(UI.GraphicRaycaster));
        InputReplay replay = InputReplay.Parse([
            "# answers the window",
            "0.1 click Canvas/Yes please",
            "0.2 drag 100,50 0.3 Yes please",
            "0.2 key Escape",
            "",
            "0.3 text ni hao",
        ]);
        string typed = "";
        bool escaped = false;
        Touched? button = null;
        for (int frame = 0; frame < 60 && !replay.IsDone || frame < 20; frame++)
        {
            if (frame == 10)
            {
                button = new SceneObject("Yes please", typeof(RectNode), typeof(UI.Image)).AddComponent<Touched>();
                button.Node.SetParent(canvas.Node, false);
            }
            replay.Step();
            Host.Queue.Post(() =>
            {
                typed += Input.InputString;
                escaped |= Input.GetKeyDown(KeyCode.Escape);
            });
            Frames(1);
        }
        Assert.Equal((1, true, "ni hao"), (button!.Clicks, escaped, typed));
        Assert.True(Vector2.Distance(button.Dragged, new(100, 50)) < 0.01f, button.Dragged.ToString());
    }

    [Fact]
    public void A_replayed_click_waits_until_the_one_before_has_closed_its_box()
    {
        new SceneObject("events").AddComponent<UIEvents.EventSystem>();
        SceneObject canvas = new("Canvas", typeof(RectNode), typeof(Canvas), typeof(UI.GraphicRaycaster));
        InputReplay replay = InputReplay.Parse(["0 click BtnOk", "0 click BtnOk"]);
        int closed = 0;
        for (int frame = 0; frame < 20; frame++)
        {
            if (frame % 10 == 0)
            {
                SceneObject box = new("BtnOk", typeof(RectNode), typeof(UI.Image));
                box.Node.SetParent(canvas.Node, false);
                box.AddComponent<UI.Button>()
                    .OnClick.AddListener(() =>
                    {
                        closed++;
                        StageObject.Destroy(box);
                    });
            }
            replay.Step();
            Frames(1);
        }
        Assert.Equal(2, closed);
    }

    [Fact]
    public void A_replay_reports_a_long_wait_once()
    {
        InputReplay replay = InputReplay.Parse(["0 wait Nobody"]);
        List<string> reports = [];
        replay.WaitedLong += reports.Add;
        while (Host.Clock.SinceStart < 45)
        {
            replay.Step();
            Frames(10);
            Assert.True(Host.Clock.SinceStart >= 20 || reports.Count == 0);
        }
        Assert.Contains("line 1 (wait Nobody)", Assert.Single(reports));
    }

    [Theory]
    [InlineData("soon click A", "click OBJECT")]
    [InlineData("1 press A", "click OBJECT, drag X,Y SECONDS OBJECT, ")]
    [InlineData("1 key Nonsense", "key NAME")]
    [InlineData("1 drag A", "drag X,Y SECONDS OBJECT")]
    [InlineData("1 hold A", "hold SECONDS NAME")]
    [InlineData("click", "click OBJECT, ")]
    public void A_replay_names_the_line_that_makes_no_sense_and_how_to_write_it(string line, string form)
    {
        string message = Assert.Throws<FormatException>(() => InputReplay.Parse(["1 click A", line])).Message;
        Assert.Contains("line 2", message);
        Assert.Contains("then " + form, message);
    }
}
