using System.Runtime.CompilerServices;
using System.Text;
using Stage;
using Stage.Profiling;

namespace LuaRuntime;

/// <summary>
/// One Lua state. It belongs to one thread at a time, and from <see cref="Start"/> on to the thread that called that.
/// After <see cref="Close"/> every use of it or its references is harmless.
/// </summary>
public sealed class LuaState : IDisposable
{
    private const int SlotsSweptAtOnce = 256;
    private const int AllocatedBytesPerStep = 16 * 1024;
    private const int MostStepsAtOnce = 32;

    /// <summary>How far the garbage collector may fall behind while a script gets its values from C#.</summary>
    internal const int MostOverdue = 64 * 1024;

    /// <summary>
    /// Calls nested between Lua and C# deeper than this end with a script error, before the native stack overflows.
    /// </summary>
    private const int DeepestNesting = 200;

    /// <summary>The error with which os.exit ends the script that calls it.</summary>
    internal const string Exited = "os.exit ended this script";

    [PerProcess]
    private static readonly List<LuaState> All = [];

    [PerProcess]
    private static LuaState? only;

    private readonly GrowthWatch growth = new();
    private readonly nint registry;
    private int nesting;
    private nint stackBottom;
    private long allocatedAtLastStep = GC.GetTotalAllocatedBytes();
    private Thread? owner;

    /// <summary>The Lua thread that is calling right now; each coroutine has its own.</summary>
    internal nint Running;

    /// <summary>On while scripts run.</summary>
    internal CollectorSwitch Collector;

    /// <summary>Names scripts that do not return. Null until the state is started.</summary>
    internal ScriptWatch? Watch;

    /// <summary>
    /// The registry index of the function that C# called while no script ran, or its complement once the watch has seen
    /// that call. For 0, the watch knows the place.
    /// </summary>
    internal int Called;

    /// <summary>The nesting of the script that has called the C# code which runs now.</summary>
    internal int CallerNesting;

    /// <summary>Set by the watch, which the next call from Lua into C# then answers.</summary>
    internal bool IsAsked;

    /// <summary>How many calls from C# into Lua have not returned.</summary>
    internal int Nesting => nesting;

    /// <summary>How much of the native stack the scripts have taken, with the C# code that they called.</summary>
    internal double NativeStackBytes => stackBottom - StackTop;

    /// <summary>The address of the newest frame of the native stack, which grows downwards.</summary>
    private static unsafe nint StackTop
    {
        get
        {
            int local;
            return (nint)(&local);
        }
    }

    internal HeldValues Held { get; }
    internal ManagedFunctions Functions { get; } = new();
    internal ScriptObjects Objects { get; }
    internal ScriptClasses Classes { get; }
    internal ScriptTargets Targets { get; } = new();
    internal Prelude Prelude { get; }
    internal VectorClasses Vectors { get; }
    internal int TraceHandler { get; }

    /// <summary>Receives the full text of every script error that a protected call caught.</summary>
    [PerProcess]
    public static Action<string>? ErrorCaught { get; set; }

    /// <summary>How long a script may run before the game's author is told.</summary>
    [PerProcess]
    public static TimeSpan LongestCall { get; set; } = TimeSpan.FromSeconds(5);

    /// <summary>Receives what scripts print, which the log gets too.</summary>
    [PerProcess]
    public static Action<string>? Printed { get; set; }

    /// <summary>The traceback of the script that is calling C# on this thread. It has no frames if none is.</summary>
    public static string CallerTrace =>
        only is { IsOpen: true } state && state.owner == Thread.CurrentThread ? state.Trace() : "";

    /// <summary>Opens the standard libraries and the runtime's own.</summary>
    public LuaState()
    {
        Handle = Running = Interpreter.NewState();
        if (Handle == 0)
            throw new OutOfMemoryException("No memory for a script state.");
        registry = Interpreter.ToPointer(Handle, Interpreter.Registry);
        // With this flag LuaJIT ignores LUA_CPATH, which would hide or replace the system's native modules.
        Interpreter.Push(Handle, "LUA_NOENV");
        Interpreter.PushBoolean(Handle, 1);
        Interpreter.RawSet(Handle, Interpreter.Registry);
        Interpreter.OpenLibraries(Handle);
        Collector = new(Handle);
        ChangeStates(() => All.Add(this));
        Held = new HeldValues(Handle);
        Objects = new ScriptObjects(this);
        Classes = new ScriptClasses(this);
        Prelude = new Prelude(this);
        TraceHandler = Prelude[PreludeFunction.Trace];
        Vectors = new VectorClasses(Prelude);
        BaseClasses.Register(new ScriptRegistry(this));
        Prelude.Preload("pb");
    }

