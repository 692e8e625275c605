using Stage;
using Stage.UI;
using VQ.UI;

namespace Client.Tests;

/// <summary>Sticks, drags, boards and masks, touched through the event system.</summary>
public sealed class TouchControlTests : ControlTest
{
    private void Drag(Vector2 from, Vector2 to)
    {
        Pointers.Press(0, from);
        Pointers.Move(0, from + (to - from) / 2);
        Pointers.Move(0, to);
    }

    private VQ_Joystick Stick(out RectNode knob, params (string, object?)[] authored)
    {
        SceneObject area = Box("skill", null, 200, 200, 100, 100);
        area.AddComponent<Image>();
        knob = (RectNode)Box("knob", area, 0, 0, 40, 40).Node;
        knob.AnchorMin = knob.AnchorMax = new(0.5f, 0.5f);
        knob.AnchoredPosition = default;
        ((RectNode)area.Node).AnchorMin = ((RectNode)area.Node).AnchorMax = new(0.5f, 0.5f);
        area.Node.Position = new(250, 250, 0);
        RectNode scope = (RectNode)Box("scope", area, 0, 0, 100, 100).Node;
        VQ_Joystick stick = On<VQ_Joystick>(
            area,
            [("Radius", 100f), ("Indicate", knob), ("Scope", scope), .. authored]
        );
        Frames(1);
        return stick;
    }

    [Fact]
    public void A_stick_tells_how_far_it_is_drawn_and_comes_home()
    {
        VQ_Joystick stick = Stick(out RectNode knob);
        List<(Vector2 Axis, float Length)> heard = [];
        stick.Direction2 = (_, axis, length) => heard.Add((axis, length));
        Assert.False(knob.Owner.ActiveSelf);
        for (int round = 0; round < 2; round++)
        {
            Drag(new(250, 250), new(500, 250));
            Assert.Equal((new Vector2(100, 0), 100f), heard[^1]);
            Assert.Equal(new Vector2(350, 250), (Vector2)knob.Position);
            Assert.Same(Canvas.Node, knob.Parent);
            // The first drag is interrupted. The next press must not start from where the knob was left.
            if (round == 0)
            {
                stick.Owner.SetActive(false);
                Pointers.CancelPointer(0);
                stick.Owner.SetActive(true);
            }
        }
        Pointers.Release(0, new(500, 250));
        Assert.Equal((stick.Node, Vector3.Zero, false), (knob.Parent, knob.LocalPosition, knob.Owner.ActiveSelf));
    }

    [Fact]
    public void A_skill_that_is_not_ready_only_reports_the_press()
    {
        VQ_Joystick stick = Stick(out RectNode knob, ("isCanUse", false));
        List<string> heard = [];
        stick.OnDown = (_, _) => heard.Add("down");
        stick.OnClick = (_, _) => heard.Add("click");
        Pointers.Press(0, new(250, 250));
        Assert.False(knob.Owner.ActiveSelf);
        Pointers.Release(0, new(250, 250));
        Assert.Equal(["down", "click"], heard);
    }

