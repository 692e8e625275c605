/*
 * Pins down the rules that hold between scripts and registered members: how arguments are matched,
 * how results come back, when classes are loaded and how errors are worded. The constructor fills
 * the script state with globals that the rows share, among them a living button, a destroyed one
 * and a helper that makes components. Gives evaluates a list of expressions and compares their
 * joined text, while Refuses runs a statement that must fail and compares the end of its message.
 * A last test raises the same errors many times over, across coroutines and nested calls between
 * Lua and C#.
 */
using LuaRuntime;
using Stage;

namespace Scripts.Tests;

/// <summary>How every registered member behaves, shown on a few of them.</summary>
public sealed class ConventionTests : ApiTest
{
    public ConventionTests()
    {
        // This button stays alive, and its object's name matters: the row that prints it expects
        // the object's name followed by the class in brackets, 'button (VQ_UIButton)'.
        State["button"] = new SceneObject(
            "button",
            typeof(RectNode),
            typeof(VQ.UI.VQ_UIButton)
        ).GetComponent<VQ.UI.VQ_UIButton>();
        // Handed over while still alive, so the script holds a real handle to it and not nil. Its
        // owner is destroyed at the end of the constructor.
        State["released"] = new SceneObject("gone", typeof(VQ.UI.VQ_UIButton)).GetComponent<VQ.UI.VQ_UIButton>();
        // add puts a component of the given class on a new object that already has a RectNode and
        // returns it, so a row can make and use a control within one expression. These names are
        // globals because each row runs in a later DoString, where locals of this script would be
        // gone.
        State.DoString(
            """
            proxy = VQ.Base.VQ_Scheduler.Proxy.New() config = VQ.IO.VQ_Config.New() t = {}
            downloads = VQ.Base.VQ_SingletonSceneObject_VQ_Manager_VQ_DownloadManager.GetInstance()
            node = Stage.SceneObject.New('node').Node rect = Stage.Rect.New(0, 0, 4, 2)
            function add(class) return Stage.SceneObject.New('owner', Stage.RectNode):AddComponent(class) end
            """
        );
        // Comes last because the handle must exist before its object goes. From here on the global
        // released is neither nil nor usable: it prints as null, IsNil and Equals(nil) answer
        // true, and reading, writing or calling its members fails with 'attempt to index ... on a
        // nil value'.
        StageObject.DestroyNow(((Component)State["released"]!).Owner);
    }

