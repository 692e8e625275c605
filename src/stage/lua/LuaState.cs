using System.Text;

namespace LuaRuntime;

/// <summary>One Lua state. It belongs to one thread at a time; after <see cref="Close"/> every use of it or its references is harmless.</summary>
public sealed unsafe class LuaState : IDisposable
{
    /// <summary>Scripts and program calling each other deeper than this end with a script error, before the native stack does.</summary>
    private const int DeepestNesting = 200;

    private static readonly List<LuaState> All = [];
    private static LuaState? only;

    private readonly nint registry;
    private readonly int traceHandler;
    private int nesting;
    private bool isClosed;

    /// <summary>The stack of the script that calls right now; coroutines have their own.</summary>
    internal nint Running;

    internal HeldValues Held { get; }
    internal ManagedFunctions Functions { get; } = new();
    internal ScriptObjects Objects { get; }
    internal ScriptClasses Classes { get; }
    internal ScriptTargets Targets { get; } = new();
    internal ClassLibrary Library { get; }

    /// <summary>Told the full text of every script error that a protected call caught.</summary>
    public static Action<string>? ErrorCaught { get; set; }

    /// <summary>Opens the standard libraries and the runtime's own.</summary>
    public LuaState()
    {
        Handle = Running = Interpreter.NewState();
        if (Handle == 0) throw new OutOfMemoryException("No memory for a script state.");
        registry = Interpreter.ToPointer(Handle, Interpreter.Registry);
        Interpreter.OpenLibraries(Handle);
        lock (All) { All.Add(this); only = All.Count == 1 ? this : null; }
        Held = new HeldValues(Handle);
        Objects = new ScriptObjects(this);
        Classes = new ScriptClasses(this);
        Library = new ClassLibrary(this);
        traceHandler = Library.Trace;
        BaseClasses.Register(new ScriptRegistry(this));
        Library.Preload("pb");
    }

    /// <summary>The state's pointer, for generated wrappers.</summary>
    public nint Handle { get; private set; }
    public bool IsOpen => !isClosed;

    /// <summary>The state that a stack belongs to.</summary>
    internal static LuaState Of(nint stack) => only ?? Find(stack);

    private static LuaState Find(nint stack)
    {
        nint registry = Interpreter.ToPointer(stack, Interpreter.Registry);
        lock (All) return All.Find(s => s.registry == registry) ?? throw new ObjectDisposedException(nameof(LuaState));
    }

    /// <summary>Runs the runtime's own start scripts, read through <see cref="LuaFileUtils"/>.</summary>
    public void Start() => DoFile("Runtime.lua");

    /// <summary>Raises a <see cref="LuaException"/> for a missing file, a syntax error and a run-time error.</summary>
    public void DoFile(string name)
    {
        byte[] code = LuaFileUtils.instance.ReadFile(name)
            ?? throw new LuaException($"cannot open {name}:{LuaFileUtils.instance.FindFileError(name)}");
        RunChunk(code, name, 0, out int top);
        Leave(Running, top);
    }

    public void DoString(string chunk, string name = "chunk")
    {
        RunChunk(Encoding.UTF8.GetBytes(chunk), name, 0, out int top);
        Leave(Running, top);
    }

    public T DoString<T>(string chunk, string name = "chunk")
    {
        RunChunk(Encoding.UTF8.GetBytes(chunk), name, 1, out int top);
        return Take<T>(Running, top);
    }

    private void RunChunk(ReadOnlySpan<byte> code, string name, int results, out int top)
    {
        ObjectDisposedException.ThrowIf(isClosed, this);
        nint stack = Running;
        top = Interpreter.Top(stack);
        Interpreter.RawGet(stack, Interpreter.Registry, traceHandler);
        if (!Interpreter.Load(stack, code, "@" + name))
        {
            string message = Encoding.UTF8.GetString(Interpreter.Bytes(stack, -1));
            Leave(stack, top);
            throw new LuaException(message);
        }
        if (!Run(stack, top, 0, results, out LuaException? error)) throw error!;
    }

    public void Require(string name)
    {
        ObjectDisposedException.ThrowIf(isClosed, this);
        using LuaFunction require = GetFunction("require")!;
        nint stack = Prepare(require.Reference, out int top);
        Script.Push(stack, name);
        if (!Run(stack, top, 1, 0, out LuaException? error)) throw error!;
        Leave(stack, top);
    }

    /// <summary>By dotted name from the global table; a miss is logged and gives none.</summary>
    public LuaFunction? GetFunction(string name, bool logMiss = true) => Get<LuaFunction>(name, logMiss, LuaKind.Function);
    public LuaTable? GetTable(string name, bool logMiss = true) => Get<LuaTable>(name, logMiss, LuaKind.Table);

