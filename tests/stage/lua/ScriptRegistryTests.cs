using LuaRuntime;
using static LuaRuntime.Script;

namespace Stage.Tests;

/// <summary>A small script API written by hand: what scripts find in it, and what reaches the program.</summary>
public sealed class ScriptRegistryTests : HostTest
{
    private class Animal
    {
        public string Name = "";
        public int Legs { get; set; } = 4;
        public Func<int, int>? Count;
        public event Action? Woke;

        public void Wake() => Woke?.Invoke();
    }

    private sealed class Dog : Animal;

    private sealed class Puppy : Animal;

    private sealed class Cat : Animal;

    private sealed class CountTarget(LuaFunction f, LuaTable? s) : ScriptTarget(f, s)
    {
        public int Call(int n) => Function.Invoke<int, int>(n);
    }

    private sealed class ActionTarget(LuaFunction f, LuaTable? s) : ScriptTarget(f, s)
    {
        public void Call() => Function.Call();
    }

    private readonly LuaState lua = new();
    private readonly Dog dog = new() { Name = "Rex" };

    public ScriptRegistryTests()
    {
        ScriptRegistry r = new(lua);
        r.BeginModule(null);
        r.BeginModule("Farm");
        r.BeginClass(typeof(Dog), typeof(Animal));
        r.Function("Bark", s => Give(s, Self<Dog>(s, "Bark").Name + "!"));
        r.Function("Name", s => Give(s, "a function of the dog"));
        r.EndClass();
        r.BeginClass(typeof(Animal), typeof(object));
        r.Function("New", s => Give(s, new Animal()));
        r.Function("Fail", s => throw new InvalidOperationException("100% {0} no"));
        r.Function(
            "Call",
            s =>
            {
                Check<Action?>(s, 1)?.Invoke();
                return 0;
            }
        );
        r.Function("Notify", s => Done(() => DebugLog.Guard(Check<Action>(s, 1))));
        r.Variable(
            "Name",
            s => Give(s, Self<Animal>(s, "Name").Name),
            s =>
            {
                Self<Animal>(s, "Name").Name = Check<string>(s, 2);
                return 0;
            }
        );
        r.Variable("Legs", s => Give(s, Self<Animal>(s, "Legs").Legs));
        r.Variable(
            "Count",
            s => Give(s, Self<Animal>(s, "Count").Count),
            s =>
            {
                Self<Animal>(s, "Count").Count = Check<Func<int, int>?>(s, 2);
                return 0;
            }
        );
        r.Variable(
            "Woke",
            s => Give(s, new ScriptEvent(typeof(Action))),
            s =>
            {
                Animal animal = Self<Animal>(s, "Woke");
                foreach (var (handler, adds) in ScriptEvent.Assigned(s, "Animal", "Woke"))
                    if (adds)
                        animal.Woke += (Action?)handler;
                    else
                        animal.Woke -= (Action?)handler;
                return 0;
            }
        );
        r.Constant("MaxLegs", 8);
        r.EndClass();
        r.Enumeration(typeof(LogKind));
        r.Function("Point", s => Give(s, Vector3.One));
        r.BeginModule("Animal");
        r.Function("Nested", s => Give(s, 5));
        r.EndModule();
        r.Lazy(
            "Farm",
            "Cat",
            typeof(Cat),
            lazy =>
            {
                lazy.BeginClass(typeof(Cat), typeof(Animal));
                lazy.Function("Purr", s => Give(s, "rrr"));
                lazy.EndClass();
            }
        );
        r.EndModule();
        r.EndModule();

        DelegateFactory.Types = dict =>
        {
            dict[typeof(Func<int, int>)] = (f, self, _) =>
                DelegateFactory.Target(f!, self, (f, s) => new CountTarget(f, s)).Call;
            dict[typeof(Action)] = (f, self, _) =>
                DelegateFactory.Target(f!, self, (f, s) => new ActionTarget(f, s)).Call;
        };
        DelegateFactory.Init();
        lua["dog"] = dog;
        lua["puppy"] = new Puppy();
        lua["cat"] = new Cat();
    }

    public override void Dispose()
    {
        lua.Close();
        base.Dispose();
    }

