/*
 * Drives pointers, fingers, the mouse, keys and the wheel over small scenes and checks which
 * controls hear of it, and in what order. Listener components write "name event" into the shared
 * list Heard, which a test then compares with the expected sequence; other tests count clicks or
 * watch the selection. Input goes in either directly through Pointers and Tap, or through
 * Host.Input, where nothing happens until Frames runs. Draw order matters in the scenes: a box
 * made later lies above one made earlier.
 */
using Stage.UI;
using Stage.UIEvents;

namespace Stage.Tests;

public sealed partial class UiEventTests : UiTest
{
    /// <summary>
    /// Static because AddComponent creates the listeners, which hold no reference to the test that
    /// wants to read their words.
    /// </summary>
    [PerHost]
    private static readonly List<string> Heard = [];

    /// <summary>
    /// xUnit builds a new instance for each test, so this drops what an earlier test left in the
    /// static list.
    /// </summary>
    public UiEventTests() => Heard.Clear();

    private class Listener
        : UIBehaviour,
            IPointerDownHandler,
            IPointerUpHandler,
            IPointerClickHandler,
            IPointerEnterHandler,
            IPointerExitHandler
    {
        /// <summary>
        /// The event word at which the listener disables the current EventSystem from inside its
        /// own handler, in the middle of a dispatch. Null matches no word, so the system then stays
        /// on.
        /// </summary>
        public string? SwitchesEventsOffAt;

        private protected void Say(string what)
        {
            // Written before the switch is tested, so the event that turns the system off is
            // itself still in the list.
            Heard.Add($"{Name} {what}");
            if (what == SwitchesEventsOffAt)
                EventSystem.Current!.Enabled = false;
        }

        public void OnPointerDown(PointerEventData e) => Say("down");

        public void OnPointerUp(PointerEventData e) => Say("up");

        public void OnPointerClick(PointerEventData e) => Say("click");

        public void OnPointerEnter(PointerEventData e) => Say("enter");

        public void OnPointerExit(PointerEventData e) => Say("exit");
    }

    /// <summary>
    /// Inherits the press, click and hover handlers, so one object records drag events and pointer
    /// events in a single order.
    /// </summary>
    private sealed class DragListener : Listener, IBeginDragHandler, IDragHandler, IEndDragHandler, IDropHandler
    {
        public void OnBeginDrag(PointerEventData e) => Say("begin");

        public void OnDrag(PointerEventData e) => Say("drag");

        public void OnEndDrag(PointerEventData e) => Say("end");

        public void OnDrop(PointerEventData e) => Say("drop");
    }

    /// <summary>
    /// The Image gives the listener an area that a raycast can hit; the listener has none of its
    /// own.
    /// </summary>
    private SceneObject Add<T>(string name, SceneObject? parent, float x, float y, float width, float height)
        where T : Listener
    {
        SceneObject o = Box<Image>(name, parent, x, y, width, height).Owner;
        o.AddComponent<T>();
        return o;
    }

    [Fact]
    public void A_tap_is_down_up_click_on_the_nearest_handler_upwards()
    {
        SceneObject button = Add<Listener>("button", null, 0, 0, 100, 100);
        // The label covers 10 to 60 and has no handlers. The tap at 20 therefore hits the label,
        // and the events must climb to the button.
        Box<Image>("label", button, 10, 10, 50, 50);
        Tap(20, 20);
        Assert.Equal(["button enter", "button down", "button up", "button click", "button exit"], Heard);
    }

    [Fact]
    public void A_release_beside_the_pressed_control_is_no_click()
    {
        Add<Listener>("a", null, 0, 0, 100, 100);
        Add<Listener>("b", null, 200, 0, 100, 100);
        Pointers.Press(0, new(50, 50));
        // 250 lies in b, while the press at 50 was in a. The up still goes to a, which was
        // pressed, and the differing targets rule out a click.
        Pointers.Release(0, new(250, 50));
        Assert.DoesNotContain(Heard, h => h.EndsWith("click"));
        Assert.Contains("a up", Heard);
    }

    [Fact]
    public void A_drag_begins_past_the_threshold_and_up_comes_before_its_end()
    {
        Add<DragListener>("item", null, 0, 0, 300, 100);
        Pointers.Press(0, new(50, 50));
        // Five units from the press stay below the drag threshold; the next move, 15 units from
        // it, passes.
        Pointers.Move(0, new(55, 50));
        Assert.DoesNotContain("item begin", Heard);
        Pointers.Move(0, new(65, 50));
        Pointers.Move(0, new(75, 50));
        Pointers.Release(0, new(75, 50));
        // The move that passes the threshold brings both begin and drag, the second only a drag.
        // The item gets a drop as well, because the finger is released over the item itself and it
        // handles drops.
        Assert.Equal(
            [
                "item enter",
                "item down",
                "item begin",
                "item drag",
                "item drag",
                "item up",
                "item drop",
                "item end",
                "item exit",
            ],
            Heard
        );
    }

