using Stage;

namespace Client.Tests;

public sealed class TouchEffectDrawnTests() : GameTest((480, 270))
{
    [Fact]
    public void A_touch_shows_a_ring_where_it_is_in_the_screen_s_scale_and_leaves_nothing_behind()
    {
        VQ_ClickFeedbackManager.GetInstance();
        Frames(3); // the window first reports where the real pointer is
        Host.Input.FeedTouch(0, new(100, 90), TouchPhase.Began);
        Frames(7);
        Texture2D shot = Shot();
        Assert.Contains(shot.GetPixels(88, 90, 8, 1), pixel => pixel.R > 0.6f);
        Assert.All(shot.GetPixels(120, 90, 360, 1), pixel => Assert.Equal(0f, pixel.R));
        Frames(20);
        Assert.All(Shot().GetPixels(0, 90, 480, 1), pixel => Assert.Equal(0f, pixel.R));
    }
}
