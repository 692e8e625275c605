/*
 * Checks components that hold a list of looks and switch between them by index: images, texts and
 * mesh texts, along with the switches and toggle groups that drive or resemble them. Most tests
 * author the list and the default index when the control is made, then call SetState and compare
 * its result and the visible properties. The last test does its changes while the page is
 * inactive, because showing the page must not put the default look over them.
 */
using Stage;
using Stage.UI;
using TarnFramework.UI;
using TextMesh;
using VQ.UI;
using ImageState = VQ.UI.VQ_UIImage.StateData;
using TextState = VQ.UI.VQ_UIText.StateData;

namespace Client.Tests;

/// <summary>Multi-state components, and the switches that control them.</summary>
public sealed class StateTests : ControlTest
{
    /// <summary>
    /// Makes looks that set a colour and neither sprite nor size, so a test can tell the current
    /// look from the colour alone.
    /// </summary>
    private static List<ImageState> Colours(params Color[] colours) =>
        [.. colours.Select(c => new ImageState("", false, true, false) { color = c })];

    [Fact]
    public void An_image_takes_on_its_default_look_and_refuses_what_it_lacks()
    {
        VQ_UIImage image = Control<VQ_UIImage>(
            0,
            0,
            10,
            10,
            ("mStateDatas", Colours(Color.Red, Color.Green, Color.Blue)),
            ("mDefaultState", 5)
        );
        // The default of 5 is beyond the three looks and ends up at the last, index 2. That is why
        // SetState(2) is refused as no change, while 3 is refused as out of range.
        Assert.Equal((2, Color.Blue), (image.GetState(), image.Color));
        Assert.False(image.SetState(2));
        Assert.False(image.SetState(3));
        Assert.True(image.SetState(0));
        Assert.Equal(Color.Red, image.Color);

        VQ_UIImage single = Control<VQ_UIImage>(
            0,
            0,
            10,
            10,
            ("mStateDatas", Colours(Color.Red)),
            ("mDefaultState", 0)
        );
        // A list with a single look is not treated as multi-state: even a forced change is
        // refused, and the colour stays white.
        Assert.False(single.SetState(0, true));
        Assert.False(single.AffectedByParent);
        Assert.Equal(Color.White, single.Color);
    }

    [Fact]
    public void A_look_brings_its_sprite_and_its_size()
    {
        Sprite star = Sprite.Create(new Texture2D(20, 40) { Name = "star" }, new(0, 0, 20, 40), default);
        // The first look takes the size of its sprite, 20 by 40. The second gives its own size of
        // 7 by 9. The third claims a sprite but names none.
        VQ_UIImage image = Control<VQ_UIImage>(
            0,
            0,
            10,
            10,
            (
                "mStateDatas",
                (List<ImageState>)
                    [
                        new("own", true, "star", star, false, default, true, true, default),
                        new("given", false, "", null, false, default, true, false, new(7, 9)),
                        new("nameless", true, false, false),
                    ]
            )
        );
        image.SetState(0);
        Assert.Equal((star, new Vector2(20, 40)), (image.Sprite, image.RectNode!.Rect.Size));
        image.SetState(1);
        Assert.Equal(new Vector2(7, 9), image.RectNode.Rect.Size);
        // A look without a sprite name leaves the previous sprite in place and writes a message to
        // the log.
        image.SetState(2);
        Assert.Same(star, image.Sprite);
        Assert.Contains(Log, line => line.Text.Contains("SpriteName"));
    }

    [Fact]
    public void A_switch_changes_what_lies_below_it_and_tells_its_view()
    {
        VQ_SwitchButton sw = Control<VQ_SwitchButton>(0, 0, 100, 100, ("IsOn", true));
        // Gives the switch a graphic, so that there is something for the taps to hit.
        sw.Owner.AddComponent<Image>();
        VQ_UIImage part = Control<VQ_UIImage>(
            sw.Owner,
            0,
            0,
            10,
            10,
            ("mStateDatas", Colours(Color.Red, Color.Green)),
            ("m_affectedByParent", false)
        );
        List<bool> heard = [];
        sw.OnClick = (_, _, on) => heard.Add(on);
        Tap(50, 50);
        Assert.Equal((Color.Red, false), (part.Color, sw.IsOn));
        // A part that is inactive must follow too, or it would show the wrong look when it comes
        // back. Off selects look 0, red, and on selects look 1, green.
        part.Owner.SetActive(false);
        Tap(50, 50);
        Assert.Equal((Color.Green, true), (part.Color, sw.IsOn));
        Assert.Equal([false, true], heard);
    }