    /// <summary>The native lua_State pointer.</summary>
    public nint Handle { get; private set; }
    public bool IsOpen { get; private set; } = true;

    /// <summary>Lua's memory use.</summary>
    public int MemoryKilobytes => IsOpen ? Interpreter.Collect(Running, GarbageStep.Kilobytes, 0) : 0;

    /// <summary>The number of C# objects that scripts hold.</summary>
    public int ObjectCount => Objects.Count;

    /// <summary>The number of Lua functions and tables that C# holds.</summary>
    public int ReferenceCount => Held.Count;

    /// <summary>Runs the runtime's own start scripts, read through <see cref="LuaFileUtils"/>.</summary>
    public void Start()
    {
        owner = Thread.CurrentThread;
        if (StageHost.IsRunning)
            Watch = new ScriptWatch(this, LongestCall);
        DebugLog.Info(
            DoString<string>("return jit.version .. ': scripts run ' .. (jit.status() and 'compiled' or 'interpreted')")
        );
        DoFile("Runtime.lua");
    }

    /// <summary>Raises a <see cref="LuaException"/> for a missing file, a syntax error and a run-time error.</summary>
    public void DoFile(string name)
    {
        byte[] code =
            LuaFileUtils.instance.ReadFile(name)
            ?? throw new LuaException($"cannot open {name}:{LuaFileUtils.instance.FindFileError(name)}");
        RunChunk(code, name).Dispose();
    }

    public void DoString(string chunk, string name = "chunk") =>
        RunChunk(Encoding.UTF8.GetBytes(chunk), name).Dispose();

    public T DoString<T>(string chunk, string name = "chunk") =>
        RunChunk(Encoding.UTF8.GetBytes(chunk), name).Take<T>();

    /// <summary>Calls Lua's "require" and returns its result.</summary>
    public T Require<T>(string module)
    {
        ObjectDisposedException.ThrowIf(!IsOpen, this);
        return Prelude.Ask(PreludeFunction.Require, 1, module).Take<T>();
    }

    /// <summary>Opens a native library into "package.loaded" and "package.preload".</summary>
    public void OpenNative(string module) => Prelude.Call(PreludeFunction.OpenNative, module);

    /// <summary>
    /// Finds a function by its dotted name from the global table. If it is missing, that is logged and null is
    /// returned.
    /// </summary>
    public LuaFunction? GetFunction(string name, bool logMiss = true) => Get<LuaFunction>(name, logMiss);

    public LuaTable? GetTable(string name, bool logMiss = true) => Get<LuaTable>(name, logMiss);

    /// <summary>A global value by its dotted name.</summary>
    public object? this[string name]
    {
        get => Get<object>(name, false);
        set
        {
            int dot = name.LastIndexOf('.');
            using LuaTable? holder = GetTable(dot < 0 ? "_G" : name[..dot]);
            holder?.Set(name[(dot + 1)..], value);
        }
    }

    public LuaTable NewTable()
    {
        ObjectDisposedException.ThrowIf(!IsOpen, this);
        Interpreter.NewTable(Running, 0, 0);
        LuaTable table = new(this, Held.Hold(Running, -1));
        Interpreter.Pop(Running);
        return table;
    }

    /// <summary>
    /// Frees the references that any thread has released since the last call, and drops some destroyed objects.
    /// </summary>
    public void ReleaseQueued()
    {
        if (!IsOpen)
            return;
        Held.ReleaseQueued(Running);
        Objects.ReleaseDestroyed(SlotsSweptAtOnce);
        growth.See(MemoryKilobytes);
        // Clears what a push that failed half-way may have left on the stack.
        if (nesting == 0)
            Interpreter.SetTop(Handle, 0);
    }

    public void Collect() => Collect("collect");

    /// <summary>
    /// Runs this frame's incremental step of Lua's garbage collector, larger the more .NET has allocated since the last
    /// one. To Lua a dropped template with all its meshes weighs a few bytes, so it would otherwise keep it for
    /// minutes.
    /// </summary>
    public void StepCollector()
    {
        long allocated = GC.GetTotalAllocatedBytes();
        long steps = Math.Clamp((allocated - allocatedAtLastStep) / AllocatedBytesPerStep, 1, MostStepsAtOnce);
        allocatedAtLastStep = allocated;
        for (; steps > 0; steps--)
            Collect("step");
    }

    /// <summary>Does the garbage collector's overdue work, before a script goes on.</summary>
    internal void CatchUp()
    {
        if (nesting < DeepestNesting)
            Collect("step");
    }

    /// <summary>If a script calls this, the state is closed only when that script has returned.</summary>
    public void Close()
    {
        IsOpen = false;
        if (nesting == 0)
            Free();
    }

