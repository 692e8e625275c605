/*
 * Checks Lua functions that stand in for .NET delegates: conversion, errors, combining, removal
 * and release. Make evaluates a piece of script and takes the result as a delegate of the wanted
 * type, while other tests assign handlers to fields and events from within the script. A delegate
 * holds a reference into the Lua state, and that is given back only after collections on both
 * sides and a call to ReleaseQueued. Settle runs these in order, so it comes before references or
 * memory are counted.
 */
using System.Reflection;
using LuaRuntime;
using Stage;
using Stage.Events;
using VQ.Chat;
using VQ.Manager;
using VQ.UI;

namespace Scripts.Tests;

/// <summary>Script functions as the program's callbacks, through the generated creators.</summary>
public sealed class CallbackTests : ApiTest
{
    private T Make<T>(string function)
        where T : Delegate => State.DoString<T>("return " + function);

    /// <summary>
    /// Void and reference types give null, which is also what DynamicInvoke returns for a void
    /// method.
    /// </summary>
    private static object? Default(Type type) =>
        type.IsValueType && type != typeof(void) ? Activator.CreateInstance(type) : null;

    [Fact]
    public void Every_type_has_one_no_op_and_survives_a_script_error_with_its_default()
    {
        Dictionary<Type, DelegateFactory.DelegateCreate> types = [];
        DelegateFactory.Types!(types);
        int reported = 0;
        // The hook is static, so it is cleared after the loop; otherwise errors from other states
        // would be counted here too.
        LuaState.ErrorCaught = _ => reported++;
        using LuaFunction broken = State.DoString<LuaFunction>(
            "return function() error 'no such card' end",
            "Cards.lua"
        );
        foreach (Type type in types.Keys)
        {
            var signature = type.GetMethod("Invoke")!;
            object?[] arguments = [.. signature.GetParameters().Select(p => Default(p.ParameterType))];
            Delegate noOp = DelegateFactory.CreateDelegate(type, null);
            // The callback without a function is one shared object per type, whether or not a
            // table argument is passed.
            Assert.Same(noOp, DelegateFactory.CreateDelegate(type, null, null));
            foreach (
                Delegate callback in new[]
                {
                    noOp,
                    DelegateFactory.CreateDelegate(type, broken),
                    DelegateFactory.CreateDelegate(type, broken, null),
                }
            )
                Assert.Equal(Default(signature.ReturnType), callback.DynamicInvoke(arguments));
        }
        LuaState.ErrorCaught = null;

        // An empty list of types would pass the loop above without a single check, so the count is
        // tested as well.
        Assert.InRange(types.Count, 100, 171);
        // Of the three callbacks per type two call the broken function, and each failure is
        // reported once and logged once.
        Assert.Equal((2 * types.Count, 2 * types.Count), (reported, Log.Count));
        Assert.All(Log, line => Assert.StartsWith("Cards.lua:1: no such card => stack traceback:\n", line.Text));
    }

    /// <summary>
    /// A handler is a function, optionally with a table that is passed ahead of the arguments; a
    /// table given as nil still takes that place. Removal takes out one match at a time and starts
    /// from the front, whereas .NET's own delegates lose the last match.
    /// </summary>
    [Theory]
    [InlineData("Drag(note)", "list 1 2")]
    [InlineData("Drag(note, t)", "t list 1 2")]
    [InlineData("Drag(note, t, 'ignored')", "t list 1 2")]
    [InlineData("Drag(note, nil)", "nil list 1 2")]
    [InlineData("Drag(nil)", "")]
    [InlineData("Drag(note) + note + Drag(note, t) - note", "list 1 2 t list 1 2")]
    [InlineData("Drag(note, t) + note - note - note", "t list 1 2")] // a plain function never stands for one with a table
    [InlineData("Drag(note, t) + note + Drag(note, t) - Drag(note, t)", "list 1 2 t list 1 2")] // the first goes
    public void A_drag_reaches(string callback, string expected)
    {
        var list = new SceneObject("list", typeof(RectNode), typeof(VQ_UIListView)).GetComponent<VQ_UIListView>()!;
        State["list"] = list;
        // The handler counts its arguments with select('#'), because a nil first argument would be
        // lost or cut the list short with the length operator.
        State.DoString(
            $$"""
            local Drag, t = VQ.UI.VQ_ListViewBase.OnDragHandler, {}
            local names = { [t] = 't', [list] = 'list' }
            heard = {}
            local function note(...) for i = 1, select('#', ...) do heard[#heard + 1] = names[select(i, ...)] or tostring((select(i, ...))) end end
            list.onDrag = {{callback}}
            """
        );
        list.onDrag!(list, 1, 2);
        Assert.Equal(
            expected,
            State.DoString<string>("list.onDrag = nil assert(list.onDrag == nil) return table.concat(heard, ' ')")
        );
    }

