/*
 * Drives scroll views, toggles, sliders, buttons and dropdowns with simulated pointers, keys and
 * frames, and checks their values, events and layout. List, AddDropdown and Tabs build the
 * controls, and Drag makes a whole press, pull and release. Pointer events can act with no frame
 * between them, while gliding, fading and layout need Frames to let time pass. In the list that
 * List builds, the content's anchored y is the way scrolled from the top, 0 to 800, and the
 * normalized position runs against it, from 1 at the top to 0 at the end.
 */
using Stage.UI;
using Stage.UIEvents;

namespace Stage.Tests;

public sealed class UiControlTests : UiTest
{
    /// <summary>
    /// A view of 200 × 200 at the lower left corner over a content of 200 × 1000 that begins at the top.
    /// </summary>
    private ScrollView List(out RectNode content)
    {
        ScrollView view = Box<Image>("list", null, 0, 0, 200, 200).Owner.AddComponent<ScrollView>();
        view.Owner.AddComponent<RectMask>();
        content = (RectNode)Box("content", view.Owner, 0, 0, 200, 1000).Node;
        // Pivot and anchors sit at the top left corner, so an anchored y of 0 shows the top and a
        // larger one scrolls down. They are set before position and size, which are both measured
        // from them.
        content.Pivot = content.AnchorMin = content.AnchorMax = new(0, 1);
        (content.AnchoredPosition, content.SizeDelta) = (default, new(200, 1000));
        (view.Content, view.Horizontal) = (content, false);
        Frames(1);
        return view;
    }

    /// <summary>
    /// A frame passes after each step, so the view can measure a speed, and the release follows the
    /// last one directly while that speed is fresh. From 20 to 160 the steps land on 55, 90, 125
    /// and 160.
    /// </summary>
    private void Drag(float fromY, float toY, int steps = 4)
    {
        Pointers.Press(0, new(100, fromY));
        for (int i = 1; i <= steps; i++)
        {
            Pointers.Move(0, new(100, fromY + (toY - fromY) * i / steps));
            Frames(1);
        }
        Pointers.Release(0, new(100, toY));
    }

    [Fact]
    public void A_list_follows_the_finger_glides_on_and_comes_to_rest()
    {
        ScrollView view = List(out RectNode content);
        List<float> heard = [];
        view.OnValueChanged.AddListener(p => heard.Add(p.Y));
        Assert.Equal(1f, view.VerticalNormalizedPosition);
        Drag(20, 160);
        float released = content.AnchoredPosition.Y;
        // The move that begins a drag scrolls nothing, so the first 35 of the 140 units are lost
        // and about 105 remain.
        Assert.InRange(released, 100, 140);
        Frames(10);
        Assert.True(content.AnchoredPosition.Y > released + 20);
        Frames(300);
        Assert.Equal(Vector2.Zero, view.Velocity);
        // 800 is the content's 1000 less the view's 200. The last value heard must match the place
        // of rest, so the end of the glide may not go untold.
        Assert.Equal(1f - content.AnchoredPosition.Y / 800f, heard[^1], 3);
    }

    [Fact]
    public void A_second_finger_takes_a_list_over_without_a_jump()
    {
        List(out RectNode content);
        Pointers.Press(0, new(50, 20));
        // This move only starts the drag; the next one, from 40 to 70, scrolls the 30.
        Pointers.Move(0, new(50, 40));
        Pointers.Move(0, new(50, 70));
        Pointers.Press(1, new(150, 120));
        // The second finger takes over with a starting move of its own, which scrolls nothing
        // either. From then on the first finger is ignored, although it goes down by 60.
        Pointers.Move(1, new(150, 140));
        Pointers.Move(0, new(50, 10));
        Assert.Equal(30, content.AnchoredPosition.Y);
        Pointers.Release(0, new(50, 10));
        // From 140 to 150 the second finger adds its 10 to the 30.
        Pointers.Move(1, new(150, 150));
        Assert.Equal(40, content.AnchoredPosition.Y);
    }

