/*
 * Exercises the client's own services from Lua: text and time helpers, ini settings, timers,
 * pools, objects driven by a script table, pointer events, input and messages. Many tests follow
 * one pattern: script functions append words to a global string, C# advances frames or raises
 * events, and the whole string is compared, so a wrong order or an extra call fails as surely as a
 * missing one. Whatever a later DoString or C# needs must be a global, since a script's locals end
 * with it.
 */
using Stage;
using Stage.UIEvents;
using VQ.Lua;

namespace Scripts.Tests;

/// <summary>The client's own services as scripts use them.</summary>
public sealed class FoundationTests : ApiTest
{
    public FoundationTests() => State.DoString("B, U = VQ.Base, AppFrame.Util");

    /// <summary>
    /// tostring takes only the first result of the expression. Some values worth knowing: halves
    /// round to the even neighbour, so 2.5 and 3.5 give 2 and 4, joined as '24'. 3725 seconds are 1
    /// h 2 min 5 s, shown as 02:05 unless the flags ask for the hours. Regex matches are indexed
    /// from 0, so [1] is the second one, '22'. Time point 0 reads 08:00, eight hours ahead of UTC.
    /// Two vectors of the same direction give an angle of 360, not 0.
    /// </summary>
    [Theory]
    [InlineData("B.VQ_Base.C2N('AB')", "65.66")]
    [InlineData("B.VQ_Base.N2C('65..66')", "AB")]
    [InlineData("B.VQ_Base.GetNearest2Pow(65)", "128")]
    [InlineData("U.md5('abc')", "900150983cd24fb0d6963f7d28e17f72")]
    [InlineData("U.Int(2.5) .. U.Int(3.5)", "24")]
    [InlineData("U.Uid('a_b_c')", "c")]
    [InlineData("U.CheckStringByRegex('a1b22', '[0-9]+')[1]", "22")]
    [InlineData("AppFrame.AppConst.DebugMode", "1")]
    [InlineData("AppFrame.AppConst.ArchiveMode", "0")]
    [InlineData("AppFrame.AppConst.PCLuaKey", "6871")]
    [InlineData("AppFrame.AppConst.X64_X86_Path", "lua/x64")]
    [InlineData("VQ_LuaDefine.GetREGION_ID()", "4")]
    [InlineData("B.TimeConverter.ConvertToTimePoint(0, 'HH:mm')", "08:00")]
    [InlineData("B.VQ_Time.ConvertToTimeDuration(3725)", "02:05")]
    [InlineData("B.VQ_Time.ConvertToTimeDuration(B.VQ_Time.UnixToTimeSpan('3725'), true, true, true)", "01:02:05")]
    [InlineData("U.Float(1.236) == U.Float('1.24')", "true")]
    [InlineData("U.md5file('/no/such/file')", "")]
    [InlineData("U.Random(1, 2) % 1 + U.Random(1, 2) % 1 > 0", "true")]
    [InlineData("U.CallMethod('GameMain', 'StartUp', 1, 2)", "nil")]
    [InlineData("select('#', B.VQ_Base.LuaDecode('name'))", "0")]
    [InlineData("B.VQ_Base.ConsolidationByteArray('ab', 'c').Length", "3")]
    [InlineData(
        "B.VQ_Base.SignedAngleBetween({ x = 0, y = 1, z = 0 }, { x = 0, y = 2, z = 0 }, { x = 0, y = 0, z = 1 })",
        "360"
    )]
    [InlineData("B.TimeConverter.ConvertToTimeDuration(B.TimeConverter.GetTimeSpan(10, 100))", "01:30")]
    [InlineData("B.VQ_Time.ConvertDateTimeInt(B.TimeConverter.convertUnixTime(77))", "77")]
    [InlineData("pcall(B.VQ_Scheduler.Interval, print, 100)", "false")]
    public void Gives(string expression, string expected) =>
        Assert.Equal(expected, State.DoString<string>($"return tostring({expression})"));