    [Fact]
    public void Arguments_and_results_cross_by_their_kind()
    {
        // 'A' is 65 and the script returns 65601; only the low 16 bits fit a char, which gives 'A'
        // again.
        Assert.Equal(
            'A',
            Make<Stage.UI.InputField.Validator>("function(text, at, added) return added + 65536 end")("", 0, 'A')
        );
        // A Lua number is a double and cannot hold this value exactly, so it has to cross as a
        // 64-bit integer.
        Assert.Equal(long.MaxValue, Make<Tweening.TweenGetter<long>>("function() return 9223372036854775807LL end")());
        // A missing result becomes null for a class but is an error for a struct, and a number
        // does not pass for a boolean.
        Assert.Null(Make<Converter<int, SceneObject>>("function() end")(1));
        Assert.Throws<LuaException>(() => Make<Tweening.TweenGetter<Rect>>("function() end")());
        Assert.Throws<LuaException>(() => Make<Predicate<int>>("function() return 1 end")(1));

        Make<VQ_DownloadSizeHandler>("function(size) seen = type(size) .. size end")(1L << 60);
        Assert.Equal("cdata1152921504606846976", State["seen"]);
        Make<Action<VQ_InfiniteScrollHelper, VQ_InfiniteScroll.Direction>>("function(_, to) seen = to:ToInt() end")(
            null!,
            VQ_InfiniteScroll.Direction.Left
        );
        Assert.Equal(2.0, State["seen"]);
        Assert.Equal(6, State.DoString<int>("return System.Func_int_int(function(n) return n * 2 end)(3)"));
    }

    [Fact]
    public void Equal_signatures_share_a_target_and_others_get_their_own()
    {
        State.DoString("function f() end");
        Action action = Make<Action>("f");
        // Delegate types with the same signature share one target per function; another signature,
        // or a table bound to the function, needs its own.
        Assert.Same(action.Target, Make<StageAction>("f").Target);
        Assert.NotSame(action.Target, Make<Action<int>>("f").Target);
        Assert.NotSame(action.Target, Make<Action>("System.Action(f, {})").Target);

        using LuaFunction f = State.GetFunction("f")!;
        // What is left equals the plain action, so the handler with the table was removed. Given a
        // bare function, RemoveDelegate goes by the function alone and takes the first match,
        // unlike the minus operator in scripts.
        Assert.Equal(action, DelegateFactory.RemoveDelegate(Make<Action>("System.Action(f, {}) + f"), f));
    }

    [Fact]
    public void An_event_takes_and_loses_one_handler_at_a_time()
    {
        State.DoString(
            """
            m, heard = VQ.Base.VQ_SingletonSceneObject_VQ_Manager_VQ_DownloadManager.GetInstance(), ''
            function f(times) heard = heard .. 'f' .. times end
            m.OnUpdateStart = m.OnUpdateStart + f + function() error 'in between' end + f
            """
        );
        // The error raised by the handler in the middle must not keep the second f from running.
        Assert.Equal("f1f1", Raise(1));
        State.DoString("collectgarbage() m.OnUpdateStart = m.OnUpdateStart - f");
        Settle();
        Assert.Equal("f1f1f2", Raise(2));
        State.DoString("m.OnUpdateStart = m.OnUpdateStart - f");
        // Only the failing handler remains. It keeps the field from being null, so raising the
        // event a third time still works and adds nothing to the text.
        Assert.Equal("f1f1f2", Raise(3));

        object? Raise(int times)
        {
            // An event can be raised only by its own class, so the test reads the private field
            // behind it, which has the event's name.
            FieldInfo handlers = typeof(VQ_DownloadManager).GetField(
                nameof(VQ_DownloadManager.OnUpdateStart),
                BindingFlags.Instance | BindingFlags.NonPublic
            )!;
            ((VQ_DownloadStartHandler)handlers.GetValue(State["m"])!)(times);
            return State["heard"];
        }
    }