    [Fact]
    public void A_switch_of_two_objects_shows_one()
    {
        SceneObject on = Box("on", null, 0, 0, 10, 10);
        SceneObject off = Box("off", null, 0, 0, 10, 10);
        VQ_SwitchObj sw = Control<VQ_SwitchObj>(0, 0, 100, 100, ("g_ON", on), ("g_OFF", off));
        // IsOn was not authored, so this is the off position, applied without a call to the
        // setter.
        Assert.Equal((false, true), (on.ActiveSelf, off.ActiveSelf));
        sw.IsOn = true;
        Assert.Equal((true, false), (on.ActiveSelf, off.ActiveSelf));
    }

    [Fact]
    public void A_group_may_begin_with_all_off()
    {
        VQ_ToggleGroup group = Control<VQ_ToggleGroup>(0, 0, 10, 10);
        Toggle[] toggles =
        [
            Control<Toggle>(0, 0, 10, 10, ("Group", group)),
            Control<Toggle>(0, 0, 10, 10, ("Group", group)),
        ];
        // Lets the group run for two frames, in which it could have switched a toggle on by
        // itself.
        Frames(2);
        Assert.False(group.AnyTogglesOn());
        toggles[1].IsOn = true;
        // Turning on the second toggle to be set must turn off the one set before it.
        toggles[0].IsOn = true;
        Assert.False(toggles[1].IsOn);
    }

    [Fact]
    public void A_text_goes_through_its_colours()
    {
        // The empty strings in the looks leave the authored text alone. The last flag decides
        // whether the colour applies, and the blue look has it off.
        VQ_UIText text = Control<VQ_UIText>(
            0,
            0,
            100,
            20,
            ("TextValue", "as made"),
            ("mDefaultState", 1),
            (
                "mStateDatas",
                (List<TextState>)
                    [
                        new("", "", 0, Color.Red, true),
                        new("", "", -1, Color.Green, true),
                        new("", "", 0, Color.Blue, false),
                    ]
            )
        );
        Assert.Equal((1, Color.Green, "as made"), (text.GetState(), text.Color, text.text));
        // The change to look 2 succeeds although nothing visible changes, and the text stays
        // green.
        Assert.True(text.SetState(2));
        Assert.Equal(Color.Green, text.Color);
        // Forcing does not help an index that is out of range.
        Assert.False(text.SetState(3, true));
        Assert.True(text.ResetState());
        Assert.False(text.AddState("no state"));
    }

    [Fact]
    public void Looks_of_a_mesh_text_can_be_added_changed_and_removed()
    {
        TextMeshLabel label = Control<TextMeshLabel>(0, 0, 100, 20, ("TextValue", "as made"));
        PntStateData red = PntStateData.Default with { overrideColor = true, color = Color.Red };
        PntStateData blue = red with { color = Color.Blue };
        UIPennant states = On<UIPennant>(
            label.Owner,
            ("mStateDatas", (List<PntStateData>)[red, blue]),
            ("mDefaultState", 1)
        );
        Assert.Equal(("as made", Color.Blue), (states.text, label.Color));
        // Index 2 equals the count and appends. Inserting red at 1 then gives red, red, blue,
        // default, so the count is 4 and index 1 is red.
        states.AddState(PntStateData.Default, 2);
        states.AddState(red, 1);
        Assert.Equal((4, Color.Red), (states.StateCount, states.GetState(1)!.Value.color));
        // Index 4 is past the end and refused, but -1 is accepted and removes a look, leaving
        // three. Changing index 7 is accepted as well without lengthening the list, so index 3 is
        // still null below.
        Assert.False(states.RemoveState(4));
        Assert.True(states.RemoveState(-1));
        Assert.True(states.ChangeStateData(7, blue));
        Assert.True(states.SetState(0));
        Assert.Equal(Color.Red, label.Color);
        Assert.Null(states.GetState(3));
    }