    [Theory]
    [InlineData(ScrollView.MovementType.Elastic, 30, 100)]
    [InlineData(ScrollView.MovementType.Clamped, 0, 0)]
    [InlineData(ScrollView.MovementType.Unrestricted, 150, 150)]
    public void Beyond_its_end_a_list_yields_stops_or_goes_on(ScrollView.MovementType movement, float least, float most)
    {
        ScrollView view = List(out RectNode content);
        (view.Movement, view.Inertia) = (movement, false);
        Pointers.Press(0, new(100, 180));
        // The drag starts here and counts from 165. The list is already at its top, so the 150
        // down to 15 go past the end and turn the anchored y negative.
        Pointers.Move(0, new(100, 165));
        Pointers.Move(0, new(100, 15));
        Assert.InRange(-content.AnchoredPosition.Y, least, most);
        Pointers.Release(0, new(100, 15));
        // Inertia is off, yet the elastic list still has to spring back to 0, while the
        // unrestricted one stays where it was left.
        Frames(100);
        Assert.Equal(movement == ScrollView.MovementType.Unrestricted ? -150 : 0, content.AnchoredPosition.Y, 1f);
    }

    [Fact]
    public void A_list_can_be_placed_by_code_and_by_its_bar()
    {
        ScrollView view = List(out RectNode content);
        // The direction from bottom to top puts the bar's 1 at the top, in line with the view's
        // normalized position.
        Scrollbar bar = Box<Image>("bar", null, 300, 0, 20, 200).Owner.AddComponent<Scrollbar>();
        (bar.Direction, bar.HandleRect) = (
            Scrollbar.ScrollDirection.BottomToTop,
            (RectNode)Box<Image>("handle", bar.Owner, 0, 0, 0, 0).Node
        );
        view.VerticalScrollbar = bar;
        // A position of 0.25 is three quarters of the way down: 0.75 × 800 = 600. The bar's size
        // is the visible share of the content, 200 / 1000 = 0.2.
        view.VerticalNormalizedPosition = 0.25f;
        Assert.Equal(600, content.AnchoredPosition.Y, 0.1f);
        Frames(2);
        Assert.Equal((0.2f, 0.25f), (bar.Size, bar.Value));
        bar.Value = 1;
        Assert.Equal(0, content.AnchoredPosition.Y, 0.1f);
    }

    [Fact]
    public void A_group_keeps_one_toggle_on_and_tells_only_changes()
    {
        ToggleGroup group = Box("group", null, 0, 0, 300, 100).AddComponent<ToggleGroup>();
        List<string> heard = [];
        Toggle[] toggles =
        [
            .. Enumerable
                .Range(0, 3)
                .Select(i =>
                {
                    Toggle toggle = Box<Image>($"{i}", group.Owner, i * 100, 0, 100, 100).Owner.AddComponent<Toggle>();
                    toggle.Group = group;
                    toggle.OnValueChanged.AddListener(on => heard.Add($"{i} {on}"));
                    return toggle;
                }),
        ];
        // A group that does not allow all toggles to be off switches the first one on by itself in
        // this frame, and the listener hears it.
        Frames(1);
        Assert.Equal(["0 True"], heard);
        // The toggle that goes off tells its change before the one that comes on.
        Tap(250, 50);
        Tap(250, 50); // the only one that is on stays on
        Assert.Equal(["0 True", "0 False", "2 True"], heard);
        group.AllowSwitchOff = true;
        Tap(250, 50);
        Assert.False(group.AnyTogglesOn());
    }

    [Fact]
    public void A_slider_holds_its_value_between_the_ends_and_follows_the_finger()
    {
        Slider slider = Box<Image>("slider", null, 100, 0, 200, 20).Owner.AddComponent<Slider>();
        Image fill = Box<Image>("fill", slider.Owner, 0, 0, 0, 0);
        slider.MaxValue = 10;
        slider.WholeNumbers = true;
        slider.FillRect = (RectNode)fill.Node;
        List<float> heard = [];
        slider.OnValueChanged.AddListener(heard.Add);
        // 25 is cut to the maximum of 10. 10.3 rounds to 10 as well, which is no change and so is
        // not told.
        slider.Value = 25;
        slider.Value = 10.3f;
        // The slider spans x from 100 to 300. At 150 the value is 2.5 and rounds to the even 2, at
        // 153 it is 2.65 and becomes 3, and at 50, left of the slider, it is held at 0.
        Pointers.Press(0, new(150, 10));
        Pointers.Move(0, new(153, 10)); // no threshold, but the same whole number
        Pointers.Move(0, new(50, 10));
        Assert.Equal([10, 2, 3, 0], heard);
        // The fill's right anchor carries the value as a share of the slider's width.
        slider.NormalizedValue = 0.5f;
        Assert.Equal(0.5f, ((RectNode)fill.Node).AnchorMax.X);
    }

