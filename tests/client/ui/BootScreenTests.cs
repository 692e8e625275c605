using System.Text.RegularExpressions;
using AppFrame;
using Player;
using Stage;
using Stage.UI;
using VQ.Manager;

namespace Client.Tests;

/// <summary>What the player sees and reads before the scripts run.</summary>
public sealed class BootScreenTests()
    : GameTest(
        ("files/LanguageJson/ChineseSimplified.json", """{ "Permission_Title": "权限", "Unknown": 1 }"""),
        ("files/LanguageJson/Thai.json", "{ damaged")
    )
{
    [Fact]
    public void The_start_waits_until_the_player_has_read_what_the_phone_will_ask()
    {
        Host.Device.PhotosReadable = false;
        ClientProgram.Start(Host);
        StepUntil(() => VQ_ViewManager.Exist<UIPermissionListView>(), "the notice");
        Frames(5);
        UIPermissionListView notice = VQ_ViewManager.Get<UIPermissionListView>()!;
        Assert.DoesNotContain(Log, line => line.Text == "OnLoadApplicationConfig");
        SceneNode cells = notice.Node.Find("SafeArea/Center/sv_List/Viewport/Content")!;
        Assert.Equal([true, true, false], cells.Children.Select(cell => cell.Owner.ActiveSelf));
        Assert.Equal("Permissions", notice.Node.Find("SafeArea/Center/lab_Title")!.GetComponent<Text>()!.TextValue);

        notice.Node.Find("SafeArea/Center/btn_Sure")!.GetComponent<Button>()!.OnClick.Invoke();
        Assert.True(
            Log.FindIndex(line => line.Text == "OnLoadApplicationConfig")
                < Log.FindIndex(line => line.Text.StartsWith("Asked for"))
        );
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
        Assert.True(notice == null);
    }

    [Theory]
    [InlineData(true, "Game_CG_Skip")]
    [InlineData(false, "Game_CG_End")]
    [InlineData(false, null)] // a damaged video
    public void The_opening_video_ends_by_itself_or_is_skipped(bool skips, string? report)
    {
        Phone.PhoneWorld phone = new();
        JavaBridge.World = phone;
        Assert.False(UICGView.IsAllowOpen());
        if (report is null)
            WholeFile.Write(Util.DataPath + "Video/cg.mp4", "");
        else
            FfmpegTool.MakeFlashingVideo(Util.DataPath + "Video/cg.mp4", 1);
        Assert.True(UICGView.IsAllowOpen());

        int ends = 0;
        UICGView video = VQ_ViewManager.Open<UICGView>()!;
        video.SetEndEvent(() => ends++);
        Assert.Equal((0, "Forward"), (ends, video.Node.Parent!.Name));
        if (skips)
            video.GetComponentInChildren<Button>()!.OnClick.Invoke();
        else
            StepUntil(() => ends > 0, "the video's end");
        video.Exit();
        Frames(1);
        Assert.True(ends == 1 && video == null);
        Assert.Equal(
            report is null ? ["Game_CG_Start"] : ["Game_CG_Start", report],
            phone
                .Journal.Select(call => Regex.Match(call.ToString(), "Game_CG_[A-Za-z]+").Value)
                .Where(name => name != "")
        );
    }

    [Theory]
    [InlineData("Chinese", "", "权限", "SC", "ChineseSimplified")]
    [InlineData("Chinese", "JP", "权限", "JP", "ChineseSimplified")] // the player's choice stays
    [InlineData("Korean", "", "Permissions", "EN", "English")] // no such file: the region's language
    [InlineData("Thai", "", "Permissions", "EN", "English")] // a damaged file
    public void Texts_come_in_the_phones_language_or_the_regions(
        string phone,
        string chosen,
        string title,
        string code,
        string language
    )
    {
        Host.Device.SystemLanguage = phone;
        StoredSettings.SetString("CustomLanguage", chosen);
        int ends = 0;
        VQ_LocalLanguageManager.GetInstance().LoadLocalLanguageJson(() => ends++);
        StepUntil(() => ends > 0, "the language");
        Frames(2);
        Assert.Equal(1, ends);
        Assert.Equal(title, VQ_LocalLanguageManager.GetInstance().m_JsonData!.Permission_Title);
        Assert.Equal(
            (code, language),
            (
                StoredSettings.GetString("CustomLanguage"),
                StoredSettings.GetString(AppConst.GetI18nLocalSaveLanguageKey())
            )
        );
    }

    [Fact]
    public void Without_any_language_the_texts_are_empty_and_the_start_goes_on()
    {
        int ends = 0;
        VQ_LocalLanguageManager.GetInstance().LoadJosnTextAndStartUpdate("Nowhere", "Thai", () => ends++);
        StepUntil(() => ends > 0, "the end of the load");
        Assert.Equal("", VQ_LocalLanguageManager.GetInstance().m_JsonData!.Tips_Confirm_Str);
    }
}
