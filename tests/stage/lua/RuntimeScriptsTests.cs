using System.Text.RegularExpressions;
using LuaRuntime;

namespace Stage.Tests;

/// <summary>The scripts that every game finds, run from their sources.</summary>
public sealed class RuntimeScriptsTests : HostTest
{
    private sealed class SourceFolder : LuaFileUtils
    {
        public override byte[]? ReadFile(string name)
        {
            string path = Repository.File($"content/boot/scripts/{Path.ChangeExtension(name, ".lua")}");
            return File.Exists(path) ? File.ReadAllBytes(path) : null;
        }
    }

    private sealed class Runner : ScriptComponent;

    private readonly LuaState lua = new();

    public RuntimeScriptsTests()
    {
        LuaFileUtils.instance = new SourceFolder();
        ScriptRoutines.Register(lua, new SceneObject("scripts").AddComponent<Runner>());
        lua.Start();
    }

    public override void Dispose()
    {
        lua.Close();
        LuaFileUtils.instance = new();
        base.Dispose();
    }

    [Theory]
    [InlineData("Vector3.New(1, 2, 3) + Vector3.One * 2 == Vector3.New(3, 4, 5)")]
    [InlineData("Vector3.Zero:Normalized() == Vector3.Zero and Vector3.New(0, 3, 4):Length() == 5")]
    [InlineData("tostring(Vector2.New(1, 2) / 4) == '(0.25, 0.50)'")]
    [InlineData("(function() local v = Vector3.Up v.x = 5 return Vector3.Up.x end)() == 0")]
    [InlineData("(Quaternion.LookRotation(Vector3.New(2, 1, -2)) * Vector3.Forward):Near(Vector3.New(2, 1, -2) / 3)")]
    [InlineData(
        "require 'Color.lua' and dofile('Profiler').start ~= nil and select(2, loadfile('No')):find('cannot open No') == 1"
    )]
    [InlineData("Color.White * 0.5 == Color.New(0.5, 0.5, 0.5, 0.5)")]
    [InlineData("Int64.New('-9007199254740993') + 1 == Int64.New('-9007199254740992') and 5LL == 5 and 5LL < 6")]
    [InlineData("tostring(UInt64.New('18446744073709551615')) == '18446744073709551615' and 'id ' .. 7LL == 'id 7'")]
    public void Values_calculate(string expression) => Assert.True(lua.DoString<bool>("return " + expression));

    [Fact]
    public void Another_thread_cannot_enter_the_scripts_once_they_run()
    {
        LuaFunction function = lua.GetFunction("os.clock")!;
        Exception? refusal = null;
        Thread worker = new(() => refusal = Record.Exception(function.Call));
        worker.Start();
        worker.Join();
        Assert.IsType<InvalidOperationException>(refusal);
    }

    [Fact]
    public void Rotations_agree_with_the_programs()
    {
        Quaternion turn = Quaternion.Euler(10, 200, -30);
        lua["turn"] = turn;
        Assert.True(lua.DoString<Vector3>("return turn * Vector3.New(1, 2, 3)").Near(turn * new Vector3(1, 2, 3)));
        Assert.True(
            Quaternion.Angle(turn, lua.DoString<Quaternion>("return Quaternion.Euler(turn:EulerAngles())")) < 0.1f
        );
        Assert.True(
            Quaternion.Angle(
                Quaternion.Slerp(turn, Quaternion.Identity, 0.3f),
                lua.DoString<Quaternion>("return Quaternion.Slerp(turn, Quaternion.Identity, 0.3)")
            ) < 0.1f
        );
    }

    [Theory]
    [InlineData("1, 2, -3", "-2, 1, 1")]
    [InlineData("0, -1, 0", "1, 0, 1")]
    [InlineData("0, 1, 0", "0, 2, 0")] // both in one direction
    public void Both_directions_of_a_look_count(string forward, string up)
    {
        lua.DoString($"forward, up = Vector3.New({forward}), Vector3.New({up})");
        Quaternion look = lua.DoString<Quaternion>("return Quaternion.LookRotation(forward, up)");
        Quaternion expected = Quaternion.LookRotation((Vector3)lua["forward"]!, (Vector3)lua["up"]!);
        Assert.InRange(Quaternion.Angle(look, expected), 0f, 0.1f);
    }