    /// <summary>
    /// Rules the rows hold: spaces inside a key are dropped, a value runs on past a second '=', and
    /// an empty value is '' while an unknown key is nil. [Engine] may come back after [B] and its
    /// keys are still found, but repeating a key within a section fails, as does a key before any
    /// section. In that last row both pcalls must fail, or the 'or' would give true.
    /// </summary>
    [Theory]
    [InlineData("c:GetValue('Engine@EnableUseBundle')", "true")]
    [InlineData("c:GetValue('Engine', 'Url')", "http://a/?x=1")]
    [InlineData("c.this['Engine@e']", "")]
    [InlineData("c:get_Item('Engine@no')", "nil")]
    [InlineData("c:GetValue('Engine')", "")]
    [InlineData("VQ.IO.VQ_Config.GetInstance():ContainsSection('B')", "false")]
    [InlineData(@"pcall(c.LoadConfigINI, c, '[A]\nx=1\n[A]\nx=2') or pcall(c.LoadConfigINI, c, 'x=1')", "false")]
    public void Settings_come_from_ini_text(string expression, string expected)
    {
        // The verbatim C# string leaves each \n as it stands, and Lua turns it into the line break
        // the ini text needs.
        State.DoString(
            @"c = VQ.IO.VQ_Config.New() c:LoadConfigINI('[Engine]\nEnable Use Bundle = true\nUrl=http://a/?x=1\n[B]\nk=1\n[Engine]\ne=\n')"
        );
        // Runs in the same script state, so the expression finds the global c that was just
        // loaded.
        Gives(expression, expected);
    }

    [Fact]
    public void A_proxy_tells_a_count_from_a_clock_and_hands_the_id_back()
    {
        // With a scale of 0 game time stands still, so tasks bound to it never fall due and both
        // 'game time' notes must stay out of ran.
        Host.Clock.Scale = 0f;
        // The third argument of Interval is a repeat count if it is a number and a choice of clock
        // if it is a boolean. The proxy counts in seconds and the scheduler in milliseconds, so
        // 0.1 falls due before 150. Complete runs its task at once, ahead of them all.
        State.DoString(
            """
            ran = ''
            local function note(what) return function() ran = ran .. what .. ' ' end end
            p = B.VQ_Scheduler.Proxy.New()
            p:Interval(note('twice'), 0.1, 2)
            p:Interval(note('game time'), 0.1, false)
            B.VQ_Scheduler.Timeout(note('game time'), 100, false)
            B.VQ_Scheduler.Timeout(note('real time'), 150, true)
            local removed = note('removed')
            p:EnterFrame(removed)
            answers = { p:Remove(removed), select(2, p:Remove(-4)), p:Complete(p:Timeout(note('completed'), 9)) }
            """
        );
        Frames(25);
        Assert.Equal("completed twice real time twice ", State["ran"]);
        // Three expressions give four values because Complete stands last in the table and keeps
        // both its results. Remove finds a task by its function and hands an unknown id such as -4
        // back unchanged, while a completed id comes back as 0.
        Assert.Equal([true, -4.0, true, 0.0], State.GetTable("answers")!.ToArray<object>());
    }

    [Fact]
    public void Scripts_keep_a_pool_of_materials_and_a_table_with_an_object()
    {
        State["material"] = new SceneMaterial(new Shader("", "empty.glsl"));
        // Drops whatever making the material has logged, so that the last assertion sees only what
        // the script causes.
        Log.Clear();
        // The pool keeps nothing itself: Create calls table.remove on store and Recycle calls
        // table.insert. store therefore goes from one entry to none and back to one, and the final
        // comparison holds only if the material really returned.
        Assert.True(
            State.DoString<bool>(
                """
                local store = { material }
                local pool = B.VQ_LuaPool_SceneMaterial.New(table.remove, table.insert, store)
                local taken = pool:Create()
                local wasEmpty = #store == 0
                pool:Recycle(taken)
                local keeper = Stage.SceneObject.New('keeper'):AddComponent(typeof(VQ.Lua.VQ_Obj))
                local none = keeper:GetLua()
                keeper:Attach(store)
                return wasEmpty and none == nil and keeper:GetLua()[1] == material
                """
            )
        );
        // Exactly one line: the GetLua call before Attach gives nil and logs this, the one after
        // it logs nothing.
        Assert.Equal([(LogKind.Error, " LuaTable is null ")], Log);
    }

