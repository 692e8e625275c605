/*
 * Checks how settings from Application.ini reach the static fields that use them, and how packaged
 * files are found. Several tests go through Load, which hands an ini text to Configure, runs
 * ApplicationConfig.Load and steps frames until its callback has run; they then read the static
 * fields or the log. One test runs a whole start instead, to see the server's values arrive after
 * those of the file. The others call the thread calculation, the file reader and the stored
 * settings directly.
 */
using AppFrame;
using Player;
using Stage;
using VQ.Lua;
using VQ.Manager;
using VQ.TCP;

namespace Client.Tests;

/// <summary>Tests how "Config/Application.ini" and the other packaged files are loaded and applied.</summary>
public sealed class ConfigurationTests : GameTest
{
    /// <summary>
    /// Returns only once the success callback has run, so a caller can read the settings on its
    /// next line. The failure callback is Assert.Fail, which makes a load that gives up fail the
    /// test.
    /// </summary>
    private void Load(string ini)
    {
        // The lambda drops the text it is given, so the file holds just the caller's lines and
        // NetworkModel, without which a configuration counts as unusable. The Engine section is
        // opened again because the caller's text may end in another one, such as UnZip.
        Configure(Host.Options.Data, _ => ini + "\n[Engine]\nNetworkModel=Local");
        bool loaded = false;
        ApplicationConfig.Load(() => loaded = true, Assert.Fail);
        StepUntil(() => loaded, "the configuration");
    }