    [Fact]
    public void A_stick_aims_from_its_centre_even_when_it_is_drawn_before_the_skill_is_ready()
    {
        VQ_Joystick stick = Stick(out RectNode knob);
        Vector2 aim = default;
        stick.Direction = (_, axis) => aim = axis;
        foreach (bool isReady in new[] { true, false, true })
        {
            stick.isCanUse = isReady;
            Drag(new(250, 250), new(250, 290));
            Assert.Equal((new Vector2(0, 40), isReady), (aim, knob.Owner.ActiveSelf));
            Pointers.Release(0, new(250, 290));
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_cooldown_that_a_script_shows_before_the_first_frame_stays(bool isPageShown)
    {
        SceneObject page = Box("page", null, 0, 0, 400, 400);
        page.SetActive(isPageShown);
        SceneObject area = Box("skill", page, 0, 0, 100, 100);
        Image icon = area.AddComponent<Image>();
        Image cooldown = Box<Image>("cooldown", area, 0, 0, 100, 100);
        Image layers = Box<Image>("layers", area, 0, 0, 100, 100);
        VQ_Joystick stick = On<VQ_Joystick>(area, ("Cdmask", cooldown), ("Layermask", layers));
        Assert.Same(icon, stick.icon);
        stick.Cdmask!.Owner.SetActive(true);
        page.SetActive(true);
        Frames(2);
        Assert.Equal((true, false), (cooldown.Owner.ActiveSelf, layers.Owner.ActiveSelf));
    }

    [Theory]
    [InlineData(0f, true, 200, 100)] // held at the left: no further than the area is wide
    [InlineData(0f, false, 250, 100)]
    [InlineData(0.5f, true, 100, 100)]
    [InlineData(1f, true, 0, 100)]
    public void A_dragged_thing_stays_in_its_area(float anchor, bool held, float x, float y)
    {
        SceneObject area = Box("area", null, 0, 0, 300, 300);
        SceneObject thing = Box("thing", area, 0, 0, 100, 100);
        RectNode rect = (RectNode)thing.Node;
        rect.AnchorMin = rect.AnchorMax = rect.Pivot = new(anchor, 0);
        rect.AnchoredPosition = default;
        VQ_UIDrag drag = On<VQ_UIDrag>(area, ("m_DragObj", rect), ("CanOutOfArea", !held));
        List<(float, float)> taps = [];
        drag.OnClick = (a, b) => taps.Add((a, b));
        Frames(1);
        Drag(new(10, 10), new(510, 210)); // it moves from where the drag began, half way
        Pointers.Release(0, new(510, 210));
        Assert.Equal(new Vector2(x, y), rect.AnchoredPosition);
        Assert.Empty(taps);
        (drag.horizontal, drag.needHitObj) = (false, true);
        Drag(new(260, 290), new(10, 10));
        Assert.Equal(new Vector2(x, y), rect.AnchoredPosition);
        Pointers.Release(0, new(10, 10));
        Tap(150, 150);
        Assert.Equal([(0f - x, 0f - y)], taps);
        foreach (float to in (float[])[150, 250])
        {
            Drag(new(150, 150), new(to, 150));
            area.SetActive(false);
            Pointers.Release(0, new(to, 150));
            area.SetActive(true);
        }
        Assert.Single(taps);
    }

    [Fact]
    public void An_item_can_be_dragged_while_its_list_scrolls()
    {
        ScrollView list = Box<Image>("list", null, 0, 0, 200, 200).Owner.AddComponent<ScrollView>();
        list.Content = (RectNode)Box("content", list.Owner, 0, 0, 200, 1000).Node;
        VQ_UIDragItem item = On<VQ_UIDragItem>(
            Box<Image>("item", list.Content.Owner, 0, 0, 200, 100).Owner,
            ("scrollRect", list)
        );
        int steps = 0;
        item.OnDragCall = _ => steps++;
        Frames(1);
        float before = list.Content.AnchoredPosition.Y;
        Drag(new(100, 90), new(100, 20));
        Assert.NotEqual(before, list.Content.AnchoredPosition.Y);
        Assert.Equal(2, steps);
    }

    [Theory]
    [InlineData(90, 0)]
    [InlineData(50, 1)]
    [InlineData(10, 1)]
    public void An_image_tells_which_way_it_was_swiped(float to, int direction)
    {
        VQ_DrogImage image = Control<VQ_DrogImage>(0, 0, 100, 100);
        List<(string, int)> heard = [];
        image.m_OnDragEnd = (_, name, way) => heard.Add((name, way));
        Pointers.Press(0, new(50, 50));
        Pointers.Move(0, new(50, 80));
        Pointers.Release(0, new(to, 80));
        Assert.Equal([("VQ_DrogImage", direction)], heard);
    }

    [Fact]
    public void A_board_hears_presses_outside_it_and_no_others()
    {
        VQ_UICancelBoard board = Control<VQ_UICancelBoard>(100, 100, 100, 100);
        board.Owner.AddComponent<Image>();
        Button inside = Box<Image>("inside", board.Owner, 10, 10, 20, 20).Owner.AddComponent<Button>();
        VQ_UICancelBoardAdditional also = Control<VQ_UICancelBoardAdditional>(300, 100, 100, 100);
        also.Owner.AddComponent<Image>();
        also.MainBoard = board;
        int outside = 0;
        int clicks = 0;
        board.OnDeselected!.AddListener(() => outside++);
        inside.OnClick.AddListener(() => clicks++);
        Frames(1);

        foreach (var (x, y, heard) in new[] { (120, 120, 0), (350, 150, 0), (10, 10, 1), (10, 10, 2) })
        {
            Tap(x, y);
            Frames(1);
            Assert.Equal(heard, outside);
            Assert.Same(board.Owner, Events.SelectedObject);
        }
        Assert.Equal(1, clicks);
        Events.SetSelected(inside.Owner);
        Frames(1);
        Assert.Equal((2, board.Owner), (outside, Events.SelectedObject));
    }

    [Fact]
    public void A_board_that_replaces_another_hears_the_next_press_outside()
    {
        VQ_UICancelBoard first = Control<VQ_UICancelBoard>(100, 100, 100, 100);
        SceneObject hidden = Box("second", null, 300, 100, 100, 100);
        hidden.SetActive(false);
        VQ_UICancelBoard second = hidden.AddComponent<VQ_UICancelBoard>();
        first.OnDeselected!.AddListener(() =>
        {
            first.Owner.SetActive(false);
            second.Owner.SetActive(true);
        });
        int outside = 0;
        second.OnDeselected!.AddListener(() => outside++);
        Frames(1);
        for (int i = 0; i < 2; i++)
        {
            Tap(10, 10);
            Frames(2);
        }
        Assert.Equal(1, outside);
    }

    [Fact]
    public void A_mask_hands_clicks_to_what_lies_right_below_it()
    {
        List<string> heard = [];
        Button below = Box<Image>("below", null, 0, 0, 100, 100).Owner.AddComponent<Button>();
        below.OnClick.AddListener(() => heard.Add("below"));
        VQ_PassMask mask = Box<Image>("mask", null, 0, 0, 200, 200).Owner.AddComponent<VQ_PassMask>();
        mask.OnClick!.AddListener(() => heard.Add("mask"));
        Frames(1);
        Tap(50, 50);
        Tap(150, 150);
        Assert.Equal(["below", "mask", "mask"], heard);
    }

    [Fact]
    public void An_area_tells_whether_a_press_hit_it()
    {
        List<string> heard = [];
        VQ_AreaCheck area = Box<Image>("area", null, 0, 0, 100, 100).Owner.AddComponent<VQ_AreaCheck>();
        area.OnClickInArea!.AddListener(() => heard.Add("in"));
        area.OnClickOutArea!.AddListener(() => heard.Add("out"));
        Frames(1);
        foreach (Vector2 at in new Vector2[] { new(50, 50), new(150, 50) })
        {
            Host.Input.FeedMousePosition(at);
            Host.Input.FeedMouseButton(0, true);
            Frames(1);
            Host.Input.FeedMouseButton(0, false);
            Frames(1);
        }
        Assert.Equal(["in", "out"], heard);
    }
}