    public void Dispose() => Close();

    /// <summary>The state that a Lua thread belongs to.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static LuaState Of(nint stack) => only ?? Find(stack);

    /// <summary>
    /// A callback raised on a worker thread must not enter Lua, which may be running on its own thread.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void CheckThread()
    {
        if (owner is not null && owner != Thread.CurrentThread)
            throw new InvalidOperationException("Scripts run on the main thread only.");
    }

    /// <summary>Notes which function is about to be called, for <see cref="ScriptWatch"/>.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void Note(int function)
    {
        if (nesting == 0)
            Called = function;
    }

    /// <summary>
    /// Runs a <see cref="ScriptCall"/>. Returns null on success; on an error it restores the stack and returns the
    /// error.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal LuaException? Run(nint stack, int top, int arguments, int results)
    {
        if (nesting >= DeepestNesting)
            throw TooDeep(stack, top);
        if (nesting == 0)
            stackBottom = StackTop;
        nesting++;
        Collector.On();
        int status = Interpreter.Call(stack, arguments, results, top + 1);
        Collector.Off();
        nesting--;
        return status == 0 ? null : TakeError(stack, top);
    }

    /// <summary>Pops the stack back to this height.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void Leave(nint stack, int top)
    {
        Interpreter.SetTop(stack, top);
        if (!IsOpen)
            Close();
    }

    internal static void Report(LuaException error)
    {
        if (error.IsExit)
            return;
        DebugLog.Error($"{error.Message} => {error.ScriptTrace}");
        DebugLog.Guard(() => ErrorCaught?.Invoke($"{nameof(LuaException)}: {error.Message}\n{error.ScriptTrace}"));
    }

    private ScriptResults RunChunk(ReadOnlySpan<byte> code, string name)
    {
        ObjectDisposedException.ThrowIf(!IsOpen, this);
        int top = Interpreter.Top(Running);
        ScriptCall call = new(this);
        using (SlowFrames.Measure("script", name))
            if (!Interpreter.Load(Running, code, "@" + name))
                throw TakeError(Running, top);
        if (nesting == 0)
            Watch?.Note(name + ":1");
        return call.RunOrThrow(1);
    }

    private T? Get<T>(string name, bool logMiss)
        where T : class
    {
        if (!IsOpen)
            return null;
        CheckThread();
        ScriptCall call = Prelude.Begin(PreludeFunction.Find).With(name);
        T? found = null;
        if (call.Run(1) is null)
            using (ScriptResults results = call.Results)
                found = Script.To<T?>(results.Stack, results.First);
        if (found is null && logMiss)
            DebugLog.Error($"The scripts have no {Conversion<T>.Of.Name} '{name}'");
        return found;
    }

    /// <summary>
    /// Runs Lua's garbage collector, and with it finalizers of scripts, as a call that may fail. A step includes what is
    /// overdue, which Lua would forget.
    /// </summary>
    private void Collect(string how)
    {
        if (IsOpen)
            Prelude.Begin(PreludeFunction.Collect).With(how).With((int)Math.Max(0, Collector.Overdue >> 10)).End();
    }

    private LuaException TooDeep(nint stack, int top)
    {
        Leave(stack, top);
        return new("stack overflow: scripts and program call each other too deeply", Trace());
    }

    private string Trace()
    {
        Interpreter.PushTraceback(Running, Running, 0, 0);
        string trace = Encoding.UTF8.GetString(Interpreter.Bytes(Running, -1));
        Interpreter.Pop(Running);
        return trace;
    }

    /// <summary>
    /// The message handler returns message and traceback in a table; an error that came before it is a plain string.
    /// </summary>
    private LuaException TakeError(nint stack, int top)
    {
        string?[]? parts =
            Interpreter.Kind(stack, -1) == LuaKind.Table
                ? Items.Read<string?>(stack, -1, 2)
                : [Script.To<string?>(stack, -1), null];
        Leave(stack, top);
        return new(parts?[0] ?? "an error without text", parts?[1]);
    }

    private void Free()
    {
        // Finalizers run while the state closes, and may call this again.
        nint handle = Handle;
        if (handle == 0)
            return;
        Handle = 0;
        Watch?.Dispose();
        Interpreter.Close(handle);
        Running = 0;
        ChangeStates(() => All.Remove(this));
    }

    private static void ChangeStates(Action change)
    {
        lock (All)
        {
            change();
            only = All.Count == 1 ? All[0] : null;
        }
    }

    private static LuaState Find(nint stack)
    {
        nint registry = Interpreter.ToPointer(stack, Interpreter.Registry);
        lock (All)
            return All.Find(state => state.registry == registry) ?? throw new ObjectDisposedException(nameof(LuaState));
    }
}
