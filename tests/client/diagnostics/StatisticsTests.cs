/*
 * Checks the event log, the behaviour timings, the message counts and the object tracker, mostly
 * through Lua, as game scripts reach them. The constructor starts the game and redirects the log
 * file into the test's folder; recording then depends on switches in StatSettings, which each test
 * turns on for itself. Reports are compared as whole texts where possible, so column order,
 * sorting and line ends are part of what is tested.
 */
using Stage;
using VQ.TCP;

namespace Client.Tests;

/// <summary>The statistics as the scripts of a running game use them.</summary>
public sealed class StatisticsTests : GameTest
{
    private const string Header = "header: instance id\ttotal time\ttotal count\taverage time\tobject name\n";
    private const string Divider = "\n----------------------------------\nolb.lateupdate\n";

    public StatisticsTests()
    {
        StartGame();
        // Checks the default name before replacing it, since events would otherwise be written
        // outside the test's folder.
        Assert.Equal("gameStat.log", GenericStats.FileName);
        GenericStats.FileName = StatFile;
    }

    private string StatFile => Folder + "/gameStat.log";

    private void Run(string script) => Lua.DoString(script);

    /// <summary>
    /// tostring uses only its first argument, so an expression with several results, such as pcall,
    /// yields just its first.
    /// </summary>
    private string Ask(string expression) => Lua.DoString<string>($"return tostring({expression})");

    /// <summary>
    /// Nil is written as null, a living object as its name and id, and a destroyed object is
    /// dropped together with its comma. The braces must come through untouched.
    /// </summary>
    [Theory]
    [InlineData(", 1, 'a{0}'", "1,a{0}")]
    [InlineData("", "")]
    [InlineData(", nil, 'two\\nlines'", "null,two\nlines")]
    [InlineData(", door, 0.5, true", "door#ID: 0.5,True")]
    [InlineData(", gone, 7", "7")]
    public void An_event_is_one_line_of_the_file(string details, string written)
    {
        Run("door, gone = Stage.SceneObject.New('door'), Stage.SceneObject.New() Stage.StageObject.DestroyNow(gone)");
        // Recorded while the switch is off, this event must be missing from the file, which is
        // compared as a whole.
        Run($"GenericStats.Stat('off', 'ev'{details})");
        Run($"StatSettings.EnableBasicStats = true GenericStats.Stat('cat', 'ev'{details})");
        written = written.Replace("ID", Ask("door.InstanceId"));
        Assert.Equal($"{Time.FrameCount}\t{Time.Now:G7}\tcat\tev\t{written}\tunknown\n", File.ReadAllText(StatFile));
    }

    [Fact]
    public void Events_wait_until_there_are_more_than_the_cache_size_and_survive_a_failed_write()
    {
        Run("StatSettings.EnableBasicStats = true GenericStats.CacheSize = 5");
        Run("for i = 1, 5 do GenericStats.Stat('cat', 'ev', i) end");
        Assert.False(File.Exists(StatFile));
        // The sixth event exceeds the cache size of 5, and all six are written together.
        Run("GenericStats.Stat('cat', 'ev', 6)");
        Assert.Equal(6, File.ReadAllLines(StatFile).Length);

        Run("GenericStats.Stat('cat', 'kept')");
        // The folder does not exist, so the write fails with a Lua error that pcall turns into
        // false.
        Assert.Equal("false", Ask($"pcall(GenericStats.DumpToFile, '{Folder}/no/folder')"));
        Run($"GenericStats.DumpToFile('{StatFile}2')");
        // The event that was waiting during the failed write appears here, once, so the failure
        // did not discard it.
        Assert.Contains("\tkept\t", Assert.Single(File.ReadAllLines(StatFile + "2")));
        // A successful dump to another file also makes that file the current one.
        Assert.Equal(StatFile + "2", Ask("GenericStats.FileName"));
    }

    /// <summary>
    /// The script function leaves its result in a global instead of returning it. A line break in
    /// the stack is written as a backslash and an n, which keeps the event on one line; a missing
    /// function or result gives "unknown".
    /// </summary>
    [Theory]
    [InlineData("function G_GetStack() G_GetStackResult = 'a\\nb {' end", "a\\nb {")]
    [InlineData("function G_GetStack() end", "unknown")]
    [InlineData("", "unknown")]
    public void The_last_column_is_the_stack_that_the_scripts_give(string script, string column)
    {
        Run(script + " StatSettings.EnableBasicStats, StatSettings.RecordLuaStack = true, true");
        Run("GenericStats.Stat('cat', 'ev')");
        Assert.EndsWith($"\tev\t\t{column}\n", File.ReadAllText(StatFile));
    }

