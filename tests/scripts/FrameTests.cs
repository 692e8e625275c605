/*
 * Checks the frame's byte buffer, script views, timers, sounds and logging through scripts. Add
 * places a component on a new object and shares it with the script under one name, so C# can act
 * on the same instance the script has set up. The tests then invoke buttons, advance frames or
 * read the log, and compare the complete record of what happened.
 */
using AppFrame;
using LuaRuntime;
using Stage;
using Stage.UI;

namespace Scripts.Tests;

/// <summary>The application frame's own classes and the runtime's services, as scripts use them.</summary>
public sealed class FrameTests : ApiTest
{
    /// <summary>
    /// The name serves both the object and the script's global, which is why a click handler that
    /// prints clicked.Name writes 'button'.
    /// </summary>
    private T Add<T>(string name)
        where T : Component, new()
    {
        T component = new SceneObject(name).AddComponent<T>();
        State[name] = component;
        return component;
    }

    /// <summary>
    /// Values must be read in the order they were written. The short -2 follows the byte 255 as
    /// 254, 255, low byte first. The long is -(2^53 + 1), which a Lua number cannot hold, hence the
    /// LL. With just the four bytes of -1 left, ReadString and ReadLong must fail without moving
    /// on, or the ReadInt after them would not find -1.
    /// </summary>
    [Fact]
    public void A_byte_buffer_gives_back_what_was_written_and_no_more() =>
        State.DoString(
            """
            local written = AppFrame.ByteBuffer.New()
            written:WriteByte(255) written:WriteShort(-2) written:WriteInt(70000) written:WriteLong(-9007199254740993LL)
            written:WriteFloat(0.5) written:WriteDouble(0.1) written:WriteString('ø') written:WriteBytes('ab') written:WriteBuffer('\0\255')
            written:WriteInt(-1)
            assert(System.String.FromBytes(written:ToBytes()):sub(1, 3) == '\255\254\255')
            local b = AppFrame.ByteBuffer.New(written:ToBytes())
            assert(b:ReadByte() == 255 and b:ReadShort() == -2 and b:ReadInt() == 70000 and b:ReadLong() == -9007199254740993LL)
            assert(b:ReadFloat() == 0.5 and b:ReadDouble() == 0.1 and b:ReadString() == 'ø' and b:ReadBytes()[1] == 98 and b:ReadBuffer() == '\0\255')
            assert(not pcall(b.ReadString, b) and not pcall(b.ReadLong, b) and b:ReadInt() == -1)
            b:Close()
            assert(not pcall(b.WriteByte, b, 1))
            """
        );

    [Fact]
    public void A_script_view_keeps_one_click_handler_for_each_button_until_it_ends()
    {
        Button button = Add<Button>("button");
        ScriptView view = Add<ScriptView>("view");
        // The second hear replaces the first handler for the same button, so one click writes 'new
        // button ' alone. The click after RemoveClick writes nothing.
        State.DoString(
            """
            heard = ''
            function hear(word) view:AddClick(button.Owner, function(clicked) heard = heard .. word .. clicked.Name .. ' ' end) end
            hear('old ') hear('new ')
            button.OnClick:Invoke()
            view:RemoveClick(button.Owner)
            button.OnClick:Invoke()
            hear('last ')
            """
        );
        // The 'last ' handler is still attached at this point; destroying the view has to take it
        // off, so the click that follows stays silent.
        StageObject.DestroyNow(view);
        button.OnClick.Invoke();
        Assert.Equal("new button ", State["heard"]);
    }

    [Fact]
    public void Timer_events_tick_while_they_and_the_timer_run()
    {
        Add<TimerManager>("timer");
        // Gives 'aac': in the first five frames one tick runs a, which removes b before its turn,
        // and c is stopped. In the next five c is resumed and the tick runs a and c. The error at
        // the end of a stops neither the timer nor the events after it. After StopTimer ten more
        // frames add nothing.
        State.DoString(
            """
            ticks = ''
            local function event(name, more) timer:AddTimerEvent(name, function() ticks = ticks .. name if more then more() end end) end
            event('a', function() timer:RemoveTimerEvent('b') error 'late' end) event('b') event('c')
            timer:StopTimerEvent('c')
            timer:StartTimer(0.09)
            """
        );
        Frames(5);
        State.DoString("timer:ResumeTimerEvent('c')");
        Frames(5);
        State.DoString("timer:StopTimer()");
        Frames(10);
        Assert.Equal("aac", State["ticks"]);
    }

    [Fact]
    public void Sounds_obey_their_switches()
    {
        SoundManager sounds = Add<SoundManager>("sounds");
        State["clip"] = AudioClip.Create("silence", 48_000, 1, 48_000);
        State.DoString("sounds:PlayBackgroundSound(clip) sounds:Play(clip, { x = 1, y = 2, z = 3 })");
        Assert.Equal([true, true], Playing());
        State.DoString(
            """
            Stage.StoredSettings.SetInt('BackgroundSound', 0) Stage.StoredSettings.SetInt('SoundEffect', 0)
            sounds:PlayBackgroundSound(clip) sounds:Play(clip, { x = 1, y = 2, z = 3 })
            """
        );
        // The background source falls silent, while the effect that was already playing goes on.
        // The list still has two entries, so the second Play started no new source.
        Assert.Equal([false, true], Playing());

        // Looks the sources up anew on each call, so both assertions see the state of that moment.
        IEnumerable<bool> Playing() => sounds.GetComponentsInChildren<AudioSource>().Select(source => source.IsPlaying);
    }

    /// <summary>
    /// Rows that change UseLog or Logger set them back at their end. UseLog silences the warning
    /// 'b' but not the error 'c'. The profiler row cuts its sample's text at the first comma,
    /// keeping name and count. 'a\\0' reaches Lua as two bytes, so a length of 2 shows that the
    /// zero byte does not end the text.
    /// </summary>
    [Theory]
    [InlineData(
        "LuaLog.Log('a') LuaLog.UseLog = false LuaLog.LogWarning('b') LuaLog.LogError('c') LuaLog.UseLog = true",
        "Log a, Error c"
    )]
    [InlineData(
        "LuaLog.Logger = function(line) print('mine', line) end LuaLog.Log(1.5) LuaLog.Logger = nil",
        "Log mine\t1.5"
    )]
    [InlineData(
        "local D = Stage.DebugLog D.Warn('a') D.Assert(true) D.Assert(false) D.Exception('b')",
        "Warning a, Assert Assertion failed, Exception b"
    )]
    [InlineData(
        "local P = LuaProfiler P.BeginSample(P.GetId('walk')) P.EndSample() print((tostring(P.Samples[0]):gsub(', .*', ''))) P.Clear()",
        "Log walk: 1 times"
    )]
    [InlineData(
        "AppFrame.FrameUtility.CallScript('a\\0', function(bytes) print(#bytes, AppFrame.FrameUtility.FindType('Camera') == typeof(Stage.Camera)) end)",
        "Log 2\ttrue"
    )]
    public void The_log_gets(string script, string lines)
    {
        State.DoString(script);
        // Joins the whole log, so a line that should have been held back fails the row too.
        Assert.Equal(lines, string.Join(", ", Log.Select(line => $"{line.Kind} {line.Text}")));
    }
}