    [Fact]
    public void A_controls_state_shows_in_its_graphic()
    {
        Image image = Box<Image>("button", null, 0, 0, 100, 100);
        Button button = image.Owner.AddComponent<Button>();
        button.Colors = ColorBlock.Default with
        {
            PressedColor = Color.Red,
            DisabledColor = Color.Blue,
            FadeDuration = 0.1f,
        };
        Pointers.Press(0, new(50, 50));
        // Three frames are 0.06 of the fade's 0.1 seconds, so green is still on its way from
        // white's 1 to red's 0. Five more frames complete the fade.
        Frames(3);
        Assert.InRange(image.Renderer.Tint.G, 0.1f, 0.9f);
        Frames(5);
        Assert.Equal(Color.Red, image.Renderer.Tint);
        // The pointer is still down, so the disabled colour has to win over the pressed one.
        button.Interactable = false;
        Frames(10);
        Assert.Equal(Color.Blue, image.Renderer.Tint);
        // The states tint the renderer and leave the image's own colour as it was set.
        Assert.Equal(Color.White, image.Color);
    }

    /// <summary>A dropdown at (100, 400), 200 × 40, whose list below it has room for five entries.</summary>
    private Dropdown AddDropdown(params string[] options)
    {
        Dropdown dropdown = Box<Image>("dropdown", null, 100, 400, 200, 40).Owner.AddComponent<Dropdown>();
        // The template is the pattern of the open list: a masked scroll view whose content holds
        // one item of 40, from which the entries are made. Its inset of 40 from the top is the
        // control's height, so it hangs just below the control.
        SceneObject template = Box<Image>("template", dropdown.Owner, 0, -200, 200, 200).Owner;
        template.AddComponent<RectMask>();
        SceneObject content = Box("content", template, 0, 160, 200, 40);
        template.AddComponent<ScrollView>().Content = (RectNode)content.Node;
        ((RectNode)template.Node).Pivot = ((RectNode)content.Node).Pivot = new(0.5f, 1);
        ((RectNode)template.Node).SetInsetAndSizeFromParentEdge(RectNode.Edge.Top, 40, 200);
        ((RectNode)content.Node).SetInsetAndSizeFromParentEdge(RectNode.Edge.Top, 0, 40);
        Toggle item = Box<Image>("item", content, 0, 0, 200, 40).Owner.AddComponent<Toggle>();
        (dropdown.Template, dropdown.CaptionText) = (
            (RectNode)template.Node,
            Box<Text>("caption", dropdown.Owner, 0, 0, 200, 40)
        );
        // The caption covers the whole control, and the label the whole item. Neither is a raycast
        // target, so a tap meets the control or the item itself.
        dropdown.CaptionText.RaycastTarget = false;
        dropdown.ItemText = Box<Text>("label", item.Owner, 0, 0, 200, 40);
        dropdown.ItemText.RaycastTarget = false;
        // The template is switched off once its parts are in place, so that it does not show while
        // the dropdown is closed.
        template.SetActive(false);
        dropdown.AddOptions([.. options]);
        return dropdown;
    }

    [Fact]
    public void A_dropdown_opens_a_list_of_its_options_and_takes_the_chosen_one()
    {
        Dropdown dropdown = AddDropdown("one", "two", "three");
        int heard = -1;
        dropdown.OnValueChanged.AddListener(v => heard = v);

        Tap(200, 420);
        Frames(1);
        // The list hangs below the control: 3 entries of 40 under its lower edge at 400.
        Tap(200, 300);
        // The entries span 400 to 360, 360 to 320 and 320 to 280, so the tap at 300 hits the
        // third, index 2.
        Assert.Equal((2, "three"), (heard, dropdown.CaptionText!.TextValue));
        Frames(20);
        Assert.False(dropdown.IsExpanded);
        Tap(200, 420);
        Frames(1);
        Tap(900, 100); // beside the list
        Frames(20);
        Assert.Equal((false, 2), (dropdown.IsExpanded, dropdown.Value));
        // The value 2 lies past the end of a list of one, so it falls back to 0 and the caption
        // follows.
        dropdown.Options = [new("only")];
        Assert.Equal((0, "only"), (dropdown.Value, dropdown.CaptionText.TextValue));
    }

    [Fact]
    public void A_long_dropdown_opens_at_the_chosen_option_and_closes_with_escape()
    {
        Dropdown dropdown = AddDropdown([.. Enumerable.Range(0, 30).Select(i => $"{i}")]);
        dropdown.Value = 25;
        Tap(200, 420);
        Frames(2);
        Rect chosen = WorldRect(SceneObject.Find("Item 25: 25")!);
        // The 30 entries are 1200 high and show through 200, from y 400 down to 200. The middle of
        // entry 25 is 25 × 40 + 20 = 1020 below the content's top, so a scroll of 920 puts it in
        // the middle of the view, from 280 to 320.
        Assert.Equal(new Rect(100, 280, 200, 40), chosen);
        Host.Input.FeedKey(KeyCode.Escape, true);
        Frames(20);
        Assert.False(dropdown.IsExpanded);
    }