    [Theory]
    [InlineData("dog:Bark()", "Rex!")]
    [InlineData("dog.Legs", "4")] // found in the base, which was registered later
    [InlineData("dog:Name()", "a function of the dog")] // the nearest class decides
    [InlineData("cat:Purr()", "rrr")] // a lazy class opens when its object is handed over
    [InlineData("require('Farm.Cat') == Farm.Cat", "true")]
    [InlineData("Farm.Animal.MaxLegs", "8")]
    [InlineData("Farm.Dog.Nested()", "5")] // added later under the base's name
    [InlineData("Farm.Dog.Fail == Farm.Animal.Fail", "true")]
    [InlineData("Farm.LogKind.Warning == Farm.LogKind.IntToEnum(2.9)", "true")]
    [InlineData("Farm.LogKind.Warning:ToInt()", "2")]
    [InlineData("tostring(Farm.LogKind.IntToEnum(77))", "77")]
    [InlineData("Farm.LogKind.Unknown", "nil")]
    [InlineData("dog.Unknown", "nil")]
    [InlineData("typeof(Farm.Dog) == dog:GetType()", "true")]
    [InlineData("getmetatable(dog)", "false")]
    public void Scripts_find(string expression, string value) =>
        Assert.Equal(value, lua.DoString<string>($"return tostring({expression})"));

    [Theory]
    [InlineData("dog.Legs = 3", "'Legs' of Farm.Dog is read-only")]
    [InlineData("dog.Wings = 3", "Farm.Dog has no variable 'Wings'")]
    [InlineData("Farm.Animal.MaxLegs = 3", "'MaxLegs' of Farm.Animal is read-only")]
    [InlineData("Farm.LogKind.Warning = 3", "'Warning' of Stage.LogKind is read-only")]
    [InlineData("return Farm.Animal.Legs", "attempt to index Legs on a nil value")]
    [InlineData("Farm.Dog.Bark(puppy)", "bad argument #1 (Farm.Dog expected, got Farm.Puppy)")]
    [InlineData("puppy.Name = {}", "bad argument #2 (string expected, got table)")]
    [InlineData("Farm.Animal.Fail()", "100% {0} no")]
    [InlineData("Farm.Animal.Call(3)", "bad argument #1 (System.Action expected, got number)")]
    [InlineData("coroutine.wrap(nil)", "chunk:1: bad argument #1 to 'wrap' (function expected, got nil)")]
    public void Scripts_are_told(string chunk, string message)
    {
        string text = lua.DoString<string>($"local ok, message = pcall(function() {chunk} end) return message");
        Assert.EndsWith(message, text.Replace("Stage.Tests.ScriptRegistryTests.", "Farm."));
    }

    [Fact]
    public void What_scripts_dropped_goes_soon_while_the_program_allocates_however_much_they_hold()
    {
        lua.DoString("items = {} for i = 1, 10000 do items[i] = { id = i } end");
        lua.Collect();
        int before = lua.ObjectCount;
        lua.DoString("Farm.Animal.New()");
        for (int frame = 0; frame < 100; frame++)
        {
            GC.KeepAlive(GC.AllocateUninitializedArray<byte>(512 * 1024));
            lua.StepCollector();
        }
        Assert.Equal(before, lua.ObjectCount);
    }

    [Fact]
    public void An_object_is_the_same_value_each_time_and_goes_when_scripts_drop_it()
    {
        Assert.True(lua.DoString<bool>("held = { [dog] = 1 } return held[dog] == 1"));
        lua["again"] = dog;
        Assert.True(lua.DoString<bool>("return held[again] == 1 and rawequal(again, dog)"));
        lua.Collect();
        int before = lua.ObjectCount;
        lua.DoString("for i = 1, 1000 do Farm.Animal.New() end");
        lua.Collect();
        Assert.Equal(before, lua.ObjectCount);
        Assert.Equal("Rex", lua.DoString<string>("return dog.Name == dog:Name() and '' or held[dog] and 'Rex'"));
    }

    [Fact]
    public void A_destroyed_object_is_missing_for_members_but_can_be_asked()
    {
        lua["node"] = new SceneObject("node");
        Assert.Equal("node", lua.DoString<string>("return node.Name"));
        StageObject.DestroyNow(lua["node"] as SceneObject);
        Assert.True(lua.DoString<bool>("return node:IsNil()"));
        Assert.Contains(
            "attempt to index Name on a nil value",
            lua.DoString<string>("return select(2, pcall(function() return node.Name end))")
        );
    }