    [Fact]
    public void A_press_that_becomes_a_scroll_lets_go_of_the_button_and_clicks_nothing()
    {
        SceneObject list = Add<DragListener>("list", null, 0, 0, 300, 300);
        // The button handles no drags, so a drag that starts on it belongs to the list, its
        // parent.
        Add<Listener>("button", list, 0, 0, 100, 100);
        Pointers.Press(0, new(50, 50));
        Pointers.Move(0, new(50, 80));
        Pointers.Release(0, new(50, 80));
        Assert.DoesNotContain(Heard, h => h.EndsWith("click"));
        // IndexOf gives -1 for an entry that is missing, so this order only means something
        // together with the count below. The count also shows that the release does not send a
        // second up.
        Assert.True(Heard.IndexOf("button up") < Heard.IndexOf("list drag"));
        Assert.Equal(1, Heard.Count(h => h == "button up"));
    }

    /// <summary>
    /// Switched off at enter or down, the press is ended with up and exit and no drag begins. At
    /// begin, the drag under way is closed by up and end, without a drop. At up, the release is
    /// already running and still delivers drop and end.
    /// </summary>
    [Theory]
    [InlineData("enter", "enter down up exit")]
    [InlineData("down", "enter down up exit")]
    [InlineData("begin", "enter down begin drag up end exit")]
    [InlineData("up", "enter down begin drag up drop end exit")]
    public void A_handler_that_switches_the_events_off_leaves_nothing_pressed_or_dragged(string at, string expected)
    {
        Add<DragListener>("item", null, 0, 0, 300, 100).GetComponent<DragListener>()!.SwitchesEventsOffAt = at;
        Host.Input.FeedTouch(0, new(50, 50), TouchPhase.Began);
        // A move of 40 is enough to start a drag, as the rows for begin and up show, so a missing
        // begin is due to the switch alone.
        Host.Input.FeedTouch(0, new(90, 50), TouchPhase.Moved);
        Host.Input.FeedTouch(0, new(90, 50), TouchPhase.Ended);
        Frames(3);
        // All entries come from the one item, so its name is cut away to compare bare event words
        // with the row.
        Assert.Equal(expected, string.Join(' ', Heard).Replace("item ", ""));
        Assert.Empty(Log);
    }

    [Fact]
    public void The_topmost_graphic_that_takes_pointers_is_hit()
    {
        Image below = Box<Image>("below", null, 0, 0, 100, 100);
        Image above = Box<Image>("above", null, 0, 0, 100, 100);
        // The overlay has no graphic of its own and never appears among the hits. Its own canvas
        // sorts at 5, which puts its child on top whatever the order of siblings.
        SceneObject overlay = Box("overlay", null, 0, 0, 100, 100);
        (overlay.AddComponent<Canvas>().OverrideSorting, overlay.GetComponent<Canvas>()!.SortingOrder) = (true, 5);
        // A canvas nested in another needs its own raycaster, or the graphics on it take no
        // touches.
        overlay.AddComponent<GraphicRaycaster>();
        Image top = Box<Image>("top", overlay, 0, 0, 100, 100);
        Assert.Equal(["top", "above", "below"], Hits(50, 50));
        // Two ways to let the pointer through: the flag of one graphic, and below it a group that
        // covers everything under the overlay.
        above.RaycastTarget = false;
        CanvasGroup group = overlay.AddComponent<CanvasGroup>();
        group.BlocksRaycasts = false;
        Assert.Equal(["below"], Hits(50, 50));
        // The last sibling is drawn last, so below now lies over above. It still comes after top,
        // whose canvas sorts higher.
        below.Node.SetAsLastSibling();
        group.BlocksRaycasts = above.RaycastTarget = true;
        Assert.Equal(["top", "below", "above"], Hits(50, 50));
        Assert.Empty(Hits(150, 50));
    }

    /// <summary>
    /// Returns the names of the graphics under a point, the topmost first, without sending events.
    /// </summary>
    private List<string> Hits(float x, float y)
    {
        List<RaycastResult> hits = [];
        Events.RaycastAll(new PointerEventData(Events) { Position = new(x, y) }, hits);
        return hits.ConvertAll(h => h.Object!.Name);
    }