    [Fact]
    public void A_list_in_a_window_that_grows_from_nothing_opens_at_its_top()
    {
        SceneObject window = Box("window", null, 0, 0, 200, 200);
        ScrollView view = List(out RectNode content);
        view.Node.SetParent(window.Node, false);
        // At zero scale the view has no extent in world space, so nothing it could measure there
        // in ten frames may leave a mark on the content's place.
        window.Node.LocalScale = Vector3.Zero;
        Frames(10);
        window.Node.LocalScale = Vector3.One;
        Frames(1);
        Assert.Equal((0f, 1f), (content.AnchoredPosition.Y, view.VerticalNormalizedPosition));
    }

    [Fact]
    public void A_list_that_was_filled_and_sent_to_its_end_while_hidden_opens_there()
    {
        ScrollView view = List(out RectNode content);
        content.Owner.AddComponent<VerticalLayout>();
        content.Owner.AddComponent<ContentFitter>().VerticalFit = ContentFitter.FitMode.PreferredSize;
        view.Owner.SetActive(false);
        for (int i = 0; i < 20; i++)
            Box($"row {i}", content.Owner, 0, 0, 200, 100);
        // No frame has laid out the rows yet, so by the content's old height of 1000 the end would
        // be at 800. The request has to hold until the 20 rows of 100 make 2000, which puts the
        // end at 1800.
        view.VerticalNormalizedPosition = 0f;
        view.Owner.SetActive(true);
        Frames(2);
        Assert.Equal(1800f, content.AnchoredPosition.Y, 0.1f);
    }

    [Fact]
    public void A_list_made_in_the_middle_of_a_frame_shows_no_needless_bar_in_its_first_picture()
    {
        Scrollbar? bar = null;
        // Make stops at its yield and goes on inside Frames, so the list comes into being in the
        // middle of that frame. A content of 100 fits a view of 200, and the bar has to be hidden
        // before the same frame is over.
        Events.StartRoutine(Make());
        Frames(1);
        Assert.False(bar!.Owner.ActiveSelf);

        System.Collections.IEnumerator Make()
        {
            yield return null;
            ScrollView view = Box("list", null, 0, 0, 200, 200).AddComponent<ScrollView>();
            bar = Box<Scrollbar>("bar", view.Owner, 190, 0, 10, 200);
            view.Content = (RectNode)Box("content", view.Owner, 0, 0, 200, 100).Node;
            (view.VerticalScrollbar, view.VerticalScrollbarVisibility) = (bar, ScrollView.BarVisibility.AutoHide);
        }
    }

    private Toggle[] Tabs(out ToggleGroup group, int count = 3)
    {
        ToggleGroup made = group = Box("tabs", null, 0, 0, 300, 100).AddComponent<ToggleGroup>();
        Toggle[] tabs = new Toggle[count];
        for (int i = 0; i < count; i++)
        {
            tabs[i] = Box<Image>($"{i}", group.Owner, i * 100, 0, 100, 100).Owner.AddComponent<Toggle>();
            tabs[i].Group = made;
        }
        // In this frame the group switches its first tab on, so a test that needs another start
        // chooses tab 1 itself.
        Frames(1);
        return tabs;
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void A_tab_that_is_chosen_while_its_page_is_hidden_is_on_when_the_page_shows(int chosen)
    {
        Toggle[] tabs = Tabs(out ToggleGroup group);
        tabs[1].IsOn = true;
        group.Owner.SetActive(false);
        // Tab 0 comes before the old choice and tab 2 after it. If the page on its return kept
        // just the first tab that is on, or just the last, one of the two cases would fail.
        tabs[chosen].IsOn = true;
        group.Owner.SetActive(true);
        Frames(1);
        Assert.Equal([tabs[chosen]], group.ActiveToggles());
    }

    [Fact]
    public void A_group_that_needs_a_choice_makes_one_when_the_chosen_tab_is_destroyed()
    {
        Toggle[] tabs = Tabs(out ToggleGroup group);
        tabs[1].IsOn = true;
        StageObject.Destroy(tabs[1].Owner);
        // The destruction leaves the group with no tab on, and within these frames it must switch
        // on the first one left, tab 0.
        Frames(2);
        Assert.Equal([tabs[0]], group.ActiveToggles());
    }
}