    [Fact]
    public void Timers_call_script_functions()
    {
        // Asking again for a function that is already waiting gives the same id and keeps the
        // first delay: 'once' runs a single time and before the first tick at 200, so 5000 did not
        // replace 100. Destroying the proxy takes its frame task along before it can run.
        State.DoString(
            """
            ran = ''
            local S = VQ.Base.VQ_Scheduler
            local function once() ran = ran .. 'once ' end
            same = S.Timeout(once, 100) == S.Timeout(once, 5000)
            id = S.Interval(function() ran = ran .. 'tick ' end, 200, 3)
            S.Timeout(function() error('wrong') end, 0)
            local proxy = S.Proxy.New()
            proxy:EnterFrame(function() ran = ran .. 'never ' end)
            proxy:Destroy()
            """
        );
        Frames(50);
        Assert.Equal("once tick tick tick ", State["ran"]);
        Assert.Equal(true, State["same"]);
        // The interval has used up its three runs, so no task is left under this id.
        Assert.False(State.DoString<bool>("return VQ.Base.VQ_Scheduler.RemoveTask(id)"));
        // The failing callback is logged and the other timers run on.
        Assert.Contains(Log, line => line.Text.Contains("wrong"));
    }

    /// <summary>
    /// Calls the base class's trigger handlers directly, so the test needs no physics to bring two
    /// colliders together.
    /// </summary>
    private sealed class Touched : VQ_ObjectLuaBehaviour
    {
        public void Touch(Collider other)
        {
            WhenTriggerEntered(other);
            WhenTriggerLeft(other);
        }
    }

    [Fact]
    public void Objects_live_as_their_script_table_says()
    {
        SceneObject owner = new("Chest");
        State["b"] = owner.AddComponent<Touched>();
        // The metatable swallows ordinary assignments to new keys, so go and transform appear only
        // if Attach writes them raw, and the test must use rawset for the same reason. note writes
        // '?' if a function is called with anything but t as self. OnDestroy disposes b again from
        // within its own disposal, which must not call it a second time.
        State.DoString(
            """
            life = ''
            local function note(what) return function(self) life = life .. (self == t and what or '?') .. ' ' end end
            t = setmetatable({ _NAME = 'Bag', Start = note('start'), Update = note('update') }, { __newindex = function() end })
            rawset(t, 'OnTriggerEnter', function(self, other) life = life .. 'touched by ' .. other.Name .. ' ' end)
            rawset(t, 'OnTriggerExit', function(self, other) life = life .. 'left by ' .. other.Name .. ' ' end)
            rawset(t, 'OnDestroy', function(self) life = life .. 'destroy ' b:OnDispose() end)
            b:Attach(t)
            """
        );
        Assert.Equal(
            "Bag Chest true",
            State.DoString<string>(
                "return b.TableName .. ' ' .. rawget(t, 'go').Name .. ' ' .. tostring(rawget(t, 'transform') == t.go.Node)"
            )
        );
        Frames(2);
        owner.GetComponent<Touched>()!.Touch(new SceneObject("Fox").AddComponent<BoxCollider>());
        // A function added after Attach is not picked up at once: the next frame gives 'update'
        // alone, and only after the object has been switched off and on does a frame give 'update
        // late'. Start is not repeated by that switch.
        State.DoString("rawset(t, 'LateUpdate', function() life = life .. 'late ' end)");
        Frames(1);
        owner.SetActive(false);
        owner.SetActive(true);
        Frames(1);
        // Ends the table's life before the object's. Neither destroying the owner nor the two
        // further frames may add a word after 'destroy'.
        State.DoString("b:OnDispose()");
        StageObject.Destroy(owner);
        Frames(2);
        Assert.Equal("start update update touched by Fox left by Fox update update late destroy ", State["life"]);
    }