    /// <summary>
    /// The values become a table constructor, so each entry gives one value, except the last, which
    /// gives all its results. Without math.max a single nil would leave #all at 0 and the answer
    /// empty instead of 'nil'. Where a nil may stand beside other values the row applies tostring
    /// itself, since a hole makes #all unreliable. Entries run from left to right, which the
    /// loading rows need: the first rawget must look before a later entry touches the class.
    /// select('#', ...) tells no result (0, SetAsLastSibling) from one nil (1, Find).
    /// </summary>
    [Theory]
    [InlineData("Stage.SceneObject.New('a').Name", "a")]
    [InlineData("VQ.UI.VQ_UIButton.ButtonPointerEvent.New() ~= nil", "true")]
    [InlineData("VQ.Base.VQ_Scheduler.RemoveTask(VQ.Base.VQ_Scheduler.Timeout(print))", "true")] // left out: defaults
    [InlineData("select('#', proxy:Remove(proxy:Interval(print, 0.5, 3)))", "2")] // by reference: comes back after the result
    [InlineData("select('#', proxy:Remove(print))", "1")]
    [InlineData("VQ.Base.VQ_Base.LuaDecode('a')", "nil")]
    [InlineData("VQ.AB.VQ_ResourceManager_AB.C_ALLOC_SIZE", "256")]
    [InlineData("AppFrame.AppConst.DebugMode, AppFrame.AppConst.ArchiveMode", "1 0")] // boolean constants are numbers
    [InlineData("AppFrame.Util.Random(1, 1)", "1")]
    [InlineData("VQ.Manager.VQ_DownloadStep.IntToEnum(1) == VQ.Manager.VQ_DownloadStep.IntToEnum(1.9)", "true")]
    [InlineData(
        "VQ.Base.VQ_SingletonSceneObject_VQ_Manager_VQ_CacheManager.GetInstance() == VQ.Manager.VQ_CacheManager.GetInstance()",
        "true"
    )]
    [InlineData("config.this['a'] == config:get_Item('a')", "true")]
    [InlineData("VQ_LuaDefine.GetREGION_ID(), VQ_LuaDefine.STAGE_ANDROID()", "4 true")]
    [InlineData("VQEngine.Engine.Event.System.VQ_EventMessage.New() ~= nil", "true")]
    [InlineData("Stage.SleepTimeout.NeverSleep, Stage.SleepTimeout.SystemSetting, Stage.Physics.AllLayers", "-1 -2 -1")]
    [InlineData(
        "System.Action_int_string ~= nil, VQ.UI.VQ_ListViewBase.OnDragHandler ~= nil, Stage.Events.StageAction ~= nil",
        "true true true"
    )]
    [InlineData("select('#', node:SetAsLastSibling()), select('#', node:Find('none'))", "0 1")]
    [InlineData("select('#', InputConst.GetInputMouseScrollDelta(nil, 'ignored'))", "2")] // out: placeholders count
    [InlineData(
        "type(AppFrame.Util.Long(3)), AppFrame.Util.Long(3), VQ.Base.VQ_Base.GetNearest2Pow(65LL)",
        "cdata 3 128"
    )]
    [InlineData("VQ.Base.VQ_Base.LuaDecode(System.String.ToBytes('ab')).Length", "2")]
    [InlineData("pcall(function() add(GliderPosition):SetEnable(false) end)", "true")] // the base is registered later
    [InlineData(
        "type(add(VQ.UI.VQ_AreaCheck).rectTransform), type(add(VQ.UI.VQ_UIStar).rectTransform)",
        "function userdata"
    )]
    [InlineData(
        "type(VQ.UI.VQ_UIListViewLoop.OnInit), type(VQ.UI.VQ_UIListView.ScrollTo), type(System.Array)",
        "function function table"
    )]
    [InlineData(
        "tostring(button), tostring(released), released:IsNil(), released:Equals(nil), released == button",
        "button (VQ_UIButton) null true true false"
    )]
    [InlineData("rect == Stage.Rect.New(0, 0, 4, 2), (function() rect.Width = 3 return rect.Width end)()", "true 3")]
    [InlineData(
        "tostring(rawget(Stage, 'SkinWeights')), require('Stage.SkinWeights') == Stage.SkinWeights, tostring(SkinWeights)",
        "nil true nil"
    )]
    [InlineData(
        "tostring(rawget(Stage, 'MeshRenderer')), add(AppFrame.FrameUtility.FindType('MeshRenderer')) and type(rawget(Stage, 'MeshRenderer'))",
        "nil table"
    )]
    [InlineData(
        "(function(list) list.layoutType = 1 return list.layoutType end)(add(VQ.UI.VQ_UIListView))",
        "FiexibleHeight"
    )] // no table: a number will do
    [InlineData(
        "(function(v) v:AddState({ tableID = 7, color = { r = 1, g = 0, b = 0 } }) local s = v:GetState(0) return s.tableID + s.color.r end)(add(TarnFramework.UI.UIVellum))",
        "8"
    )] // a structure without a class is a table of its fields
    [InlineData("(function(d) d:AddOptions({ 'a', 'b' }) return d.Options.Count end)(add(VQ.UI.VQ_Dropdown))", "2")]
    [InlineData(
        "VQ.UI.VQ_RepeatButton.ButtonPointerEvent.New() ~= nil, tostring(VQ.UI.VQ_UIImage.FillMethod.Radial360)",
        "true Radial360"
    )] // nested types are inherited
    [InlineData(
        "(function(t) t.effectColor = { r = 1, g = 0, b = 0 } node.Owner:AddComponent(Stage.Light).Color = t.effectColor return t.effectColor, node:GetComponent(Stage.Light).Color.r end)(add(VQ.UI.VQ_ShufflingText))",
        "RGBA(255, 0, 0, 255) 1"
    )] // the two kinds of colours stand for each other
    [InlineData(
        "(function(m) m.Uv = { setmetatable({ x = 2, y = 3 }, Vector2) } return m.Uv[0].y, m.Uv[0].w, (pcall(function() m.Uv = { { x = 2, y = 3 } } end)) end)(Stage.Mesh.New())",
        "3 0 false"
    )] // a shorter vector will do, a table without the fields will not
    public void Gives(string values, string expected) =>
        Assert.Equal(
            expected,
            State.DoString<string>(
                $"local all = {{ {values} }} for i = 1, math.max(#all, 1) do all[i] = tostring(all[i]) end return table.concat(all, ' ')"
            )
        );

