using Stage;
using Stage.UI;
using VQ.Manager;

namespace Client.Tests;

public sealed class VideoScreenDrawnTests() : GameTest((320, 240))
{
    private static void AssertColor(Color32 expected, Color32 actual) =>
        Assert.True(
            Math.Abs(expected.R - actual.R) < 8 && Math.Abs(expected.G - actual.G) < 8,
            $"expected {expected}, got {actual}"
        );

    [Fact]
    public void The_opening_video_shows_upright_between_black_bars()
    {
        FfmpegTool.MakeFlashingVideo(AppFrame.Util.DataPath + "Video/cg.mp4", 1);
        VQ_ViewManager.Open<UICGView>();
        Frames(27);
        Texture2D shot = Shot();
        AssertColor(Color.Black, shot.GetPixel(100, 20));
        AssertColor(new(128, 0, 0, 255), shot.GetPixel(100, 80));
        AssertColor(Color.White, shot.GetPixel(100, 160));
    }

    [Fact]
    public void A_controller_shows_its_image_once_prepared_and_returns_each_texture()
    {
        FfmpegTool.MakeFlashingVideo(AppFrame.Util.DataPath + "Video/a.mp4", 1);
        SceneObject canvas = new("canvas", typeof(RectNode), typeof(Canvas));
        SceneObject owner = new("video", typeof(RectNode));
        owner.Node.SetParent(canvas.Node, false);
        owner.SetActive(false);
        VideoPlayerController controller = owner.AddComponent<VideoPlayerController>();
        controller.m_VideoPlayer = owner.AddComponent<VideoPlayer>();
        RawImage image = controller.m_RawImage = owner.AddComponent<RawImage>();
        owner.SetActive(true);
        controller.VideoPath = "../Video/../missing.mp4";
        Texture? first = image.Texture;
        Frames(2);
        Assert.False(image.Enabled);

        controller.VideoPath = "a.mp4";
        Assert.Same(first, image.Texture);
        Frames(27);
        Texture2D shot = Shot();
        AssertColor(new(128, 0, 0, 255), shot.GetPixel(160, 100));
        AssertColor(Color.White, shot.GetPixel(160, 140));
        owner.SetActive(false);
        Assert.Equal(0, FfmpegTool.ProcessesUsing(Folder));
    }
}
