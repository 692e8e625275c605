/*
 * Checks how a scaling animation moves through its delay, its styles and its reversals, and how a
 * view plays such animations when it opens and closes. Time advances 0.1 seconds a frame, so sizes
 * can be predicted frame by frame. Make builds a panel that grows from 1 to 3, and Sizes steps the
 * frames and samples the scale.
 */
using Stage;

namespace Client.Tests;

public sealed class PanelAnimationTests() : HostTest(step: 0.1f)
{
    /// <summary>
    /// The panel is inactive while its fields are set, so that whatever the animation does on being
    /// enabled already sees them. The delay takes 3 frames and the linear growth 10, which is 0.2 a
    /// frame.
    /// </summary>
    private GliderScale Make(Action<GliderScale> set)
    {
        SceneObject panel = new("panel");
        panel.SetActive(false);
        GliderScale glider = panel.AddComponent<GliderScale>();
        glider.formScale = Vector3.One;
        glider.toScale = Vector3.One * 3f;
        glider.duration = 1f;
        glider.delay = 0.3f;
        glider.ease = Tweening.Ease.Linear;
        set(glider);
        panel.SetActive(true);
        return glider;
    }

    /// <summary>The size after each of the steps, in tenths.</summary>
    private int[] Sizes(GliderScale glider, params int[] frames) =>
        [
            .. frames.Select(count =>
            {
                // Counts add up from one sample to the next; a count of 0 reads the present size.
                Frames(count);
                return (int)MathF.Round(glider.Node.LocalScale.X * 10f);
            }),
        ];

    [Theory]
    [InlineData(Glider.Style.Once, new[] { 10, 20, 30, 30, 30 }, 1)]
    [InlineData(Glider.Style.PingPongOnce, new[] { 10, 30, 10, 10, 10 }, 1)]
    [InlineData(Glider.Style.PingPong, new[] { 10, 20, 30, 30, 20 }, 0)]
    [InlineData(Glider.Style.Loop, new[] { 10, 20, 10, 10, 20 }, 0)]
    public void Each_style_goes_its_way_after_the_delay(Glider.Style style, int[] sizes, int completions)
    {
        int done = 0;
        GliderScale glider = Make(g => (g.style, g.CompleteHandler) = (style, () => done++));
        glider.PlayForward();
        // Samples fall at frames 3, 8, 13, 16 and 21. Loop and PingPong wait out the delay again
        // before each pass, so frame 16 shows no movement. PingPongOnce spends only half the
        // duration each way and peaks at frame 8.
        Assert.Equal(sizes, Sizes(glider, 3, 5, 5, 3, 5));
        Assert.Equal(completions, done);
    }

    [Theory]
    [InlineData(Glider.Style.Once, new[] { 30, 28, 20, 10 })]
    [InlineData(Glider.Style.PingPongOnce, new[] { 22, 20, 10, 30 })]
    public void A_reversal_replaces_the_play_that_is_under_way(Glider.Style style, int[] sizes)
    {
        GliderScale glider = Make(g => g.style = style);
        glider.PlayForward();
        // Once is at 20 here, and its reversal starts from the full 30. PingPongOnce is at 22
        // after three of its five growing frames, and its reversal goes on from there: 22 to 10 in
        // five frames, with 19.6 rounded to 20 after the first.
        Frames(style == Glider.Style.Once ? 8 : 6);
        glider.PlayReverse();
        Assert.Equal(sizes, Sizes(glider, 1, 3, 4, 5));
    }

    [Fact]
    public void Playing_an_endless_animation_again_leaves_one()
    {
        GliderScale glider = Make(g => (g.animType, g.style) = (Glider.AnimType.Open, Glider.Style.Loop));
        for (int i = 0; i < 5; i++)
        {
            // Every enabling starts the endless animation, so one left over from an earlier round
            // would show up as a second tween.
            glider.Owner.SetActive(false);
            glider.Owner.SetActive(true);
        }
        Assert.Single(Tweening.Tweens.Find(glider));
    }

    [Fact]
    public void A_view_drives_its_panels_and_hears_when_it_may_go()
    {
        GliderScale open = Make(g => g.animType = Glider.AnimType.Public);
        GliderScale once = Make(g =>
            (g.animType, g.customOpen) = (Glider.AnimType.Custom, Glider.CustomOpenType.OnEnableOnce)
        );
        AutoUIAnim view = new SceneObject("view").AddComponent<AutoUIAnim>();
        view.openAnimList = [open];
        view.closeAnimList = [once];
        view.totalCloseAnimTime = 0.5f;
        Frames(20);
        Assert.Equal(30, Sizes(once, 0)[0]);
        view.PlayOpenAnim(null);
        Assert.Equal([10, 30], Sizes(open, 1, 14));
        Assert.False(once.Enabled);

        int closed = 0;
        // The callback waits for totalCloseAnimTime: 0.5 seconds are five frames, so nothing is
        // heard after the fourth.
        view.PlayCloseAnim(() => closed++);
        Frames(4);
        Assert.Equal(0, closed);
        Frames(1);
        Assert.Equal(1, closed);
        Assert.Equal(30, Sizes(once, 0)[0]);
    }
}