    /// <summary>
    /// pcall catches the error and select(2, ...) picks its message; a call that went through would
    /// hand over its own result, or nothing, instead. Only the end is compared, so a script
    /// position in front does no harm. Arguments are counted with the object first:
    /// button:OnPointerClick() passes '1' argument, and in button.ButtonScale = 'yes' the object is
    /// #1 and the value #2, so the message blames #2. A row that reads a member starts with return,
    /// because a bare field access is not a Lua statement.
    /// </summary>
    [Theory]
    [InlineData(
        "VQ.Base.VQ_Scheduler.Interval(print, 100)",
        "invalid arguments to method: VQ.Base.VQ_Scheduler.Interval"
    )]
    [InlineData(
        "VQ.UI.VQ_UIButton.ButtonPointerEvent.New(1)",
        "invalid arguments to ctor method: VQ.UI.VQ_UIButton.ButtonPointerEvent.New"
    )]
    [InlineData("return released.ButtonScale", "attempt to index ButtonScale on a nil value")]
    [InlineData("released.ButtonScale = true", "attempt to index ButtonScale on a nil value")]
    [InlineData("VQ.Base.VQ_Scheduler.RemoveTask()", "no overload for method takes '0' arguments")]
    [InlineData("button:OnPointerClick()", "no overload for method takes '1' arguments")] // the object counts
    [InlineData("VQ.Base.VQ_Scheduler.RemoveTask({})", "bad argument #1 (number expected, got table)")]
    [InlineData("button.ButtonScale = 'yes'", "bad argument #2 (boolean expected, got string)")]
    [InlineData("button.ButtonScaleComponent = nil", "'ButtonScaleComponent' of VQ.UI.VQ_UIButton is read-only")]
    [InlineData("VQ.UI.VQ_ListViewBase.OnDragHandler(5)", "bad argument #1 (function expected, got number)")]
    [InlineData("VQ.UI.VQ_ListViewBase.OnDragHandler()", "bad argument #1 (function expected, got no value)")]
    [InlineData("VQ.UI.VQ_ListViewBase.OnDragHandler(print, 5)", "bad argument #2 (table expected, got number)")]
    [InlineData(
        "downloads.OnUpdateStart = print",
        "The event 'VQ.Manager.VQ_DownloadManager.OnUpdateStart' can only appear on the left hand side of += or -= when used outside of the type 'VQ.Manager.VQ_DownloadManager'"
    )]
    [InlineData(
        "TarnFramework.UI.UIVellum.SetState()",
        "invalid arguments to method: TarnFramework.UI.UIVellum.SetState"
    )]
    [InlineData("InputConst.GetInputMouseScrollDelta()", "no overload for method takes '0' arguments")]
    [InlineData("VQ.UI.VQ_UILayerSetting.ViewType.IntToEnum(1, 2)", "no overload for method takes '2' arguments")]
    [InlineData(
        "add(VQ.UI.VQ_UIListViewLoopX):ScrollTo()",
        "invalid arguments to method: VQ.UI.VQ_UIListViewLoopX.ScrollTo"
    )]
    [InlineData(
        "add(TarnFramework.UI.UIVellum):AddState()",
        "invalid arguments to method: TarnFramework.UI.UIMultipleStateComponent<TarnFramework.UI.VellumStateData>.AddState"
    )]
    [InlineData(
        "add(TarnFramework.UI.UIVellum):AddState({ tabelID = 7 })",
        "invalid arguments to method: TarnFramework.UI.UIMultipleStateComponent<TarnFramework.UI.VellumStateData>.AddState"
    )] // a field of another name
    [InlineData("AppFrame.Util.CallMethod('module')", "bad argument #2 (string expected, got no value)")] // any number of values: no count
    [InlineData(
        "button.OnPointerClick(node, nil)",
        "bad argument #1 (VQ.UI.VQ_UIButton expected, got Stage.SceneNode)"
    )]
    [InlineData("add(Stage.UI.Button).OnClick = nil", "bad argument #2 (Stage.UI.Button.ClickEvent expected, got nil)")] // the platform keeps no nil that it cannot use
    [InlineData(
        "local m = VQEngine.Engine.Event.System.VQ_EventMessage.New() m.Body = m m:ToString()",
        "too much stack space."
    )]
    [InlineData("add(VQ.UI.VQ_UIListView).layoutType = 7", "expected, got number)")]
    [InlineData("released:SetValid(true)", "attempt to index SetValid on a nil value")]
    [InlineData(
        "add(VQ.UI.VQ_UILayerSetting).viewType = 1",
        "bad argument #2 (VQ.UI.VQ_UILayerSetting.ViewType expected, got number)"
    )]
    [InlineData(
        "VQ.UI.VQ_UILayerSetting.ViewType.IntToEnum = nil",
        "'IntToEnum' of VQ.UI.VQ_UILayerSetting.ViewType is read-only"
    )]
    [InlineData(
        "VQ.AB.VQ_ResourceManager_AB.C_ALLOC_SIZE = 1",
        "'C_ALLOC_SIZE' of VQ.AB.VQ_ResourceManager_AB is read-only"
    )]
    [InlineData("config.this.a = 'b'", "'this' of VQ.IO.VQ_Config is read-only")]
    [InlineData("downloads.OnUpdateStart = 5LL", "when used outside of the type 'VQ.Manager.VQ_DownloadManager'")]
    [InlineData(
        "downloads.OnUpdateStart = VQ.Manager.VQ_DownloadStartHandler(print)",
        "VQ.Manager.VQ_DownloadStartHandler cannot be cast to an event"
    )]
    [InlineData(
        "return downloads.OnUpdateStart + System.Action(print)",
        "bad argument #2 (VQ.Manager.VQ_DownloadStartHandler expected, got System.Action)"
    )]
    public void Refuses(string call, string message) =>
        Assert.EndsWith(message, State.DoString<string>($"return select(2, pcall(function() {call} end))"));