    [Fact]
    public void A_node_without_depth_still_takes_touches()
    {
        Image image = Box<Image>("flat", null, 0, 0, 100, 100);
        // A depth scale of zero leaves the matrix without an inverse, so hit testing must not
        // depend on one. Halved around its middle, the box covers 25 to 75: 50 hits and 10 misses.
        image.Node.LocalScale = new(0.5f, 0.5f, 0);
        Assert.Equal(["flat"], Hits(50, 50));
        Assert.Empty(Hits(10, 10));
    }

    [Fact]
    public void A_press_elsewhere_deselects_with_the_pointer_and_code_without()
    {
        Selectable control = Box<Image>("control", null, 0, 0, 100, 100).Owner.AddComponent<Selectable>();
        List<bool> byPointer = [];
        EventTrigger trigger = control.Owner.AddComponent<EventTrigger>();
        trigger.Triggers = [new() { Kind = EventKind.Deselect }];
        // Records for each deselection whether the event data came from a pointer.
        trigger.Triggers[0].Callback.AddListener(e => byPointer.Add(e is PointerEventData));
        Tap(50, 50);
        Assert.Equal(control.Owner, Events.SelectedObject);
        // Nothing lies at 500, so the press clears the selection and hands its pointer data to the
        // deselect event. This is the true in the expected list.
        Tap(500, 500);
        Assert.Null(Events.SelectedObject);
        control.Select();
        // Clearing the selection from code has no pointer to pass on, which gives the false.
        Events.SetSelected(null);
        Assert.Equal([true, false], byPointer);
    }