    [Fact]
    public void An_error_in_the_stack_function_reaches_the_caller_and_no_earlier_stack_is_recorded()
    {
        // A result left over from before must not be taken for the stack of this event when the
        // function fails.
        Run("G_GetStackResult = 'earlier' function G_GetStack() error 'broken' end");
        Run("StatSettings.EnableBasicStats, StatSettings.RecordLuaStack = true, true");
        // select picks the second result of pcall, the error message.
        Assert.Contains("broken", Ask("select(2, pcall(GenericStats.Stat, 'cat', 'ev'))"));
        Assert.False(File.Exists(StatFile));
    }

    [Fact]
    public void A_handler_is_known_by_its_stack_only_if_the_statistics_were_on()
    {
        Run("function G_GetStack() G_GetStackResult = 'Bag\\nMain' end");
        NetworkStats.OnRegisterNotify(7, null);
        StatSettings.EnableBasicStats = true;
        NetworkStats.OnRegisterNotify(8, null);
        // Resetting the counts must not forget who handles which message.
        NetworkStats.ResetPackageStats();
        Assert.Equal(
            "#7:unknown#8:Bag\\nMain",
            Ask("NetworkStats.GetCmdHandlerId(7) .. NetworkStats.GetCmdHandlerId(8)")
        );
    }

    [Fact]
    public void Empty_reports_have_their_headers()
    {
        const string table = Header + "total(above)\t0\t0\n";
        const string block = " total: 0\t0\npackage type | package count | frames\n";
        Run("OLBStats.ResetOLBStats()");
        Assert.Equal("olb.update\n" + table + Divider + table, Ask("OLBStats.DumpOLBStats()"));
        Assert.Equal("send" + block + "recv" + block, Ask("NetworkStats.GetPackageStats()"));
        // An id that was never registered is reported in the same form as one without a stack.
        Assert.Equal("#7:unknown", Ask("NetworkStats.GetCmdHandlerId(7)"));
    }

    /// <summary>
    /// The first behaviour is created before the switch is on and so has neither name nor stack in
    /// the report. Its rows still count its time.
    /// </summary>
    [Fact]
    public void The_behaviour_report_sums_each_frame_and_lists_the_cheapest_first()
    {
        Run(
            """
            function G_GetStack() G_GetStackResult = "Bag\nMain" end
            local function make(name)
                local behaviour = Stage.SceneObject.New(name):AddComponent(VQ.Lua.VQ_ObjectLuaBehaviour)
                behaviour:Attach({})
                return behaviour
            end
            early = make "early"
            StatSettings.EnableOLBStats = true
            named = make "{named"
            OLBStats.OnUpdateOLB(named, 0.5)
            OLBStats.OnUpdateOLB(named, 0.25)
            """
        );
        // Read before the next frame, so it is the frame in which the script reported 0.5 and
        // 0.25.
        int first = Time.FrameCount;
        Frames(1);
        Run("OLBStats.OnUpdateOLB(named, 0.25) OLBStats.OnLateUpdateOLB(early, 2)");
        string early = Ask("early.InstanceId");
        string named = Ask("named.InstanceId");
        // For the named one, 0.75 + 0.25 over three calls gives 1, 3 and 0.3333333. Rows show time
        // before count, but the total line shows count before time. Each half sorts by its own
        // total, so the two behaviours change places.
        Assert.Equal(
            $"olb.update\n{Header}{early}\t0\t0\t0\t[[]]\t\n"
                + $"{named}\t1\t3\t0.3333333\t[[{{named]]\t{first}:0.75, {first + 1}:0.25, \ntotal(above)\t3\t1\n"
                + $"{Divider}{Header}{named}\t0\t0\t0\t[[{{named]]\t\n{early}\t2\t1\t2\t[[]]\t{first + 1}:2, \n"
                + $"total(above)\t1\t2\n{named}\t[[{{named]] \tBag\\nMain\n{early}\t[[]] \t\n",
            Ask("OLBStats.DumpOLBStats()")
        );
        Assert.Matches(
            $@"^frame => time\n{first}\t\d\d:\d\d:\d\d:\d{{4}}\n{first + 1}\t[\d:]+\n$",
            Ask("TimeStats.DumpTimeMap()")
        );
        // The given clock time belongs to the present moment, so 1.49995 seconds earlier is
        // 09:59:58.50005, cut to four decimals.
        Assert.Equal("09:59:58:5000", TimeStats.FormatTime(Time.SinceStart - 1.49995f, new(2020, 1, 1, 10, 0, 0)));
    }

