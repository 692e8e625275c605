/*
 * Plays small videos made by ffmpeg through a MediaPlayer and checks picture, sound, events and
 * clean-up. Play records each event as a number, and the tests compare the whole list: 0 to 4 for
 * a video that runs to its end, 0 to 3 for one that loops, and a lone 6 for a failure. Most tests
 * advance the host in fixed frames of 0.02 seconds, while one runs in real time.
 */
using System.Diagnostics;
using Stage;

namespace Stage.Tests;

public sealed class VideoTests : HostTest
{
    private readonly List<int> events = [];

    private string FileOf(string name) => Path.Combine(Host.Options.Data, name);

    private MediaPlayer Play(string name)
    {
        MediaPlayer player = new SceneObject("video").AddComponent<MediaPlayer>();
        player.Path = name;
        player.Events += (_, kind, _) => events.Add((int)kind);
        return player;
    }

    /// <summary>
    /// The names are ordinary file names that ffmpeg could misread, the first as an option and the
    /// second as its concat protocol.
    /// </summary>
    [Theory]
    [InlineData("-y.mp4")]
    [InlineData("concat:a|b.webm")]
    public void Flash_and_beep_stay_within_one_picture_of_each_other(string name)
    {
        FfmpegTool.MakeFlashingVideo(FileOf(name), 3);
        MediaPlayer player = Play(name);
        List<bool> isWhite = [];
        // 165 frames are 3.3 seconds, so the end of the three-second video and the events that
        // follow it fall within the recording.
        Recording heard = Recording.Of(
            Host,
            165,
            _ => isWhite.Add(player.Texture != null && player.Texture.GetPixel(32, 28).G > 0.9f)
        );
        for (int second = 0; second < 3; second++)
        {
            // The search starts at the frame where this second begins, 50 frames to a second. If
            // no flash is found, the index -1 gives -0.02, and a missing beep gives nearly 0, so
            // either fails the comparisons below.
            double flash = isWhite.IndexOf(true, second * 50) * 0.02;
            double beep = Array.FindIndex(heard.Left, second * 48_000, sample => sample > 0.2f) / 48_000.0;
            Assert.Equal(second + 0.52, beep, 0.02);
            Assert.Equal(beep, flash, 0.034);
        }
        Assert.Equal([0, 1, 2, 3, 4], events);
        // At the end of the video its ffmpeg processes and its voice in the mixer must be gone,
        // without the player being destroyed.
        Assert.Equal((0, 0), (FfmpegTool.ProcessesUsing(Folder), Host.Audio.Mixer.VoiceCount));
    }

    [Fact]
    public void A_video_without_sound_plays_to_its_end_in_real_time()
    {
        FfmpegTool.MakeFlashingVideo(FileOf("cg.mp4"), 1, withSound: false);
        Host.Clock.Step = null;
        Play("cg.mp4");
        Stopwatch time = Stopwatch.StartNew();
        StepUntil(() =>
        {
            Thread.Sleep(5);
            return events.Count == 5;
        });
        Assert.Equal([0, 1, 2, 3, 4], events);
        // Guards against a silent video that rushes through its pictures because no sound sets the
        // pace.
        Assert.True(time.Elapsed.TotalSeconds > 0.95);
    }

    /// <summary>
    /// The file is missing, empty, or a script for ffmpeg's concat format. The script names
    /// other.mp4, which exists and can be played, so the last case passes only if the script is not
    /// followed.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("ffconcat version 1.0\nfile other.mp4\n")]
    public void A_missing_or_false_video_is_logged_and_reports_an_error(string? text)
    {
        FfmpegTool.MakeFlashingVideo(FileOf("other.mp4"), 1);
        if (text is not null)
            File.WriteAllText(FileOf("cg.mp4"), text);
        MediaPlayer player = Play("cg.mp4");
        Frames(3);
        Assert.Equal([6], events);
        Assert.True(player.Texture == null);
        Assert.Single(Log, line => line.Text.Contains("cannot be played"));
    }

    [Fact]
    public void Without_ffmpeg_a_video_reports_an_error_that_names_the_program()
    {
        FfmpegTool.MakeFlashingVideo(FileOf("cg.mp4"), 1);
        // Looping is on so that the single 6 below also shows that a failed video is not started
        // again in each frame.
        Play("cg.mp4").Loop = true;
        FfmpegTool.WhileMissing(() => Frames(3));
        Assert.Equal([6], events);
        Assert.Single(Log, line => line.Text.Contains("ffmpeg cannot be started"));
    }

    [Fact]
    public void A_loop_never_finishes_can_be_muted_and_its_decoders_end_with_the_host()
    {
        FfmpegTool.MakeFlashingVideo(FileOf("cg.mp4"), 1);
        MediaPlayer player = Play("cg.mp4");
        player.Loop = true;
        player.IsMuted = true;
        Assert.Equal(0f, Recording.Of(Host, 50).Peak);
        player.IsMuted = false;
        // 60 frames are 1.2 seconds, longer than the video, so a beep is heard wherever the loop
        // happens to stand.
        Assert.InRange(Recording.Of(Host, 60).Peak, 0.3f, 0.6f);
        Assert.Equal([0, 1, 2, 3], events);

        FfmpegTool.MakeFlashingVideo(FileOf("long.mp4"), 10);
        Play("long.mp4");
        Frames(2);
        // The video lasts ten seconds, so both decoder processes are still at work when the host
        // is disposed and have to be ended by it.
        Assert.Equal(2, FfmpegTool.ProcessesUsing(FileOf("long.mp4")));
        Host.Dispose();
        Assert.Equal(0, FfmpegTool.ProcessesUsing(Folder));
    }
}
