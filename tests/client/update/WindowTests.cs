using System.Text.RegularExpressions;
using Packer;
using Stage;
using Stage.UI;
using VQ.Manager;

namespace Client.Tests;

/// <summary>What the update window shows and asks.</summary>
public sealed class WindowTests : UpdateTest
{
    private const int Megabyte = 1 << 20;

    [Theory]
    [InlineData(6, null)]
    [InlineData(5, Ok)]
    [InlineData(5, Cancel)]
    public void Less_room_than_twice_the_next_rounds_need_is_a_question(int free, string? answer)
    {
        Server.Offer(
            [Server.Entry(1, "a.bin", new byte[Megabyte]) + Server.Entry(1, "b.bin", new byte[2 * Megabyte], 2)],
            hotCount: 2
        );
        Start();
        Running.Device.FreeMegabytes = free;
        Assert.StartsWith("1024.00KB", NextBox());
        Press(Ok);
        if (answer is not null)
        {
            Assert.Contains("6.00MB", Box);
            Assert.Equal(("Go on", "Quit"), (TextOf(Ok + "/Text"), TextOf(Cancel + "/Text")));
            Press(answer);
        }
        Assert.Equal(
            (answer == Cancel, answer != Cancel),
            (Running.WantsToEnd, Events.Contains("OnFileDownloadStart"))
        );
    }

    [Theory]
    [InlineData("big.bin", "4.00MB")]
    [InlineData("big.zip", "8.00MB")] // extracted files are larger than their archive
    public void A_disk_that_fills_up_is_told_as_such(string name, string needed)
    {
        Server.Offer([Server.Entry(1, name, new byte[4 * Megabyte])]);
        Server.Settings(1, retries: 0);
        Server.Misbehave = request => request.Path.EndsWith("big.bin") ? Fault.Broken : Fault.None;
        Start();
        NextBox();
        Press(Ok);
        Running.Device.FreeMegabytes = 3;
        Assert.Contains(needed, NextBox());
        Assert.Contains("not enough space", Box);
        Running.Device.FreeMegabytes = 100;
        Press(Ok);
        Assert.DoesNotContain("space", NextBox());
    }

    [Fact]
    public void Also_while_a_failure_is_shown_a_repair_deletes_what_was_downloaded_and_ends_the_program()
    {
        Server.Offer([Server.Entry(1, "a.txt", "a")]);
        Install();
        Server.Misbehave = _ => Fault.Broken;
        Start();
        NextBox();
        foreach (string button in new[] { "btn_Fix", Cancel, "btn_Fix", Ok })
        {
            Assert.True(File.Exists(Data + "a.txt") && !Running.WantsToEnd);
            Press(button);
        }
        Assert.True(!File.Exists(Data + "a.txt") && Running.WantsToEnd && Update.GetIsFixRes());
    }

    [Fact]
    public void A_question_about_repair_waits_for_its_answer_and_loses_no_other_question()
    {
        Server.Offer([Server.Entry(1, "a.txt", "a")]);
        Start();
        Press("btn_Fix");
        Until(() => Events[^1].StartsWith("OnDownloadSizeSuccess"));
        Assert.Contains("Repair", Box);
        Press(Cancel);
        Assert.Contains("new data", Box);
        Press(Ok);
        Press("btn_Fix");
        Until("OnUpdateFinish 1 None");
        Wait(5);
        Assert.Contains("Repair", Box);
        Assert.Empty(Heard);
        Press(Cancel);
        UntilGame();
    }

    [Fact]
    public void A_repair_during_a_download_deletes_the_lists_first_and_ends_the_program()
    {
        string first = Server.Entry(1, "a.txt", "a") + Server.Zip(1, "Res/one.zip", 1, ("one.txt", "one"));
        Server.Offer([first]);
        Install();
        Server.Offer([first, Server.Entry(2, "Res/b.bin", new byte[4 * Megabyte])]);
        Server.Misbehave = request => request.Path.EndsWith("b.bin") ? Fault.Stall : Fault.None;
        Start();
        Press(Ok);
        UntilPartial("Res/b.bin", Megabyte);
        using FileSystemWatcher watcher = new(Data) { EnableRaisingEvents = true };
        List<string> deleted = [];
        watcher.Deleted += (_, change) => deleted.Add(change.Name!);
        Press("btn_Fix");
        Press(Ok);
        Assert.True(Running.WantsToEnd);
        Assert.True(!Directory.Exists(Data) || FilesOf(Data) is []);
        Assert.True(SpinWait.SpinUntil(() => deleted.Contains("a.txt"), 60_000));
        Assert.Equal(["update.txt", "SubUpdate.txt", "nextUpdate.txt", "unpacked.txt"], deleted[..4]);
    }

    [Fact]
    public void Thai_gets_its_own_font_in_the_lines_and_in_both_boxes()
    {
        WholeFile.Write(
            Folder + "/sources/KoHo_Bold.otf",
            File.ReadAllBytes(Repository.File("content/boot/fonts/BootSans.otf"))
        );
        WholeFile.Write(Folder + "/sources/files/LanguageJson/Thai.json", "{}");
        Assert.Empty(ContentPacker.Pack([Repository.File("content/boot"), Folder + "/sources"], Folder + "/content"));
        foreach (var (language, texts) in new[] { ("English", 0), ("Thai", 10) })
        {
            Start(Host.Options with { Content = Folder + "/content" });
            Running.Device.SystemLanguage = language;
            NextBox();
            Font font = PackagedResources.Load<Font>("KoHo_Bold")!;
            Assert.Equal(texts, Window.Owner.GetComponentsInChildren<Text>(true).Count(text => text.Font == font));
        }
    }