    /// <summary>A pool of scripts gives an object out again as soon as its last user has left it.</summary>
    [Fact]
    public void An_object_can_get_its_next_table_while_the_last_one_ends()
    {
        State["b"] = new SceneObject("Chest").AddComponent<VQ_ObjectLuaBehaviour>();
        // The new table is attached while OnDispose is still busy with the old one, so the rest of
        // the disposal must not clear it: CanUse has to be true afterwards, and each of the two
        // frames must reach the new Update.
        Assert.True(
            State.DoString<bool>(
                """
                b:Attach({ OnDestroy = function() b:Attach({ Update = function() updates = (updates or 0) + 1 end }) end })
                b:OnDispose()
                return b:CanUse()
                """
            )
        );
        Frames(2);
        Assert.Equal(2.0, State["updates"]);
    }

    [Fact]
    public void Pointer_events_of_the_chosen_kinds_reach_OnEvent()
    {
        SceneObject owner = new("Box");
        EventTrigger events = owner.AddComponent<EventTrigger>();
        // An entry that is there before the script's table and whose kind triggersMap does not
        // name.
        events.Triggers.Add(new() { Kind = EventKind.PointerEnter });
        State["box"] = owner;
        State.DoString(
            """
            local Kind = Stage.UIEvents.EventKind
            heard = ''
            t = { triggersMap = { [Kind.PointerDown] = true, [Kind.PointerClick] = true } }
            function t.OnEvent(self, kind, data) heard = heard .. tostring(self == t and kind == Kind.PointerClick) .. ' ' .. data.ClickCount .. ' ' end
            box:AddComponent(typeof(VQ.Lua.VQ_EventTrigger)):Attach(t)
            """
        );
        PointerEventData pointer = new(EventSystem.Current!) { ClickCount = 2 };
        events.OnPointerEnter(pointer);
        events.OnPointerClick(pointer);
        Assert.Equal("true 2 ", State["heard"]);
        // Two entries, as many as triggersMap has kinds: had the earlier PointerEnter stayed
        // beside them, there would be three.
        Assert.Equal(2, events.Triggers.Count);
        // Attaching a table without OnEvent must be harmless: the press that follows reaches no
        // function, raises nothing and leaves heard as it was.
        State.DoString("t.OnEvent = nil box:GetComponent(typeof(VQ.Lua.VQ_EventTrigger)):Attach(t)");
        events.OnPointerDown(pointer);
        Assert.Equal("true 2 ", State["heard"]);
    }

    [Fact]
    public void The_input_manager_calls_its_two_functions_in_order()
    {
        // OnUpdate takes a bare function, whereas UpdateCB is a delegate made from a function and
        // a table, and that table arrives as self. Two frames give the pair twice, OnUpdate first.
        State.DoString(
            """
            order = ''
            local input = VQ.Lua.VQ_InputManager.GetInstance()
            input.OnUpdate = function() order = order .. 'OnUpdate ' end
            input.UpdateCB = VQ.Lua.VQ_InputManager.Delegate_Update(function(self) order = order .. self.name .. ' ' end, { name = 'UpdateCB' })
            """
        );
        Frames(2);
        Assert.Equal("OnUpdate UpdateCB OnUpdate UpdateCB ", State["order"]);
    }

    [Fact]
    public void A_message_that_nobody_handles_stays_as_it_was()
    {
        // No handler is registered for 'Hello', so Handle must leave name, body and type alone
        // instead of clearing the message. m is global so that the next script can read it.
        State.DoString(
            """
            local E = VQEngine.Engine.Event.System
            m = E.VQ_EventMessage.NewEventMessage()
            m:SetData('Hello', 5, 'kind')
            E.VQ_EventSystem.GetInstance():Handle(m)
            """
        );
        Assert.Equal(
            "Hello 5 kind",
            State.DoString<string>("return m.Name .. ' ' .. tostring(m.Body) .. ' ' .. m.Type")
        );
    }
}