    [Fact]
    public void Values_reach_those_who_work_by_them()
    {
        // Set before the load because a thread count is derived from it: the rate 1.5 is rounded
        // to 2, and 2 times 4 processors gives the 8 expected below.
        Host.Device.ProcessorCount = 4;
        Load(
            """
            [Engine]
            EnableUseBundle = TRUE
            EnableSyncMessage = true
            HandleMessageMultiple = 7
            WaitReplySeqListCount = 9
            WaitReplyTimeOut = 1.5
            [UnZip]
            commonThreadCount = 3
            LowConsumeThreadRate = 1.5
            OverwriteVersion = 2
            """
        );
        Assert.True(VQ_ResourceManager.EnableUseBundle && GameSocket.EnableSyncMessage);
        Assert.Equal(
            (7, 9, 1.5f),
            (GameSocket.HandleMessageMultiple, GameSocket.WaitReplySeqListCount, GameSocket.WaitReplyTimeOut)
        );
        Assert.Equal(
            (3, 8, 2),
            (Native_Zip.commonThreadCount, Native_Zip.lowConsumeThreadCount, Native_Zip.OverwriteVersion)
        );
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Error);
    }

    [Fact]
    public void A_value_of_the_wrong_kind_is_named_and_counts_as_missing()
    {
        // A number that cannot be read leaves this field as it was, so the 5 must survive "many".
        // The two counts of Native_Zip behave differently: they fall to 0 and to the minimum of 1.
        GameSocket.HandleMessageMultiple = 5;
        Load("[Engine]\nEnableUseBundle=yes\nHandleMessageMultiple=many\n[UnZip]\ncommonThreadCount=2.5");
        Assert.Equal(
            (false, 5, 0, 1),
            (
                VQ_ResourceManager.EnableUseBundle,
                GameSocket.HandleMessageMultiple,
                Native_Zip.commonThreadCount,
                Native_Zip.lowConsumeThreadCount
            )
        );
        // The second word of an error line is the setting as Section@Key. LowConsumeThreadRate is
        // listed because the ini lacks it; HandleMessageMultiple is not listed, although its value
        // is no number.
        Assert.Equal(
            ["Engine@EnableUseBundle", "UnZip@commonThreadCount", "UnZip@LowConsumeThreadRate"],
            Log.Where(line => line.Kind == LogKind.Error).Select(line => line.Text.Split(' ')[1])
        );
    }

    /// <summary>
    /// With 8 processors, 0.5 becomes 0 and the product 0 is raised to 1, while 2.5 goes to the
    /// even neighbour 2 and gives 16, not 20 or 24. NaN ends at the minimum of 1, too.
    /// </summary>
    [Theory]
    [InlineData("0.5", 1)] // the rate is rounded before it is multiplied
    [InlineData("2.5", 16)]
    [InlineData("NaN", 1)]
    public void Sparing_threads_follow_the_rate(string rate, int threads) =>
        Assert.Equal(threads, ApplicationConfig.SparingThreads(rate, processors: 8));

    [Theory]
    [InlineData("TRUE", true)]
    [InlineData("1", false)]
    public void Only_the_word_switches_the_log_of_the_sdk_on(string text, bool on)
    {
        Load("[Engine]\nEnableSDKLog=" + text);
        Assert.Contains(Log, line => line.Text.Contains($"SetEnable => {on}"));
    }

    [Fact]
    public void The_servers_values_replace_those_of_the_file()
    {
        // The file says 7 and the server 1. Waiting for the 7 first proves that the file was
        // applied at all; otherwise the final 1 could not be told from a file that was ignored.
        Configure(Host.Options.Data, text => text.Replace("HandleMessageMultiple = 1", "HandleMessageMultiple = 7"));
        ClientProgram.Start(Host);
        StepUntil(() => GameSocket.HandleMessageMultiple == 7, "the file's value");
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
        Assert.Equal(1, GameSocket.HandleMessageMultiple);
    }

    [Theory]
    [InlineData("true", false, 2)]
    [InlineData("yes", false, 0)]
    [InlineData("true", true, 0)] // the first result is cached
    public void The_life_of_script_objects_is_traced_on_request(string text, bool askedBefore, int lines)
    {
        // Asking before the load fixes the answer while the setting is still unknown, so the
        // "true" that is loaded afterwards comes too late and no line is traced.
        if (askedBefore)
            Util.IsEnableTraceLuaObjectLifeCycle();
        Load("[Engine]\nEnableTraceObjectLC=" + text);
        SceneObject chest = new("Chest", typeof(VQ_ObjectLuaBehaviour));
        Frames(1);
        StageObject.DestroyNow(chest);
        string[] traced = ["Lua Object Create: Chest=>\nunknown", "Lua Object Destroy: Chest=>\nunknown"];
        Assert.Equal(traced[..lines], Log.Select(line => line.Text).Where(line => line.StartsWith("Lua Object")));
    }

    [Fact]
    public void A_file_comes_from_the_data_folder_first_and_never_within_the_frame()
    {
        // The empty text shows which copy was read: "own 0" can only come from this file. It also
        // shows that an empty file counts as found and goes to the success callback.
        WholeFile.Write(Util.DataPath + "LanguageJson/English.json", "");
        List<string> answers = [];
        VQ_BinaryConfig files = VQ_BinaryConfig.GetInstance();
        files.LoadText("LanguageJson", "English.json", text => answers.Add($"own {text.Length}"), Assert.Fail);
        files.LoadBytes("ActionData", "ActionData.zip", bytes => answers.Add($"packaged {bytes.Length}"), Assert.Fail);
        files.LoadText("Config", "None.ini", Assert.Fail, _ => answers.Add("none"));
        // No callback may run inside the call that asked for the file, not even for one that is
        // missing. The answers may then arrive in any order, which is why they are sorted before
        // the comparison.
        Assert.Empty(answers);
        StepUntil(() => answers.Count == 3);
        Assert.Equal(["none", "own 0", "packaged 22"], answers.Order());
    }

    [Fact]
    public void Key_and_addresses_are_stored_settings()
    {
        StoredSettings.SetString("PCLuaKey", "12");
        StoredSettings.SetString("SocketAddress", "10.0.0.1");
        // The blank after the comma must not become part of the second address. The key above is
        // stored as text and read as an unsigned number.
        StoredSettings.SetString("WebUrlList", "http://a/, http://b/");
        Assert.Equal(
            (12u, "10.0.0.1", "http://b/"),
            (AppConst.PCLuaKey, AppConst.SocketAddress, AppConst.WebUrlList[1])
        );
    }
}