    [Theory]
    [InlineData("Phone One", true)]
    [InlineData("Lumina", false)]
    public void The_video_shows_once_its_file_is_there_unless_the_phone_is_known_to_fail_with_it(
        string model,
        bool shows
    )
    {
        Server.Offer([Server.Entry(1, "a.txt", "a")]);
        Server.Settings(1, retries: 0);
        Server.Misbehave = request => request.Path.EndsWith("a.txt") ? Fault.NotFound : Fault.None;
        Start();
        Running.Device.Model = model;
        NextBox();
        SceneObject panel = Window.Find("BG/video")!.Owner;
        Press(Ok);
        Wait(1);
        FfmpegTool.MakeFlashingVideo(AppFrame.Util.DataPath + "Video/cg.mp4", 1);
        Assert.False(panel.ActiveSelf);
        Wait(10);
        Assert.Equal(shows, panel.ActiveSelf);
        Frames(2);
        Assert.Equal(shows, panel.GetComponentInChildren<RawImage>(true)!.Texture != null);
    }

    /// <summary>With KEEP_PICTURES naming a folder, every step is left there to be looked at.</summary>
    [Fact]
    public void Every_phase_shows_and_the_bar_follows_it()
    {
        string zips = Server.Zip(1, "Res/one.zip", 1, ("one.txt", "text"));
        Server.Offer([
            zips + Server.Entry(1, "big.bin", new byte[6 * Megabyte]),
            Server.Zip(2, "Res/two.zip", 1, ("two.txt", "text")),
        ]);
        Server.Settings(2, retries: 0);
        Dictionary<string, Fault> once = new() { ["big.bin"] = Fault.Stall, ["one.zip"] = Fault.NotFound };
        Server.Misbehave = request => once.Remove(Path.GetFileName(request.Path), out Fault fault) ? fault : Fault.None;
        string? keep =
            Environment.GetEnvironmentVariable("KEEP_PICTURES") is { } folder && Directory.Exists(folder)
                ? folder
                : null;
        Start(
            Host.Options with
            {
                Headless = false,
                Step = 1f,
                Width = keep is null ? 480 : 1280,
                Height = keep is null ? 270 : 720,
            }
        );

        List<string> shown = [];
        string last = "";
        string status = "";
        string state = "";
        Canvas.WillRenderCanvases += () =>
        {
            if (VQ_ViewManager.Exist<VQ.UI.UIUpdateWindowView>())
                (status, state) = (Box ?? TextOf("progress/info"), $"{Box} {TextOf("progress/info")} {Bar}");
        };
        Running.FrameEnded += () =>
        {
            if (state == last || !VQ_ViewManager.Exist<VQ.UI.UIUpdateWindowView>())
                return;
            last = state;
            Texture2D shot = Running.Graphics.Capture();
            if (keep is not null)
                File.WriteAllBytes($"{keep}/update-{shown.Count:00}.png", shot.EncodeToPng());
            shown.Add($"{status} {FilledPart(shot):0.0}");
        };
        Press(Ok);
        UntilPartial("big.bin", 3 * Megabyte);
        Until(() => TextOf("progress/info").Contains("3.00MB"), rush: true);
        Assert.Matches(@"^\d+\.\d\d[KMG]B/s$", TextOf("progress/percent"));
        Assert.Equal("Version 1.0.0.0 to 1.0.0.2", TextOf("game_version_text"));
        Server.Release();
        Press(Retry);
        UntilGame();
        Assert.Equal("Ready", status); // the window closes at the end of this frame

        string[] phases =
        [
            "Asking for the newest version... 0.1",
            "Looking at the installed data... 0.2",
            "Fetching update list 1... 0.4",
            "Comparing update list 2... 0.4",
            "Checking files... 0.8",
            "6.00MB of new data",
            "Downloading 50.0%  3.00MB of 6.00MB 0.5",
            "The server has no such file",
            "Asking for the newest version... 0.1",
            "Checking what arrived... 1.0",
            "Unpacking 50.0% 0.5",
            "All data is here 1.0",
        ];
        Assert.True(
            Regex.IsMatch(string.Join('\n', shown), "(?s)" + string.Join(".*", phases.Select(Regex.Escape))),
            string.Join('\n', shown)
        );
    }

    /// <summary>How much of the bar is bright in the picture.</summary>
    private static float FilledPart(Texture2D shot)
    {
        Vector3[] corners = new Vector3[4];
        RectNode bar = (RectNode)Window.Find("SafeArea/progress/progress_value")!;
        bar.GetWorldCorners(corners);
        Camera? camera = bar.Owner.GetComponentInParent<Stage.UIEvents.Raycaster>()!.EventCamera;
        Vector2 from = RectNodeUtility.WorldToScreenPoint(camera, corners[0]);
        Vector2 to = RectNodeUtility.WorldToScreenPoint(camera, corners[2]);
        Color[] row = shot.GetPixels((int)from.X, (int)((from.Y + to.Y) / 2), (int)(to.X - from.X), 1);
        return row.Count(pixel => pixel.R > 0.6f) / (float)row.Length;
    }
}