    [Fact]
    public void Handlers_go_when_their_function_is_passed_again_and_leave_nothing_behind()
    {
        State["scroll"] = new SceneObject(
            "scroll",
            typeof(RectNode),
            typeof(VQ_InfiniteScroll)
        ).GetComponent<VQ_InfiniteScroll>();
        // Each ballast string ends in its own number, since Lua would share equal strings, and 300
        // of them come to about 600 KB. HeightItem is matched by function and table, so the
        // removal passes the same handlers table and clears it only after the loop. The first add
        // and remove fill whatever is created only once, before anything is counted.
        State.DoString(
            """
            downloads = VQ.Base.VQ_SingletonSceneObject_VQ_Manager_VQ_DownloadManager.GetInstance()
            event, proxy, calls = Stage.Events.StageEvent.New(), VQ.Base.VQ_Scheduler.Proxy.New(), 0
            function add()
                handlers = {}
                for i = 1, 300 do
                    local ballast = ('x'):rep(2000) .. i
                    local function f() calls = calls + 1 return #ballast end
                    handlers[i] = f
                    event:AddListener(f)
                    proxy:Timeout(f, 1)
                    downloads.OnUpdateStart = downloads.OnUpdateStart + f + f
                    scroll.OnHeight = scroll.OnHeight + VQ.Chat.VQ_InfiniteScroll.HeightItem(f, handlers)
                end
            end
            function remove()
                for _, f in ipairs(handlers) do
                    event:RemoveListener(f)
                    assert(proxy:Remove(f))
                    downloads.OnUpdateStart = downloads.OnUpdateStart - f - f
                    scroll.OnHeight = scroll.OnHeight - VQ.Chat.VQ_InfiniteScroll.HeightItem(f, handlers)
                end
                handlers = nil
            end
            add() remove()
            """
        );
        Settle();
        int references = State.ReferenceCount;
        int objects = State.ObjectCount;
        int memory = State.MemoryKilobytes;

        State.DoString("add()");
        Settle();
        // The 300 calls come from the first Invoke; the second finds no listener left.
        Assert.Equal(300, State.DoString<int>("event:Invoke() remove() event:Invoke() return calls"));
        Settle();
        Assert.Equal((references, objects), (State.ReferenceCount, State.ObjectCount));
        // Memory is allowed 200 KB of play, well below the 600 KB that kept handlers would hold.
        Assert.InRange(State.MemoryKilobytes, 0, memory + 200);
    }

    [Fact]
    public void Growing_scripts_start_the_collection_that_frees_removed_handlers()
    {
        State.DoString(
            """
            local event = Stage.Events.StageEvent.New()
            function visit(number)
                local view = ('x'):rep(200000) .. number
                local function handler() return view end
                event:AddListener(handler)
                event:RemoveListener(handler)
            end
            """
        );
        Settle();
        int references = State.ReferenceCount;
        // Each visit leaves about 200 KB of script memory behind a handler that is already
        // removed, some 20 MB in all.
        for (int frame = 0; frame < 100; frame++)
        {
            State.DoString($"visit({frame})");
            State.ReleaseQueued();
        }
        // The test asks for no collection itself, and has made too little garbage for one.
        StepUntil(
            () =>
            {
                State.ReleaseQueued();
                return State.ReferenceCount < references + 90;
            },
            "the release"
        );
    }

    /// <summary>
    /// One round frees script objects, then lets .NET finalizers queue the references they held,
    /// then releases those in Lua. What is released may hold further objects, so the round is
    /// repeated, and a last collection frees what the final release let go.
    /// </summary>
    private void Settle()
    {
        Frames(1);
        for (int i = 0; i < 3; i++)
        {
            State.Collect();
            GC.Collect();
            GC.WaitForPendingFinalizers();
            State.ReleaseQueued();
        }
        State.Collect();
    }
}
