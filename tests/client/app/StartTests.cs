/*
 * Follows a start that succeeds, from the managers to the running game and the end of the program.
 * The scripts print each step with "> ", and Heard gives these lines in order, so most tests
 * compare that list. StartGame serves tests of the running game, while others call
 * ClientProgram.Start and step frames themselves to act during the update. What is written at the
 * end, such as the log file and the settings, is read after Host.Dispose.
 */
using AppFrame;
using LuaRuntime;
using Phone;
using Player;
using Stage;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>
/// Main.lua defines an Update of its own, which must not get in the way of the beats. The callbacks
/// of GameMain print their name and first argument, "nil" if there is none, and return false; from
/// OnWantsToQuit that does not keep the program from ending.
/// </summary>
public sealed class StartTests()
    : GameTest(
        ("scripts/Main.lua", "print('> Main.lua') function Main() print('> Main') end function Update() end"),
        (
            "scripts/Logic/GameMain.lua",
            """
            print('> Logic/GameMain')
            GameMain = { StartUp = function() print('> StartUp') end }
            for _, name in ipairs { 'OnApplicationFocus', 'OnApplicationPause', 'OnWantsToQuit', 'OnApplicationQuit' } do
                GameMain[name] = function(value) print('> ' .. name .. ' ' .. tostring(value)) return false end
            end
            UpdateBeat:Add(function() frames = (frames or 0) + 1 end)
            """
        ),
        ("scripts/Logic/Network.lua", "print('> Logic/Network')")
    )
{
    [Fact]
    public void Scripts_start_in_order_and_hear_the_program_until_it_ends()
    {
        ClientProgram.Start(Host);
        // Focus is lost and regained before the scripts run. The game would learn nothing from
        // that, so neither change appears in the list expected below.
        Host.SetFocus(false);
        Host.SetFocus(true);
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
        // The counter is nil until the beat has run once. Lua numbers arrive as double, so the
        // replacement has to be 0.0 for the cast below to work.
        object? before = Lua["frames"] ?? 0.0;
        Frames(3);
        Assert.Equal(3.0, (double)Lua["frames"]! - (double)before);
        Host.SetFocus(false);
        Host.SetPaused(true);
        Application.Quit();
        Assert.True(Host.WantsToEnd);
        Host.Dispose();
        Assert.Equal(
            [
                "Main.lua",
                "Main",
                "Logic/GameMain",
                "Logic/Network",
                "StartUp",
                "OnApplicationFocus false",
                "OnApplicationPause true",
                "OnWantsToQuit nil",
                "OnApplicationQuit nil",
            ],
            Heard
        );
    }

    [Fact]
    public void Every_beat_comes_with_its_times_although_the_game_has_an_Update_of_its_own()
    {
        StartGame();
        Host.Clock.Scale = 2f;
        Frames(1);
        // The format grows with the number of arguments: two give "> frame %.2f %.2f", none gives
        // "> late". A beat that passes too many or too few values therefore shows in the text.
        Lua.DoString(
            """
            local function note(name) return function(...) print(string.format('> ' .. name .. string.rep(' %.2f', select('#', ...)), ...)) end end
            UpdateBeat:Add(note('frame'))
            LateUpdateBeat:Add(note('late'))
            FixedUpdateBeat:Add(note('fixed'))
            """
        );
        Frames(1);
        // At twice the speed the frame beat gets 0.04 as scaled and 0.02 as real time. A frame of
        // 0.04 can hold two fixed steps of 0.02; taking the last three lines leaves room for the
        // other.
        Assert.Equal(["fixed 0.02", "frame 0.04 0.02", "late"], Heard[^3..]);
    }

    /// <summary>
    /// The exit is called once from the scheduler and once from a beat, as both run script
    /// functions on their own paths.
    /// </summary>
    [Theory]
    [InlineData("VQ.Base.VQ_Scheduler.Timeout(leave)")]
    [InlineData("UpdateBeat:Add(leave)")]
    public void A_script_that_exits_ends_there_and_the_program_quits_as_usual(string call)
    {
        StartGame();
        Lua.DoString("function leave() Stage.StoredSettings.SetInt('coins', 7) os.exit(3) print('> went on') end");
        // Empties what was heard so far, so that the comparison below sees only the lines of the
        // end, and would show "went on" if the script continued after os.exit.
        Log.Clear();
        Lua.DoString(call);
        Frames(1);
        Assert.Equal((true, 3), (Host.WantsToEnd, Host.ExitCode));
        Host.Dispose();
        Assert.Equal(["OnWantsToQuit nil", "OnApplicationQuit nil"], Heard);
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Exception);
        // The script stored the coins just before it left. They must be in the file after Dispose,
        // which shows that an exit from a script does not lose settings.
        Assert.Contains("coins", File.ReadAllText(Host.Options.Data + "/settings.json"));
    }

    [Fact]
    public void A_game_that_starts_in_the_background_is_told()
    {
        ClientProgram.Start(Host);
        // While the update's window exists the scripts have not started, so the changes that
        // follow come too early to be passed on directly.
        StepUntil(() => VQ_ViewManager.Exist<UIUpdateWindowView>(), "the update");
        Host.SetFocus(false);
        Host.SetPaused(true);
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
        // The first five lines are the steps up to StartUp. The present state is told right after
        // them, so the game does not take itself to be in front.
        Assert.Equal(["OnApplicationFocus false", "OnApplicationPause true"], Heard[5..]);
    }

    [Fact]
    public void A_program_closed_during_the_update_tells_no_script_and_closes_their_state()
    {
        ClientProgram.Start(Host);
        StepUntil(() => VQ_ViewManager.Exist<UIUpdateWindowView>(), "the update");
        // Taken before the end, because the test has to ask the same state after Dispose whether
        // it is open.
        LuaState state = Lua;
        Application.Quit();
        Assert.True(Host.WantsToEnd);
        Host.Dispose();
        Assert.Empty(Heard);
        Assert.False(state.IsOpen);
    }

    [Fact]
    public void The_managers_stand_in_order_and_the_camera_waits_for_the_scripts()
    {
        ClientProgram.Start(Host);
        StepUntil(() => ApplicationFrame.Game != null, "the managers");
        // The components are listed in the order in which they were added, so this fixes the order
        // of creation and not just the set of managers.
        Assert.Equal(
            [
                "LuaManager",
                "PanelManager",
                "SoundManager",
                "TimerManager",
                "ResourceManager",
                "ThreadManager",
                "ObjectPoolManager",
                "GameManager",
            ],
            SceneObject.Find("GameManager")!.GetComponents<Manager>().Select(manager => manager.GetType().Name)
        );
        Camera camera = SceneObject.Find("Main Camera")!.GetComponent<Camera>()!;
        // The camera is off until the scripts run, and the assertion after StartUp checks that it
        // has been turned on.
        Assert.Equal((false, 30), (camera.Enabled, Application.TargetFrameRate));

        List<string> progress = [];
        VQ_DownloadManager update = VQ_DownloadManager.GetInstance();
        update.OnPrepareResourceStart += () => progress.Add("start");
        HashSet<int> frames = [];
        // Notes the frame of each report besides its numbers. Two reports in a single frame leave
        // one entry in the set.
        update.OnPrepareResourceProcess += (done, total) =>
        {
            progress.Add($"{done}/{total}");
            frames.Add(Time.FrameCount);
        };
        update.OnPrepareResourceFinish += () => progress.Add("finish");
        // Added while the start is still under way, so that it sees the update's window come and
        // go.
        PictureWatch watch = camera.Owner.AddComponent<PictureWatch>();
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
        Assert.Equal(["start", "1/2", "2/2", "finish"], progress);
        Assert.False(watch.WasBlack);
        Assert.Single(frames); // many small archives do not cost a frame each
        Assert.True(camera.Enabled);
        Assert.False(VQ_ViewManager.Exist<UIUpdateWindowView>());
    }

    /// <summary>
    /// Looks at the end of each frame whether the update's window is there. Frames before its first
    /// appearance do not count; once it has been seen, a single frame without it sets WasBlack for
    /// good.
    /// </summary>
    private sealed class PictureWatch : ScriptComponent
    {
        public bool WasBlack;
        private bool hasBegun;

        protected override void EachLateFrame()
        {
            // Has to come before the next line, so that both judge the same frame. Neither flag
            // ever goes back to false.
            hasBegun |= VQ_ViewManager.Exist<UIUpdateWindowView>();
            WasBlack |= hasBegun && !VQ_ViewManager.Exist<UIUpdateWindowView>();
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_days_file_tells_the_way_to_the_game(bool withArchives)
    {
        // The inserted text is "True" or "False" with a capital, which works because the setting
        // is read without regard to case.
        Configure(
            Host.Options.Data,
            text => text.Replace("EnableUseBundle = false", $"EnableUseBundle = {withArchives}")
        );
        StartGame();
        // These steps occur only when assets come from archives; without them the list of
        // milestones goes straight from the skill files to the script archives.
        string[] resources = withArchives
            ?
            [
                "VQ_ResourceManager_AB 初始化完成",
                "VQ_SoundManager 初始化完成",
                "VQ_TimeLineManager 初始化完成",
                "BadWordManager 初始化完成",
                "初始化完成",
            ]
            : [];
        // Parts of log lines that must appear in this order, with any other lines between them.
        // The same text may stand here twice, and then needs two separate lines.
        Queue<string> milestones = new([
            "CG 播放完成回调",
            "LoadLanguageJson Succeed",
            "{\"supports3DTextures\":",
            "{\"maxCubemapSize\":",
            "OnLoadApplicationConfig",
            "CG 播放完成回调 True",
            "显示隐私协议提示界面 True",
            "打开热更新界面",
            "OnServerConfigSuccess",
            "OnUpdateFinish => 1 = VersionIsZero",
            "准备加载技能文件",
            .. resources,
            "准备 OnLoadLuaBundle : 2",
            "AddBundleAsync File Not Exists url",
            "AddBundleAsync File Not Exists url",
            "> Main.lua",
            "> StartUp",
        ]);
        string log = EndAndReadLog();
        // Each line can take at most the foremost milestone off the queue. One that comes too
        // early is passed over, so it stays in the queue along with all that follow, and the
        // message below names it.
        foreach (string line in log.Split('\n'))
            if (milestones.TryPeek(out string? next) && line.Contains(next))
                milestones.Dequeue();
        Assert.True(milestones.Count == 0, $"\"{milestones.FirstOrDefault()}\" is missing, or comes too early:\n{log}");
    }

    [Fact]
    public void A_start_deletes_the_logs_of_more_than_seven_days_ago_and_says_so()
    {
        string folder = Directory.CreateDirectory(Util.DataPath + "Log").FullName;
        // Names carry the day without leading zeros, such as 2024_3_5. The logs of nine and seven
        // days ago must go, that of six days ago stays, and so does the file whose name is no
        // date.
        string[] files =
        [
            .. new[] { 9, 7, 6 }.Select(days => $"{folder}/{DateTime.Now.AddDays(-days):yyyy_M_d}.log"),
            folder + "/a_b_c.log",
        ];
        foreach (string file in files)
            File.WriteAllText(file, "");
        StartGame();
        Assert.Equal(files[2..], files.Where(File.Exists));
        // The order of deletion is left open, so both sides are sorted.
        Assert.Equal(
            files[..2].Select(file => "Delete log file " + file).Order(),
            EndAndReadLog().Split('\n').Where(line => line.StartsWith("Delete log")).Order()
        );
    }

    /// <summary>
    /// Ends the program first, so that the log is complete. The path is taken before that, while
    /// the host still exists. The files are joined by their last change, which puts the newest text
    /// at the end.
    /// </summary>
    private string EndAndReadLog()
    {
        string folder = Util.DataPath + "Log";
        Host.Dispose();
        return string.Concat(Directory.GetFiles(folder).OrderBy(File.GetLastWriteTime).Select(File.ReadAllText));
    }

    [Fact]
    public void An_error_in_a_called_function_reaches_the_analytics_and_one_in_a_beat_only_the_log()
    {
        StartGame();
        // Counts the calls to the phone's side that mention a LuaException. It is a function
        // because the journal grows and is counted twice.
        int Reports() =>
            ((PhoneWorld)JavaBridge.World!).Journal.Count(call => call.ToString().Contains("LuaException"));
        Lua.DoString(
            "UpdateBeat:Add(function() error('out of step') end) function GameMain.OnApplicationPause() error('no rest') end"
        );
        Frames(3);
        // The beat fails in each of three frames and goes on being called, which gives three lines
        // in the log but no report.
        Assert.Equal((3, 0), (Log.Count(line => line.Text.Contains("out of step")), Reports()));
        // Pausing calls the function of GameMain that was replaced above. Its error is the one
        // that gets reported.
        Host.SetPaused(true);
        Frames(1);
        Assert.Equal(1, Reports());
    }

    [Fact]
    public void An_error_in_every_frame_of_an_object_reaches_the_analytics_as_a_count()
    {
        StartGame();
        Lua.DoString(
            "local torn = { Update = function() error('torn') end } Stage.SceneObject.New('Sail'):AddComponent(VQ.Lua.VQ_ObjectLuaBehaviour):Attach(torn)"
        );
        Frames(99);
        string[] reports =
        [
            .. ((PhoneWorld)JavaBridge.World!)
                .Journal.Select(call => call.ToString()!)
                .Where(call => call.Contains("torn")),
        ];
        // The error comes in frame after frame, yet 99 frames lead to just two reports: one for
        // the error itself and one that sums up ten.
        Assert.Equal(2, reports.Length);
        Assert.Contains("(10 times)", reports[1]);
    }

    [Fact]
    public void The_scripts_language_module_is_called_by_name()
    {
        // Before the start there is no script host, and the answer is null. Once the game runs,
        // but without a module i18n, it is an empty string.
        Assert.Null(Util.CallI18N("Items", 1));
        StartGame();
        Assert.Equal(("", ""), (Util.CallI18N("Items", 1), Util.CallI18N_Format("{0}", 1)));
        Lua.DoString(
            """
            local listeners = {}
            i18n = {
                GetLanguageLocalization = function(name, id) return name .. id end,
                Format = string.format,
                AddListener = function(hash, listener) listeners[hash] = listener end,
                RemoveListener = function(hash) listeners[hash] = nil end,
                Brocast = function(name) print('> ' .. name) for _, listener in pairs(listeners) do listener() end end,
            }
            """
        );
        Assert.Equal(("Items1", "2 of 3"), (Util.CallI18N("Items", 1), Util.CallI18N_Format("%d of %s", 2, "3")));
        List<int> told = [];
        foreach (int hash in new[] { 1, 2 })
            Util.CallI18N_AddListener(hash, () => told.Add(hash));
        // Of the two listeners only the second is left, so the call must reach that one alone.
        // This shows that the hash finds the same entry for adding and removing.
        Util.CallI18N_RemoveListener(1);
        Util.CallI18N_Brocast();
        Assert.Equal([2], told);
        // The module's function gets its own full name as the first argument and prints it.
        Assert.Equal("i18n.Brocast", Heard[^1]);
    }

    [Fact]
    public void The_profiler_marks_the_line_that_takes_the_time()
    {
        StartGame();
        // Keeps the state of the compiler as it was before, so that the last check can tell
        // whether detaching has restored it.
        Lua.DoString("compiled = jit.status()");
        ApplicationFrame.Scripts!.AttachProfiler();
        // The chunk is named "busy" and its loop stands on the second line, hence the mark
        // "busy:2" below.
        Lua.DoString("local sum = 0\nfor i = 1, 100000 do sum = sum + i end", "busy");
        ApplicationFrame.Scripts.DetachProfiler();
        // Three things must hold after detaching: the loop's line has more than 100 marks, the
        // compiler is switched as it was before, and no debug hook is left.
        Assert.True(
            Lua.DoString<bool>(
                "return require('Profiler').marks['busy:2'] > 100 and jit.status() == compiled and not debug.gethook()"
            )
        );
    }
}
