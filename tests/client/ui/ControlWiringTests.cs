/*
 * Presses controls in code and checks which hooks of a view they reach. The constructor builds a
 * canvas, an event system and one view. Each test makes controls under that canvas with Make,
 * registers them with the view and runs an action through HeardAfter. That method returns just the
 * hooks fired by the action, in the order of their calls, so the assertions check the sequence as
 * well as the set.
 */
using Stage;
using Stage.UI;
using Stage.UIEvents;
using VQ.UI;

namespace Client.Tests;

/// <summary>Presses controls as a player would, and records the hooks that their view receives.</summary>
public sealed class ControlWiringTests : HostTest
{
    /// <summary>
    /// Each override writes its own word, so an assertion shows which overload a control reached
    /// and not merely that something was called.
    /// </summary>
    private sealed class Screen : VQ_ViewBase
    {
        public readonly List<string> Heard = [];

        public override void OnButtonClick(SceneObject go, Button button) => Heard.Add("click");

        public override void OnButtonClick(SceneObject go, VQ_UIEmptyButton button) => Heard.Add("click empty");

        public override void OnButtonClick(SceneObject go, VQ_RepeatButton button) => Heard.Add("repeat");

        public override void OnButtonClickDown(SceneObject go, Button button) => Heard.Add("down");

        public override void OnButtonClickUp(SceneObject go, Button button) => Heard.Add("up");

        public override void OnButtonClickDown(SceneObject go, VQ_RepeatButton button) => Heard.Add("repeat down");

        public override void OnButtonClickUp(SceneObject go, VQ_RepeatButton button) => Heard.Add("repeat up");

        public override void OnSwitchObjClick(SceneObject go, VQ_SwitchBase sb, bool isOn) =>
            Heard.Add($"switch {isOn}");

        /// <summary>
        /// All four values are written, including those a control leaves at their defaults. A
        /// slider at 0.5 thus gives "slider 0.5 0 False " with a blank at the end, where the text
        /// is empty.
        /// </summary>
        public override void OnValueChange(
            SceneObject go,
            float floatValue,
            int intValue,
            bool boolValue,
            string stringValue
        ) => Heard.Add($"{go.Name} {floatValue} {intValue} {boolValue} {stringValue}");

        public override void OnSliderPointerDown(VQ_UISlider slider, float value) => Heard.Add("slider down");

        public override void OnSliderPointerUp(VQ_UISlider slider, float value) => Heard.Add("slider up");
    }

    private readonly Screen view;

    public ControlWiringTests()
    {
        // Make looks this object up by its name, so the name here and the one there must stay
        // equal.
        SceneObject root = new("canvas", typeof(RectNode));
        root.AddComponent<Canvas>();
        view = new SceneObject("Bag").AddComponent<Screen>();
        new SceneObject("events").AddComponent<EventSystem>();
    }

    private T Make<T>(string name = "control")
        where T : Component
    {
        SceneObject go = new(name, typeof(RectNode));
        go.Node.SetParent(SceneObject.Find("canvas")!.Node, false);
        return go.AddComponent<T>();
    }

    /// <summary>
    /// Clears the list first, so that hooks fired by set-up or an earlier action do not count, and
    /// returns a copy that later clearing cannot change.
    /// </summary>
    private string[] HeardAfter(Action what)
    {
        view.Heard.Clear();
        what();
        return [.. view.Heard];
    }

    private static void Press(Component control) => GuideUtility.SimulateMultiExecute(control.Owner);