    [Fact]
    public void Looks_that_are_set_on_a_hidden_page_stay_when_it_is_shown()
    {
        SceneObject page = Box("page", null, 0, 0, 100, 100);
        // The page is hidden before its controls are made, so their default looks are due only
        // when it is shown.
        page.SetActive(false);
        (string, object?)[] authored = [("mStateDatas", Colours(Color.Red, Color.Green)), ("mDefaultState", 0)];
        VQ_UIImage chosen = Control<VQ_UIImage>(page, 0, 0, 10, 10, authored);
        // Nothing is done to this one; it proves that the default look is still applied where no
        // one interfered.
        VQ_UIImage untouched = Control<VQ_UIImage>(page, 0, 0, 10, 10, authored);
        Sprite star = Sprite.Create(new Texture2D(20, 40) { Name = "star" }, new(0, 0, 20, 40), default);
        // The default look brings the star sprite, which must win over neither a sprite set by
        // hand nor one cleared by hand.
        ImageState[] icons =
        [
            new("", true, "star", star, false, default, false, false, default),
            .. Colours(Color.Red),
        ];
        VQ_UIImage icon = Control<VQ_UIImage>(
            page,
            0,
            0,
            10,
            10,
            ("mStateDatas", icons.ToList()),
            ("mDefaultState", 0)
        );
        Sprite portrait = Sprite.Create(new Texture2D(9, 9), new(0, 0, 9, 9), default);
        TextMeshLabel label = Control<TextMeshLabel>(page, 0, 0, 100, 20);
        PntStateData red = PntStateData.Default with { overrideColor = true, color = Color.Red };
        UIPennant pennant = On<UIPennant>(
            label.Owner,
            ("mStateDatas", (List<PntStateData>)[red, red with { color = Color.Green }]),
            ("mDefaultState", 0)
        );

        VQ_UIImage emptied = Control<VQ_UIImage>(
            page,
            0,
            0,
            10,
            10,
            ("Sprite", portrait),
            ("mStateDatas", icons.ToList()),
            ("mDefaultState", 0)
        );
        VQ_UIImage tinted = Control<VQ_UIImage>(page, 0, 0, 10, 10, authored);
        VQ_UIText caption = Control<VQ_UIText>(
            page,
            0,
            0,
            10,
            10,
            ("mStateDatas", (List<TextState>)[new("", "", 0, Color.Red, true)]),
            ("mDefaultState", 0)
        );
        TextMeshLabel name = Control<TextMeshLabel>(page, 0, 0, 100, 20);
        // This look would set both a red colour and a text from the table, so the name and the
        // colour given below each have something to withstand.
        UIPennant named = On<UIPennant>(
            name.Owner,
            ("mStateDatas", (List<PntStateData>)[red with { use_i18n = true, tableID = 1 }]),
            ("mDefaultState", 0)
        );

        // All changes come before the page is shown. They take different routes: by index, by
        // property, by colour string, and directly on the label under the pennant.
        chosen.SetState(1);
        pennant.SetState(1);
        icon.sprite = portrait;
        emptied.sprite = null;
        tinted.SetColor("#0000ff");
        caption.Color = Color.Blue;
        named.text = "Mira";
        named.Native!.Color = Color.Blue;
        page.SetActive(true);
        // An index chosen while hidden replaces the default, whereas the untouched image goes to
        // its default, 0 and red.
        Assert.Equal((1, Color.Green), (chosen.GetState(), chosen.Color));
        Assert.Equal((0, Color.Red), (untouched.GetState(), untouched.Color));
        Assert.Equal((Color.Green, portrait), (label.Color, icon.Sprite));
        Assert.True(emptied.Sprite == null);
        // These three kept look 0, whose colour is red, so blue shows that the colour set by hand
        // outlived the default look.
        Assert.Equal([Color.Blue, Color.Blue, Color.Blue], [tinted.Color, caption.Color, name.Color]);
        Assert.Equal("Mira", name.TextValue);
    }
}