    /// <summary>
    /// Repetition is the point here: an error that left something behind on the Lua stack, or
    /// changed its wording on a later run, might pass a single call but not thousands.
    /// </summary>
    [Fact]
    public void The_same_errors_come_over_and_over_in_coroutines_and_through_both_sides()
    {
        // Each round raises five errors twice, once under pcall and once in a new coroutine, so
        // the short run makes 2,000 * 5 * 2 = 20,000 of them and the long one a million.
        State["rounds"] = Environment.GetEnvironmentVariable("LONG_TESTS") == "1" ? 100_000 : 2_000;
        // first keeps the message each call gave in its first round, and later rounds must repeat
        // it exactly. Even rounds call fail directly. Odd rounds start a coroutine that invokes
        // outer, whose listener starts another coroutine that invokes inner, whose listener is
        // fail, so control crosses from Lua to C# and back twice. good grows only after all five
        // calls have passed, so good == rounds also catches a round that ended early inside a
        // listener without its error reaching the loop.
        State.DoString(
            """
            local calls = {
                function() VQ.Base.VQ_Scheduler.Interval(print, 100) end,
                function() VQ.UI.VQ_UIButton.ButtonPointerEvent.New(1) end,
                function() button:OnPointerClick() end,
                function() button.ButtonScale = 'yes' end,
                function() return released.ButtonScale end,
            }
            local first, good = {}, 0
            local function fail()
                for i, call in ipairs(calls) do
                    local ok, message = pcall(call)
                    first[i] = first[i] or message
                    assert(not ok and message == first[i] and select(2, coroutine.resume(coroutine.create(call))) == message)
                end
                good = good + 1
            end
            local inner, outer = Stage.Events.StageEvent.New(), Stage.Events.StageEvent.New()
            inner:AddListener(fail)
            outer:AddListener(function() coroutine.wrap(inner.Invoke)(inner) end)
            for round = 1, rounds do
                if round % 2 == 0 then fail() else coroutine.wrap(outer.Invoke)(outer) end
            end
            assert(good == rounds)
            """
        );
        // Plain log lines are allowed, but nothing of another kind: a listener's error that was
        // logged instead of passed on would show here.
        Assert.DoesNotContain(Log, line => line.Kind != LogKind.Log);
    }
}