    [Fact]
    public void A_beat_reaches_every_listener_past_one_that_fails_but_none_that_was_removed()
    {
        lua.DoString(
            """
            heard = ""
            local function tell(self, delta) heard = heard .. self.name .. delta end
            a, b = { name = "a" }, { name = "b" }
            UpdateBeat:Add(tell, a)
            UpdateBeat:Add(function(delta) if delta == 2 then UpdateBeat:Remove(tell, b) end error("late guest") end)
            UpdateBeat:Add(tell, b)
            """
        );
        LuaFunction update = lua.DoString<LuaFunction>("return function(delta) UpdateBeat:Fire(delta) end");
        update.Call(1);
        update.Call(2);
        Assert.Equal("a1b1a2", lua["heard"]);
        Assert.Equal(2, Log.Count(line => line.Text.Contains("late guest")));
    }

    [Fact]
    public void Script_routines_wait_for_time_frames_and_operations()
    {
        lua.DoString(
            """
            steps = 0
            local function step() steps = steps + 1 end
            routine = StartRoutine(function(first)
                steps = first
                Wait(0.1) step()
                WaitFrames(3) step()
                WaitFor(StartRoutine(function() Wait(0.1) step() end)) step()
                error("enough")
            end, 10)
            endless = StartRoutine(function() while true do WaitFrames() end end)
            """
        );
        Assert.Equal(10.0, lua["steps"]);
        Frames(4);
        Assert.Equal(10.0, lua["steps"]);
        Frames(2);
        Assert.Equal(11.0, lua["steps"]);
        Frames(12);
        Assert.Equal(14.0, lua["steps"]);
        Assert.Contains("enough", Assert.Single(Log, line => line.Kind == LogKind.Error).Text);
        Assert.True(lua.DoString<bool>("StopRoutine(endless) return routine.IsDone and endless.IsDone"));
    }

    [Fact]
    public void A_log_line_can_carry_only_the_lines_of_its_script()
    {
        List<string> traces = [];
        Application.LogReceived += (_, trace, _) => traces.Add(trace);
        Application.SetLogTrace(LogKind.Log, LogTrace.Script);
        lua.DoString("\nprint('hello')", "Bag");
        Assert.Matches(@"Bag:2: in [^\n]*$", Assert.Single(traces));
    }

    /// <summary>The loops end early once they are reported.</summary>
    [Theory]
    [InlineData("Open = Hang", "The function at Bag:1 ", "")]
    [InlineData("UpdateBeat:Add(Hang)", "The function at Bag:1 ", "")]
    [InlineData("StartRoutine(function() WaitFrames() Hang() end)", "The function at Start:1 ", "")]
    [InlineData("Hang()", "The function at Start:1 ", "")]
    [InlineData("Open = HangAndCall", "The function at Bag:2 ", "Bag:3: ")] // a call into C# tells the very line
    [InlineData("Open = Load", "", "")] // one long call into C# is no endless loop
    public void A_script_that_does_not_return_is_named(string start, string told, string line)
    {
        lua.Close();
        LuaState.LongestCall = TimeSpan.FromSeconds(1); // a part of it must do for the script to tell its line
        Host.Clock.Step = null;
        string file = Path.Combine(Folder, "told");
        List<string> hints = [];
        DebugLog.Hinted += Hear;
        using LuaState watched = new();
        ScriptRoutines.Register(watched, new SceneObject("watched").AddComponent<Runner>());
        new ScriptRegistry(watched).Function("Load", _ => Script.Done(() => Thread.Sleep(2000)));
        watched.Start();
        LuaState.LongestCall = TimeSpan.FromSeconds(5);
        watched.DoString(
            $"""
            function Hang() for _ = 1, 1e6 do if io.open("{file}") then break end end end
            function HangAndCall()
                for _ = 1, 1e6 do if io.open("{file}") then break end LuaRuntime.Routines.EndOfFrame() end
            end
            """,
            "Bag"
        );
        watched.DoString(start, "Start");
        Frames(2);
        using LuaTable beat = watched.GetTable("UpdateBeat")!;
        beat.GetFunction("Fire")!.Begin().With(beat).End();
        watched.GetFunction("Open", logMiss: false)?.Call();
        DebugLog.Hinted -= Hear;
        Assert.Equal(told == "" ? [] : [$"{line}{told}has not returned for 1 seconds."], hints);

        void Hear(string hint)
        {
            hints.Add(Regex.Match(LuaState.CallerTrace, @"Bag:\d+: ").Value + hint);
            File.WriteAllText(file, "");
        }
    }
}
