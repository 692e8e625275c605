/*
 * Checks two helpers for touch: the simulated press on an object, and the search for what lies
 * under a screen position. The first test collects listener calls in one list over several
 * presses, so its expected order covers them all.
 */
using Stage;
using Stage.UI;
using VQ.UI;

namespace Client.Tests;

public sealed class GuideTests : ControlTest
{
    [Fact]
    public void The_tutorial_presses_a_button_itself_and_turns_a_toggle_over()
    {
        VQ_UIButton button = Control<VQ_UIButton>(0, 0, 100, 100);
        List<string> heard = [];
        button.OnButtonPointerDown!.AddListener(() => heard.Add("down"));
        button.OnButtonPointerUp!.AddListener(() => heard.Add("up"));
        button.OnClick.AddListener(() => heard.Add("click"));
        SceneObject label = Box("label", button.Owner, 0, 0, 50, 50);
        // This press adds nothing, as a label without a control does not pass it up to its button.
        // Only the next call gives down, click and up.
        GuideUtility.SimulateMultiExecute(label);
        GuideUtility.SimulateMultiExecute(button.Owner);
        Toggle toggle = label.AddComponent<Toggle>();
        toggle.OnValueChanged.AddListener(isOn => heard.Add($"{isOn}"));
        // With a toggle below the button, the same call turns the toggle over and the button hears
        // nothing.
        GuideUtility.SimulateMultiExecute(button.Owner);
        Assert.Equal(["down", "click", "up", "True"], heard);
    }

    [Fact]
    public void Hidden_touch_controls_still_lie_under_the_finger()
    {
        TapwiseUntil holder = Control<TapwiseUntil>(0, 0, 200, 200);
        SceneObject stick = Box<Image>("stick", holder.Owner, 0, 0, 100, 100).Owner;
        SceneObject window = Box<Image>("window", null, 50, 50, 100, 100).Owner;
        holder.SetTapwiseShowState(false);
        Frames(1);
        Assert.Equal(0f, holder.GetComponent<CanvasGroup>()!.Alpha);
        // The point 25 lies in the stick only. The point 75 lies in both boxes, and the window
        // wins. The point 175 lies in the holder alone, which does not count.
        Assert.Equal(
            [stick, window, null],
            new[] { 25f, 75f, 175f }.Select(at => holder.IsScreenPositionOverUI(new(at, at)))
        );
    }
}
