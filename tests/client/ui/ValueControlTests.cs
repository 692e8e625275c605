using Stage;
using Stage.UI;
using VQ.UI;

namespace Client.Tests;

/// <summary>Controls that hold or show a value.</summary>
public sealed class ValueControlTests : ControlTest
{
    [Fact]
    public void A_slider_shows_its_text_and_tells_of_the_finger()
    {
        Text label = Box<Text>("label", null, 0, 100, 100, 20);
        VQ_UISlider slider = Control<VQ_UISlider>(0, 0, 200, 20, ("m_Text", label));
        slider.Owner.AddComponent<Image>();
        slider.FillRect = (RectNode)Box("fill", slider.Owner, 0, 0, 200, 20).Node;
        List<string> heard = [];
        slider.SetPointerDownEvent(value => heard.Add($"down {value}"));
        slider.SetPointerUpEvent(value => heard.Add($"up {value}"));
        slider.SetSliderEvent(value => heard.Add($"value {value}"));
        Frames(1);
        Pointers.Press(0, new(50, 10));
        Pointers.Move(0, new(100, 10));
        Pointers.Release(0, new(100, 10));
        Assert.Equal(["value 0.25", "down 0.25", "value 0.5", "up 0.5"], heard);
        slider.SetValueWithText(0.7f, "70 %");
        slider.SetText("");
        Assert.Equal((0.7f, "70 %"), (slider.Value, label.TextValue));
    }

    [Fact]
    public void A_progress_bar_keeps_within_its_ends()
    {
        SceneObject root = Box("bar", null, 0, 0, 100, 20);
        Box<VQ_UIImage>("Progress", root, 0, 0, 100, 20);
        VQ_UIProgress bar = root.AddComponent<VQ_UIProgress>();
        float heard = 0;
        bar.onValueChanged = value => heard = value;
        bar.Value = 1.5f;
        Assert.Equal((1f, 1.5f), (bar.Value, heard));
        Assert.Equal(-1f, Control<VQ_UIProgress>(0, 0, 10, 10).Value);
    }

    [Fact]
    public void Values_can_be_set_before_their_page_is_first_shown()
    {
        SceneObject page = Box("page", null, 0, 0, 100, 20);
        page.SetActive(false);
        SceneObject root = Box("bar", page, 0, 0, 100, 20);
        VQ_UIImage fill = Box<VQ_UIImage>("Progress", root, 0, 0, 100, 20);
        root.AddComponent<VQ_UIProgress>().Value = 0.5f;
        VQ_UIObjectPropertyData parts = root.AddComponent<VQ_UIObjectPropertyData>();
        parts.Data = [fill.Owner];
        Assert.Equal((0.5f, fill.Owner), (fill.FillAmount, parts.Get("Progress")));
    }

    [Fact]
    public void Lost_health_trails_behind()
    {
        SceneObject root = Box("health", null, 0, 0, 100, 20);
        Slider first = Box<Slider>("BloodSlider", root, 0, 0, 100, 20);
        Slider second = Box<Slider>("SliderTwo", first.Owner, 0, 0, 100, 20);
        VQ_BloodBar bar = root.AddComponent<VQ_BloodBar>();
        bar.InitValue(1);
        bar.SetValue(0.4f);
        Assert.Equal((0.4f, 1f), (first.Value, second.Value));
        Wait(0.4f);
        Assert.Equal(0.7f, second.Value, 0.04f);
        Wait(0.5f);
        Assert.Equal(0.4f, second.Value, 3);
        bar.SetValue(0.7f);
        Assert.Equal(0.7f, second.Value);
    }

    [Theory]
    [InlineData("[a-z]", "aBc1", "ac")]
    [InlineData(@"[\S\s]+", "aB😀", "aB😀")]
    public void A_field_takes_the_characters_of_its_range(string range, string typed, string taken)
    {
        VQ_InputField field = Control<VQ_InputField>(0, 0, 200, 30, ("canInputRange", range));
        field.Owner.AddComponent<Image>();
        field.TextComponent = Box<Text>("text", field.Owner, 0, 0, 200, 30);
        Frames(1);
        Tap(50, 10);
        Frames(1);
        Assert.True(field.IsFocused);
        List<string> ended = [];
        field.OnEndEdit.AddListener(ended.Add);
        Host.Input.FeedText(typed);
        Frames(1);
        Tap(150, 10); // moves the caret
        Frames(1);
        Assert.Equal((true, 0), (field.IsFocused, ended.Count));
        Assert.Equal(taken, field.TextValue);
        Assert.Equal(taken != typed, Log.Exists(line => line.Text == "addedChar is emoji."));
    }

    [Fact]
    public void A_drop_down_turns_its_arrow_and_marks_the_chosen_entry()
    {
        Sprite up = Picture("up");
        Sprite down = Picture("down");
        Image arrow = Box<Image>("arrow", null, 0, 0, 10, 10);
        SceneObject root = Box("drop-down", null, 0, 300, 200, 30);
        SceneObject template = Box("template", root, 0, -100, 200, 100);
        SceneObject entry = Box("entry", template, 0, 70, 200, 30);
        entry.AddComponent<Toggle>();
        template.AddComponent<Image>();
        On<VQ_UIImage>(
            Box("mark", entry, 0, 0, 10, 10),
            (
                "mStateDatas",
                (List<VQ_UIImage.StateData>)
                    [
                        new("", false, true, false) { color = Color.Red },
                        new("", false, true, false) { color = Color.Green },
                    ]
            )
        );
        VQ_Dropdown control = On<VQ_Dropdown>(
            root,
            ("Template", template.Node),
            ("showStateIcon", up),
            ("hideStateIcon", down),
            ("mArrow", arrow),
            ("syncChildState", true)
        );
        control.AddOptions(["one", "two", "three"], [up]);
        Assert.Equal(
            [("one", up), ("two", up), ("three", up)],
            control.Options.Select(option => (option.Text, option.Image!))
        );
        control.Value = 1;
        Frames(1);
        Assert.Same(down, arrow.Sprite);
        control.Show();
        Assert.Same(up, arrow.Sprite);
        SceneNode list = root.Node.Find("Dropdown List")!;
        Assert.Equal(
            [Color.Red, Color.Green, Color.Red],
            list.GetComponentsInChildren<VQ_UIImage>().Select(image => image.Color)
        );
        control.Hide();
        Wait(0.5f);
        Assert.Same(down, arrow.Sprite);
    }

    private static Sprite Picture(string name) =>
        Sprite.Create(new Texture2D(4, 4) { Name = name }, new(0, 0, 4, 4), default);
}