    [Fact]
    public void Touches_of_the_input_reach_the_controls()
    {
        int clicks = 0;
        Button button = Box<Image>("button", null, 0, 0, 100, 100).Owner.AddComponent<Button>();
        button.OnClick.AddListener(() => clicks++);
        // The finger number is 7 and not 0, so the result does not rest on ids that start at zero.
        Host.Input.FeedTouch(7, new(50, 50), TouchPhase.Began);
        Frames(1);
        Host.Input.FeedTouch(7, new(50, 50), TouchPhase.Ended);
        Frames(1);
        Assert.Equal(1, clicks);
        // The group sits on the root canvas and so makes the button below it not interactable; the
        // second tap must leave the count at 1.
        Canvas.Owner.AddComponent<CanvasGroup>().Interactable = false;
        Tap(50, 50);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Arrow_keys_move_the_selection_and_return_clicks()
    {
        List<string> clicked = [];
        Button Add(string name, float x, float y)
        {
            Button button = Box<Image>(name, null, x, y, 80, 80).Owner.AddComponent<Button>();
            button.OnClick.AddListener(() => clicked.Add(name));
            return button;
        }
        Button start = Add("start", 0, 0);
        // Both right and far lie to the right of start. The arrow must choose the nearer one.
        Add("right", 200, 0);
        Add("far", 600, 0);
        Add("above", 200, 200);
        start.Select();
        // Right goes to "right", up goes to "above", and the second up finds nothing higher. The
        // selection then stays, so the last Return clicks "above" again.
        PressKeys(KeyCode.RightArrow, KeyCode.Return, KeyCode.UpArrow, KeyCode.Return, KeyCode.UpArrow, KeyCode.Return);
        Assert.Equal(["right", "above", "above"], clicked);
    }

    /// <summary>
    /// Runs two frames after each key, so that a selection moved by an arrow has settled before the
    /// Return that follows it.
    /// </summary>
    private void PressKeys(params KeyCode[] keys)
    {
        foreach (KeyCode key in keys)
        {
            Host.Input.FeedKey(key, true);
            Host.Input.FeedKey(key, false);
            Frames(2);
        }
    }

    [Fact]
    public void What_was_switched_off_and_on_within_a_frame_keeps_its_place_on_top()
    {
        Add<Listener>("below", null, 0, 0, 100, 100);
        SceneObject above = Add<Listener>("above", null, 0, 0, 100, 100);
        Frames(1);
        // No frame runs between off and on, nor before the tap, so the order must hold without
        // waiting for a redraw. Had the object lost its place, "below" would take the click.
        above.SetActive(false);
        above.SetActive(true);
        Tap(50, 50);
        Assert.Contains("above click", Heard);
    }

    [Fact]
    public void Quick_taps_on_one_control_are_counted()
    {
        List<int> counts = [];
        // Kind keeps its default here, and the cast in the callback needs that to be a pointer
        // event.
        EventTrigger.Entry entry = new();
        entry.Callback.AddListener(e => counts.Add(((PointerEventData)e).ClickCount));
        Box<Image>("control", null, 0, 0, 100, 100).Owner.AddComponent<EventTrigger>().Triggers.Add(entry);
        // Frames to wait before each tap. Five frames after the first tap the second counts as 2;
        // after thirty the count starts again at 1.
        foreach (int pause in (int[])[0, 5, 30])
        {
            Frames(pause);
            Tap(50, 50);
        }
        Assert.Equal([1, 2, 1], counts);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_control_that_is_hidden_or_switched_off_while_held_still_hears_the_finger_lift(bool hide)
    {
        SceneObject item = Add<DragListener>("item", null, 0, 0, 300, 100);
        Pointers.Press(0, new(50, 50));
        Pointers.Move(0, new(90, 50));
        if (hide)
            item.SetActive(false);
        else
            item.GetComponent<DragListener>()!.Enabled = false;
        Pointers.Release(0, new(90, 50));
        // The first four entries are enter, down, begin and drag. The release then brings up and
        // end, but neither a drop nor an exit.
        Assert.Equal(["item up", "item end"], Heard.Skip(4));
    }

    [Fact]
    public void A_control_that_is_hidden_before_a_drag_begins_hears_of_none()
    {
        SceneObject item = Add<DragListener>("item", null, 0, 0, 300, 100);
        Pointers.Press(0, new(50, 50));
        // The press is known but no drag has begun. The later moves pass the threshold and must
        // not start one on a hidden object; only the up still arrives.
        item.SetActive(false);
        Pointers.Move(0, new(90, 50));
        Pointers.Move(0, new(120, 50));
        Pointers.Release(0, new(120, 50));
        Assert.Equal(["item enter", "item down", "item up"], Heard);
    }

    [Fact]
    public void A_list_is_dragged_and_wheeled_over_rows_that_only_want_clicks()
    {
        ScrollView view = Box<Image>("list", null, 0, 0, 200, 200).Owner.AddComponent<ScrollView>();
        // The content is 1000 high and starts at -800, so its top edge meets the top of the view
        // at 200. The row at 900 in it covers 100 to 200 of the view, under the pointer used
        // below.
        view.Content = (RectNode)Box("content", view.Owner, 0, -800, 200, 1000).Node;
        SceneObject row = Box<Image>("row", view.Content.Owner, 0, 900, 200, 100).Owner;
        // The trigger has an entry for clicks only, so drags and the wheel must pass through it to
        // the ScrollView.
        row.AddComponent<EventTrigger>().Triggers.Add(new() { Kind = EventKind.PointerClick });
        float start = view.Content.AnchoredPosition.Y;
        Pointers.Press(0, new(50, 120));
        Pointers.Move(0, new(50, 140));
        Pointers.Move(0, new(50, 160));
        Pointers.Release(0, new(50, 160));
        // The first move of 20 only starts the drag; the content follows the second. The wheel
        // step then adds 40, which makes 60.
        Assert.Equal(start + 20, view.Content.AnchoredPosition.Y);
        Pointers.Scroll(new(50, 130), new(0, -1));
        Assert.Equal(start + 60, view.Content.AnchoredPosition.Y);
    }

    [Fact]
    public void A_finger_that_taps_a_button_is_over_the_ui_in_the_frame_in_which_it_lifts()
    {
        Button button = Box<Image>("button", null, 0, 0, 100, 100).Owner.AddComponent<Button>();
        // The click hides the button, so nothing lies under the finger any more when the question
        // is asked.
        button.OnClick.AddListener(() => button.Owner.SetActive(false));
        Host.Input.FeedTouch(7, new(50, 50), TouchPhase.Began);
        Host.Input.FeedTouch(7, new(50, 50), TouchPhase.Ended);
        Frames(2);
        // The finger fed as 7 is asked for as pointer 0. The call without an id must agree with
        // it.
        Assert.Equal((true, true), (Events.IsPointerOverObject(0), Events.IsPointerOverObject()));
        Frames(1);
        Assert.Equal((false, false), (Events.IsPointerOverObject(0), Events.IsPointerOverObject()));
    }

    [Fact]
    public void A_canvas_before_a_camera_with_a_part_of_the_screen_takes_touches_there()
    {
        Camera camera = new SceneObject("camera").AddComponent<Camera>();
        // The upper right quarter of a screen of 1280 by 720, so the canvas measures 640 by 360
        // and begins at (640, 360).
        camera.Viewport = new(0.5f, 0.5f, 0.5f, 0.5f);
        (Canvas.RenderMode, Canvas.WorldCamera) = (CanvasRenderMode.Camera, camera);
        Add<Listener>("corner", null, 540, 260, 100, 100);
        Frames(1);
        // 1270 - 640 = 630 and 710 - 360 = 350, which lies in the corner box. The second tap uses
        // (630, 350) as screen coordinates, outside the viewport, and must reach nothing.
        Tap(1270, 710);
        Assert.Contains("corner click", Heard);
        Heard.Clear();
        Tap(630, 350);
        Assert.Empty(Heard);
    }

    [Fact]
    public void A_mouse_enters_and_leaves_controls_unpressed_and_its_press_does_neither()
    {
        Add<Listener>("a", null, 0, 0, 100, 100);
        Add<Listener>("b", null, 200, 0, 100, 100);
        // Feeds a position and, if down is given, a button change, then runs one frame. Null moves
        // the mouse and leaves the button as it is.
        void Mouse(float x, bool? down = null)
        {
            Host.Input.FeedMousePosition(new(x, 50));
            if (down is { } pressed)
                Host.Input.FeedMouseButton(0, pressed);
            Frames(1);
        }
        // Brings the pointer onto a before the press, so the enter comes from hovering and the
        // press must not add another.
        InputReplay.Parse(["0 move a"]).Step();
        Frames(1);
        Mouse(50, true);
        Mouse(50, false);
        Mouse(50);
        Mouse(250);
        // The mouse leaves without moving to another place, and b must still get its exit.
        Host.Input.FeedMouseLeave();
        Frames(1);
        Assert.Equal(["a enter", "a down", "a up", "a click", "a exit", "b enter", "b exit"], Heard);
    }

    [Fact]
    public void A_finger_leaves_no_hovering_mouse_behind()
    {
        Add<Listener>("a", null, 0, 0, 100, 100);
        Host.Input.FeedMousePosition(new(500, 500));
        Frames(1);
        Host.Input.FeedTouch(7, new(50, 50), TouchPhase.Began);
        Host.Input.FeedTouch(7, new(50, 50), TouchPhase.Ended);
        // Extra frames after the lift. A mouse taken to be at the place of the touch would show up
        // as a second "a enter"; the real one rests at 500, away from the box.
        Frames(4);
        Assert.Equal(["a enter", "a down", "a up", "a click", "a exit"], Heard);
    }

    [Fact]
    public void Keys_do_not_reach_buttons_behind_a_window()
    {
        List<string> clicked = [];
        Button Add(string name, SceneObject? parent, float x)
        {
            Button button = Box<Image>(name, parent, x, 0, 80, 80).Owner.AddComponent<Button>();
            button.OnClick.AddListener(() => clicked.Add(name));
            return button;
        }
        Button left = Add("left", null, 0);
        Add("covered", null, 200);
        left.Select();
        Frames(1);
        // The window covers 0 to 300 and with it both buttons. The button left was selected before
        // and stays so, but Return must not click it nor the arrow move to "covered".
        SceneObject window = Box<Image>("window", null, 0, 0, 300, 300).Owner;
        Frames(1);
        PressKeys(KeyCode.Return, KeyCode.RightArrow);
        Assert.Equal(left.Owner, Events.SelectedObject);
        Add("ok", window, 100);
        Frames(1);
        PressKeys(KeyCode.RightArrow, KeyCode.Return);
        // The list holds "ok" alone, which also proves that the earlier Return clicked nothing.
        Assert.Equal(["ok"], clicked);
    }

    [Fact]
    public void Return_does_not_press_a_tapped_button_again()
    {
        int clicks = 0;
        Button button = Box<Image>("button", null, 0, 0, 80, 80).Owner.AddComponent<Button>();
        button.OnClick.AddListener(() => clicks++);
        Tap(40, 40);
        // After a tap Return must do nothing; only a selection made from code, as below, lets the
        // key click.
        PressKeys(KeyCode.Return);
        Assert.Equal(1, clicks);
        button.Select();
        PressKeys(KeyCode.Return);
        Assert.Equal(2, clicks);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_control_on_a_canvas_that_takes_no_touches_is_reported(bool isCovered)
    {
        List<string> hints = [];
        // The event is static and outlives the test, so the handler is taken off again below. That
        // works because two delegates of the same method on the same list are equal.
        DebugLog.Hinted += hints.Add;
        SceneObject button = Box<Image>("button", null, 0, 0, 80, 80).Owner;
        button.AddComponent<Canvas>();
        button.AddComponent<Button>();
        if (isCovered)
            Box<Image>("window", null, 0, 0, 300, 300);
        Tap(40, 40);
        DebugLog.Hinted -= hints.Add;
        string[] expected = isCovered
            ? []
            : ["button takes no touches, because the Canvas of button has no GraphicRaycaster."];
        Assert.Equal(expected, hints);
    }
}