    [Fact]
    public void A_handler_is_removed_by_passing_its_function_again()
    {
        lua.DoString(
            """
            woken = 0
            local function once() woken = woken + 1 end
            local function twice() woken = woken + 10 end
            dog.Woke = dog.Woke + once
            dog.Woke = dog.Woke + twice
            dog.Woke = dog.Woke + once
            function remove() dog.Woke = dog.Woke - once end
            """
        );
        dog.Wake();
        lua.DoString("collectgarbage() remove()");
        GC.Collect();
        GC.WaitForPendingFinalizers();
        lua.ReleaseQueued();
        dog.Wake();
        Assert.Equal(12 + 11, lua["woken"] is double n ? (int)n : 0);
    }

    [Fact]
    public void One_function_serves_callbacks_of_different_types_and_a_failing_one_gives_the_default()
    {
        lua.DoString(
            "function f(n) last = n if n == 3 then error 'three' end return n and n * 2 end dog.Count = f Farm.Animal.Call(f)"
        );
        Assert.Equal(4, dog.Count!(2));
        Assert.Equal(0, dog.Count(3));
        Assert.Contains("three => ", Assert.Single(Log).Text);
        using LuaFunction f = lua.GetFunction("f")!;
        Assert.Equal(dog.Count, DelegateFactory.CreateDelegate(typeof(Func<int, int>), f));
        Assert.Equal(
            "Delegate System.Func<int> not register",
            Assert.Throws<LuaException>(() => DelegateFactory.CreateDelegate(typeof(Func<int>), null)).Message
        );
    }

    [Fact]
    public void Errors_by_the_thousand_and_nested_through_both_sides_leave_nothing_behind()
    {
        lua.DoString(
            """
            local function fails() return pcall(Farm.Animal.Fail) end
            function storm()
                for i = 1, 20000 do assert(not fails()) end
                for i = 1, 2000 do
                    local ok, message = coroutine.resume(coroutine.create(function() Farm.Animal.Call(function() coroutine.wrap(fails)() end) Farm.Animal.Fail() end))
                    assert(not ok and message == "100% {0} no")
                end
            end
            function deeper() depth = depth + 1 Farm.Animal.Call(deeper) end
            """
        );
        lua.DoString("storm()");
        Settle();
        int references = lua.ReferenceCount;
        int objects = lua.ObjectCount;
        int memory = lua.MemoryKilobytes;
        lua.DoString("storm()");
        lua.DoString("depth = 0 deeper()");
        Assert.Equal(200, lua.DoString<int>("return depth"));
        Assert.Contains("too deeply", Assert.Single(Log).Text);
        Settle();
        Assert.Equal((references, objects), (lua.ReferenceCount, lua.ObjectCount));
        Assert.InRange(lua.MemoryKilobytes, 0, memory + 200);

        void Settle()
        {
            for (int i = 0; i < 3; i++)
            {
                GC.Collect();
                GC.WaitForPendingFinalizers();
                lua.ReleaseQueued();
                lua.Collect();
            }
        }
    }

    [Fact]
    public void Endless_recursion_through_an_event_is_told_with_its_script_line()
    {
        List<string> traces = [];
        void Keep(string text, string trace, LogKind kind) => traces.Add(trace);
        lua.DoString("function changed() Farm.Animal.Notify(changed) end", "Volume.lua");
        DebugLog.Received += Keep;
        lua.GetFunction("changed")!.Call();
        DebugLog.Received -= Keep;
        Assert.Contains("Volume.lua:1:", Assert.Single(traces));
    }

    [Theory]
    [InlineData("ffi.gc(ffi.new('int[1]'), fail)")]
    [InlineData("ffi.metatype('struct { int x; }', { __gc = fail })()")]
    [InlineData("debug.setmetatable(newproxy(), { __gc = fail })")]
    [InlineData("local meta = getmetatable(newproxy(true)) meta.__gc = print meta.__gc = fail")]
    public void An_error_in_a_finaliser_is_logged(string garbage)
    {
        lua.DoString($"local ffi, fail = require 'ffi', function() error 'too late' end {garbage}");
        lua.Collect();
        Assert.Contains("too late => ", Assert.Single(Log).Text);
    }