    private T? Get<T>(string name, bool logMiss, LuaKind kind) where T : LuaReference
    {
        if (isClosed) return null;
        nint stack = Library.Find(name, out int top);
        T? found = Interpreter.Kind(stack, -1) == kind ? Script.To<T>(stack, -1) : null;
        Leave(stack, top);
        if (found is null && logMiss) Stage.DebugLog.Error($"The scripts have no {(kind == LuaKind.Table ? "table" : "function")} '{name}'");
        return found;
    }

    public LuaTable NewTable()
    {
        ObjectDisposedException.ThrowIf(isClosed, this);
        Interpreter.NewTable(Running, 0, 0);
        LuaTable table = new(this, Held.Hold(Running, -1));
        Interpreter.Pop(Running);
        return table;
    }

    /// <summary>A global value by its dotted name.</summary>
    public object? this[string name]
    {
        get => isClosed ? null : Take<object?>(Library.Find(name, out int top), top);
        set
        {
            if (isClosed) return;
            int dot = name.LastIndexOf('.');
            using LuaTable? holder = GetTable(dot < 0 ? "_G" : name[..dot]);
            holder?.Set(name[(dot + 1)..], value);
        }
    }

    /// <summary>Opens a native library into "package.loaded" and "package.preload".</summary>
    public void OpenNative(string module) => Library.OpenNative(module);

    /// <summary>Frees references that were released on other threads. Main thread.</summary>
    public void ReleaseQueued()
    {
        if (isClosed) return;
        Held.ReleaseQueued(Running);
        // What a push that failed half-way may have left.
        if (nesting == 0) Interpreter.SetTop(Handle, 0);
    }

    public void Collect() { if (!isClosed) Interpreter.Collect(Handle, GarbageStep.Whole, 0); }
    public void StepCollector() { if (!isClosed) Interpreter.Collect(Handle, GarbageStep.Step, 0); }
    /// <summary>Kilobytes that scripts hold.</summary>
    public int MemoryKilobytes => isClosed ? 0 : Interpreter.Collect(Handle, GarbageStep.Kilobytes, 0);
    /// <summary>The program's objects that scripts hold.</summary>
    public int ObjectCount => Objects.Count;
    /// <summary>Functions and tables that the program holds.</summary>
    public int ReferenceCount => Held.Count;

    /// <summary>Starts a protected call: the trace handler and the function are on the stack, the arguments follow.</summary>
    internal nint Prepare(int function, out int top)
    {
        nint stack = Running;
        top = Interpreter.Top(stack);
        Interpreter.RawGet(stack, Interpreter.Registry, traceHandler);
        Interpreter.RawGet(stack, Interpreter.Registry, function);
        return stack;
    }

    /// <summary>Runs what was prepared. The results lie above <paramref name="top"/> + 1 until <see cref="Leave"/>; after an error nothing does.</summary>
    internal bool Run(nint stack, int top, int arguments, int results, out LuaException? error)
    {
        if (nesting >= DeepestNesting)
        {
            Interpreter.SetTop(stack, top);
            throw new LuaException("stack overflow: scripts and program call each other too deeply");
        }
        nesting++;
        int status = Interpreter.Call(stack, arguments, results, top + 1);
        nesting--;
        Running = stack;
        error = null;
        if (status == 0) return true;
        error = TakeError(stack);
        Leave(stack, top);
        return false;
    }

    private static LuaException TakeError(nint stack)
    {
        if (Interpreter.Kind(stack, -1) != LuaKind.Table) return new(Interpreter.Kind(stack, -1) == LuaKind.Text ? Script.To<string>(stack, -1) : "an error without text");
        Interpreter.RawGet(stack, -1, 1);
        Interpreter.RawGet(stack, -2, 2);
        return new(Script.To<string>(stack, -2), Script.To<string>(stack, -1));
    }

    internal static void Report(LuaException error)
    {
        Stage.DebugLog.Error($"{error.Message} => {error.ScriptTrace}");
        Stage.DebugLog.Guard(() => ErrorCaught?.Invoke($"{nameof(LuaException)}: {error.Message}\n{error.ScriptTrace}"));
    }

    /// <summary>Reads the first result, which must be of this type, and ends the call.</summary>
    internal T Take<T>(nint stack, int top)
    {
        try
        {
            if (Conversion<T>.Of.Read(stack, top + 2, out T value)) return value;
            throw new LuaException($"a script function gave back a {Script.KindName(stack, top + 2)} where a {Conversion<T>.Of.Name} is needed");
        }
        finally { Leave(stack, top); }
    }

    internal void Leave(nint stack, int top)
    {
        Interpreter.SetTop(stack, top);
        if (isClosed && nesting == 0) Free();
    }

    /// <summary>Called by a script, the state stays until that script has returned.</summary>
    public void Close()
    {
        if (isClosed) return;
        isClosed = true;
        if (nesting == 0) Free();
    }

    private void Free()
    {
        if (Handle == 0) return;
        Interpreter.Close(Handle);
        Handle = Running = 0;
        lock (All) { All.Remove(this); only = All.Count == 1 ? All[0] : null; }
    }

    public void Dispose() => Close();
}