    [Fact]
    public void Behaviours_are_timed_only_while_the_switch_is_on()
    {
        Run(
            """
            local function nothing() end
            Stage.SceneObject.New():AddComponent(VQ.Lua.VQ_ObjectLuaBehaviour):Attach { Update = nothing, LateUpdate = nothing }
            """
        );
        // Frames before and after the switch must not count: of seven frames, only the three in
        // the middle are expected in both totals.
        Frames(2);
        StatSettings.EnableOLBStats = true;
        Frames(3);
        StatSettings.EnableOLBStats = false;
        Frames(2);
        string[] totals = [.. OLBStats.DumpOLBStats().Split('\n').Where(line => line.StartsWith("total"))];
        // The pattern refuses a plain 0 as the time, so the calls must really have been measured.
        Assert.All(totals, total => Assert.Matches(@"^total\(above\)\t3\t(0\.|[1-9])", total));
    }

    [Fact]
    public void The_message_hooks_allocate_nothing_while_they_are_off()
    {
        ModMessage message = new() { MsgNum = 5 };
        // One call before the measurement keeps the one-time costs of first use out of it.
        NetworkStats.SendPackage(message);
        long before = GC.GetAllocatedBytesForCurrentThread();
        NetworkStats.SendPackage(message);
        NetworkStats.ReceivePackage(message);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }

    [Fact]
    public void Recorded_messages_are_listed_by_their_count()
    {
        // Recorded while the switch is off, so message 1 must not show up in the list.
        NetworkStats.RecordPackage(new() { MsgNum = 1 }, NetworkStats.sendStats);
        StatSettings.EnablePackageStats = true;
        foreach (ushort number in new ushort[] { 9, 9, 4 })
            NetworkStats.RecordPackage(new() { MsgNum = number }, NetworkStats.sendStats);
        int frame = Time.FrameCount;
        // Two kinds and three messages in total. The rarer kind 4 comes before 9, and a frame is
        // listed once per message, hence twice for 9.
        Assert.StartsWith(
            $"send total: 2\t3\npackage type | package count | frames\n\t4\t1\t{frame}\n\t9\t2\t{frame},{frame}\nrecv total: 0",
            NetworkStats.GetPackageStats()
        );
        NetworkStats.ResetPackageStats();
        Assert.StartsWith("send total: 0\t0", NetworkStats.GetPackageStats());
    }

    /// <summary>
    /// Track reports OnEnable before it returns, when the tracker has no callback of its own yet,
    /// so that event goes to the global one and the later ones do not. The tracker keeps the name
    /// "door" after the renaming, and destroying the object sends OnDisable before OnDestroy. A
    /// destroyed object that a script still holds counts as a leak, while nil does not.
    /// </summary>
    [Fact]
    public void A_tracker_tells_its_own_callback_or_else_the_global_one()
    {
        Run(
            """
            local function hear(who) return function(event, tracker) print("> " .. who .. event .. " " .. tracker.DebugName) end end
            ObjectTracker.OnGlobalEvent = hear "all: "
            door = Stage.SceneObject.New("door")
            ObjectTracker.Track(door).OnEvent = hear ""
            door.Name = "gate"
            assert(ObjectTracker.Track(door) == ObjectTracker.Track(door) and not DebugUtil.IsMemoryLeak(door))
            door:SetActive(false)
            door:SetActive(true)
            Stage.StageObject.DestroyNow(door)
            assert(ObjectTracker.Track(door) == nil)
            assert(DebugUtil.IsMemoryLeak(door) and DebugUtil.IsObjectNull(door) and DebugUtil.IsStageObject(door))
            assert(not DebugUtil.IsMemoryLeak(nil) and DebugUtil.IsObjectNull(nil) and not DebugUtil.IsStageObject({}))
            """
        );
        Assert.Equal(
            ["all: OnEnable door", "OnDisable door", "OnEnable door", "OnDisable door", "OnDestroy door"],
            Heard[1..]
        );
    }
}