    [Fact]
    public void A_control_handed_over_twice_is_heard_once_and_not_at_all_when_taken_back()
    {
        VQ_UIButton button = Make<VQ_UIButton>();
        VQ_UIEmptyButton empty = Make<VQ_UIEmptyButton>();
        VQ_RepeatButton repeat = Make<VQ_RepeatButton>();
        VQ_UISlider slider = Make<VQ_UISlider>();
        // Everything is registered twice. If a second registration added a second listener, each
        // word below would come twice.
        for (int i = 0; i < 2; i++)
        {
            view.RegisterButtonClickEvent(button);
            view.RegisterEmptyButtonClickEvent(empty);
            view.ResisterRepeatButton(repeat);
            view.ResisterVQSlider(slider);
        }
        Assert.Equal(["down", "click", "up"], HeardAfter(() => Press(button)));
        Assert.Equal(["click empty"], HeardAfter(() => Press(empty)));
        // A repeat button reports its click before the down and up, unlike the plain button above,
        // which reports it between them.
        Assert.Equal(["repeat", "repeat down", "repeat up"], HeardAfter(() => Press(repeat)));
        Assert.Equal(["slider down", "slider up"], HeardAfter(() => Press(slider)));

        // One removal has to be enough although each control was registered twice.
        view.UnregisterButtonCLickEvent(button);
        view.UnregisterEmptyButtonClickEvent(empty);
        view.UnregisterRepeatButton(repeat);
        view.UnregisterVQSlider(slider);
        Assert.Empty(
            HeardAfter(() =>
            {
                foreach (Component control in new Component[] { button, empty, repeat, slider })
                    Press(control);
            })
        );
    }

    [Fact]
    public void Values_come_in_the_argument_that_fits_them()
    {
        Slider slider = Make<Slider>("slider");
        Toggle toggle = Make<Toggle>("toggle");
        Dropdown dropdown = Make<Dropdown>("dropdown");
        InputField input = Make<InputField>("input");
        // Two options make index 1, which is chosen below, a valid value.
        dropdown.Options = [new("a"), new("b")];
        view.RegisterSliderEvent(slider);
        view.RegisterToggleEvent(toggle);
        view.RegisterDropDownEvent(dropdown);
        view.RegisterInputFieldEvent(input);
        Assert.Equal(
            ["slider 0.5 0 False ", "toggle 0 0 True ", "dropdown 0 1 False ", "input 0 0 False a"],
            HeardAfter(() =>
            {
                slider.Value = 0.5f;
                Press(toggle);
                dropdown.Value = 1;
                input.TextValue = "a";
            })
        );
    }

    [Theory]
    [InlineData(false, "switch True")]
    [InlineData(true, "switch 0 0 True ")]
    public void A_switch_tells_of_clicks_or_of_values(bool byValue, string heard)
    {
        VQ_SwitchObj sb = Make<VQ_SwitchObj>("switch");
        // With false, a press arrives at OnSwitchObjClick as "switch True". With true, it arrives
        // at OnValueChange, which writes the object's name "switch", two zeros and the value.
        sb.runValChange = byValue;
        view.ResisterSwitchObj(sb);
        Assert.Equal([heard], HeardAfter(() => Press(sb)));
        view.UnregisterSwitchObj(sb);
        Assert.Empty(HeardAfter(() => Press(sb)));
    }

    [Fact]
    public void A_switch_that_is_first_shown_after_its_registration_tells_of_no_click()
    {
        VQ_SwitchObj sb = Make<VQ_SwitchObj>("switch");
        SceneObject page = new("page", typeof(RectNode));
        page.SetActive(false);
        // The copy is made below an inactive page, so it is registered before it has ever been
        // active. Showing the page must record nothing, and the press afterwards proves that the
        // registration still holds.
        SceneObject copy = StageObject.Instantiate(sb.Owner, page.Node);
        view.ResisterSwitchObj(copy.GetComponent<VQ_SwitchObj>());
        Assert.Empty(HeardAfter(() => page.SetActive(true)));
        Assert.Equal(["switch True"], HeardAfter(() => Press(copy.GetComponent<VQ_SwitchObj>()!)));
    }

    [Fact]
    public void An_empty_button_shrinks_for_a_moment_only()
    {
        VQ_UIEmptyButton empty = Make<VQ_UIEmptyButton>();
        empty.Owner.AddComponent<VQ_ButtonScale>();
        view.RegisterEmptyButtonClickEvent(empty);
        Press(empty);
        // One frame after the press the scale is 0.92, and three frames later it must be back at
        // 1.
        Frames(1);
        Assert.Equal(0.92f, empty.Node.LocalScale.X);
        Frames(3);
        Assert.Equal(1f, empty.Node.LocalScale.X);
    }

    [Fact]
    public void A_missing_control_is_reported_with_the_view()
    {
        // The "Bag" in the expected message is the name that the constructor gives to the view's
        // object.
        view.RegisterListView(null);
        Assert.Contains((LogKind.Error, "[UI异常] Bag"), Log);
    }
}
