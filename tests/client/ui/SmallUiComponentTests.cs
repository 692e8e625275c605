/*
 * Checks small UI components one at a time: a breathing fade, a rotation, a stretch, a prefab
 * placeholder and a cut-out marker. Each test adds its component with settings filled in by a
 * callback, steps frames of 0.02 seconds where time matters, and reads the resulting state.
 */
using Stage;
using Stage.UI;

namespace Client.Tests;

public sealed class SmallUiComponentTests : ProbeTest
{
    [Fact]
    public void A_breathing_panel_follows_its_curve_and_starts_over()
    {
        // The curve rises by 5 a second, so five frames give 0.5. It ends at 0.19, is passed at
        // frame 10 and starts over there; frame 12 is therefore 0.04 seconds into the second
        // round, at 0.2.
        var panel = Add<BreathAnimation>(added => added.curve = AnimationCurve.Linear(0f, 0f, 0.19f, 0.95f));
        CanvasGroup group = panel.GetComponent<CanvasGroup>()!;
        Assert.Equal(0f, group.Alpha);
        Frames(5);
        Assert.Equal(0.5f, group.Alpha, 0.01f);
        Frames(7);
        Assert.Equal(0.2f, group.Alpha, 0.01f);
    }

    [Fact]
    public void A_rotating_panel_can_make_a_full_turn()
    {
        // As orientations, 0 and 360 degrees are the same, so a shortest-path blend would not move
        // at all. Halfway through a real turn the panel is upside down.
        var panel = Add<GliderRotation>(added =>
            (added.endRotation, added.duration, added.ease) = (new(0f, 0f, 360f), 1f, Tweening.Ease.Linear)
        );
        panel.PlayForward();
        Frames(40); // The delay and half of the turn.
        AssertNear(-Vector3.Up, panel.Node.Up);
    }

    [Fact]
    public void A_stretched_panel_gives_up_half_of_the_extra_height_once()
    {
        RectNode screen = Add<Image>().RectNode!;
        screen.SizeDelta = new(100f, 1280f);
        var panel = (RectNode)Add<VQ_Stretch>(added => added.reference = screen).Node;
        panel.SizeDelta = new(50f, 500f);
        // Several frames pass to show that the height drops by 100 in total and not again on every
        // frame.
        Frames(3);
        Assert.Equal((new Vector2(50f, 400f), 200f), (panel.SizeDelta, panel.AnchoredPosition.Y));
    }

    [Fact]
    public void A_copy_of_a_live_object_has_its_effect_once()
    {
        SceneObject effect = SceneObject.Detached("effect", true);
        effect.AddComponent<ParticleSystem>();
        var placeholder = Add<VQ.UI.VQ_VirtualPrefab>(added => added.prefab = effect);
        // The placeholder may already hold its effect when it is copied; a copy that kept that
        // child and also made its own would have two.
        SceneObject copy = StageObject.Instantiate(placeholder.Owner);
        Frames(1);
        Assert.Equal((1, 1), (placeholder.Node.ChildCount, copy.Node.ChildCount));
    }

    [Fact]
    public void The_marker_of_the_cut_out_takes_its_side_when_it_is_shown()
    {
        var marker = Add<VQ_HairWindow>();
        (marker.Offset, marker.LeftHair, marker.RightHair) = (new("Offset"), Add<Image>(), Add<Image>());
        marker.ShowHair = false;
        // While hidden, a change of side is only remembered: the left marker stays active until
        // ShowHair applies the new side.
        marker.RightSide = true;
        Assert.True(marker.LeftHair.Owner.ActiveSelf);
        marker.ShowHair = true;
        Assert.Equal((false, true), (marker.LeftHair.Owner.ActiveSelf, marker.RightHair.Owner.ActiveSelf));
    }
}