    [Fact]
    public void A_failing_finaliser_that_nothing_guards_never_runs_inside_the_program()
    {
        lua.DoString(
            """
            collectgarbage "stop"
            for i = 1, 3000 do
                local meta = { __gc = print }
                debug.setmetatable(newproxy(), meta)
                meta.__gc = function() error "too late" end
            end
            collectgarbage "restart"
            """
        );
        for (int i = 0; i < 30000; i++)
            lua.NewTable();
    }

    [Theory]
    [InlineData("")]
    [InlineData("debug.sethook(function() dog:Bark() end, '', 1) Farm.Point() debug.sethook()")]
    [InlineData("pcall(Farm.Animal.Fail) coroutine.wrap(function() pcall(Farm.Animal.Fail) end)()")]
    public void The_garbage_of_a_script_that_only_calls_the_program_is_collected_meanwhile(string before)
    {
        lua.DoString(before + " for i = 1, 50000 do Farm.Animal.New() end");
        Assert.InRange(lua.ObjectCount, 0, 10000);
    }

    [Fact]
    public void The_frame_collects_the_texts_that_scripts_were_given_during_it()
    {
        using LuaFunction listener = lua.DoString<LuaFunction>("return function() end");
        for (int i = 0; i < 50000; i++)
            listener.Begin().With($"text {i}").End();
        int before = lua.MemoryKilobytes;
        lua.StepCollector();
        Assert.InRange(lua.MemoryKilobytes, 0, before / 2);
    }

    [Theory]
    [InlineData("local function f() return (('x'):gsub('x', f)) end f()")]
    [InlineData("local function f() coroutine.wrap(f)() end f()")]
    [InlineData("local function f() assert(coroutine.resume(coroutine.create(f))) end f()")]
    public void Endless_recursion_through_native_code_is_a_script_error(string chunk) =>
        Assert.Contains("stack overflow", Assert.Throws<LuaException>(() => lua.DoString(chunk)).Message);

    [Fact]
    public void Failing_finalisers_and_a_full_stack_do_not_end_the_process()
    {
        lua.DoString(
            """
            function litter() getmetatable(newproxy(true)).__gc = function() coroutine.wrap(dog.Bark)(dog) error "too late" end end
            for i = 1, 3000 do litter() Farm.Animal.New():ToString() Farm.Animal.Call(function() end) end
            kept = newproxy(true) getmetatable(kept).__gc = function() Farm.Animal.Call(function() end) end
            """
        );
        lua.Collect();
        Assert.Equal(3000, Log.Count(line => line.Text.Contains("too late => ")));

        lua.DoString(
            "local function sink(n) Farm.Animal.Call(function() return dog.Legs, Farm.Animal.New() end) return sink(n + 1) + 1 end fault = select(2, pcall(sink, 0))"
        );
        Assert.Contains("stack overflow", (string)lua["fault"]!);
    }

    [Fact]
    public void Scripts_build_lists_and_dictionaries()
    {
        var list = lua.DoString<List<int>>(
            """
            local list = System.Collections.List.New("int")
            list:Add(3) list:Add(4) list[1] = list[0] + 5
            assert(list.Count == 2 and #list == 2 and list:ToTable()[2] == 8 and list:Contains(8) and not pcall(list.Add, list, "x"))
            return list
            """
        );
        Assert.Equal([3, 8], list);
        var headers = lua.DoString<Dictionary<string, string>>(
            """
            local headers = System.Collections.Dictionary.New("string", "string")
            headers:Add("Accept", "text/plain")
            local walk = headers:GetEnumerator()
            assert(walk:MoveNext() and walk.Current.Key == "Accept" and headers:Get("Accept") == "text/plain")
            return headers
            """
        );
        Assert.Equal("text/plain", headers["Accept"]);
        Assert.Equal("a\0b", lua.DoString<string>("return System.String.FromBytes(System.String.ToBytes('a\\0b'))"));
    }

    [Fact]
    public void A_state_closed_by_a_script_ends_after_that_script()
    {
        dog.Woke += lua.Close;
        new ScriptRegistry(lua).Function(
            "wake",
            s =>
            {
                dog.Wake();
                return Give(s, 1);
            }
        );
        Assert.Equal("Rex!", lua.DoString<string>("wake() return dog:Bark()"));
        Assert.False(lua.IsOpen);
    }
}
