namespace LuaRuntime;

/// <summary>One Lua state. It belongs to one thread at a time; after <see cref="Close"/> every use of it or its references is harmless.</summary>
public sealed class LuaState : IDisposable
{
    /// <summary>Opens the standard libraries and the runtime's own.</summary>
    public LuaState() => throw new NotImplementedException();

    /// <summary>The state's pointer, for generated wrappers.</summary>
    public nint Handle => throw new NotImplementedException();
    public bool IsOpen => throw new NotImplementedException();

    /// <summary>Runs the runtime's own start scripts, read through <see cref="LuaFileUtils"/>.</summary>
    public void Start() => throw new NotImplementedException();

    /// <summary>Raises a <see cref="LuaException"/> for a missing file, a syntax error and a run-time error.</summary>
    public void DoFile(string name) => throw new NotImplementedException();
    public void DoString(string chunk, string name = "chunk") => throw new NotImplementedException();
    public T DoString<T>(string chunk, string name = "chunk") => throw new NotImplementedException();
    public void Require(string name) => throw new NotImplementedException();

    /// <summary>By dotted name from the global table; a miss is logged and gives none.</summary>
    public LuaFunction? GetFunction(string name, bool logMiss = true) => throw new NotImplementedException();
    public LuaTable? GetTable(string name, bool logMiss = true) => throw new NotImplementedException();
    public LuaTable NewTable() => throw new NotImplementedException();
    public object? this[string name] { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>Opens a native library into "package.loaded" and "package.preload".</summary>
    public void OpenNative(string module) => throw new NotImplementedException();

    /// <summary>Frees references that were released on other threads. Main thread.</summary>
    public void ReleaseQueued() => throw new NotImplementedException();
    public void Collect() => throw new NotImplementedException();
    public void StepCollector() => throw new NotImplementedException();
    /// <summary>Kilobytes that scripts hold.</summary>
    public int MemoryKilobytes => throw new NotImplementedException();
    public int ReferenceCount => throw new NotImplementedException();

    /// <summary>Told the full text of every script error that a protected call caught.</summary>
    public static Action<string>? ErrorCaught { get; set; }

    public void Close() => throw new NotImplementedException();
    public void Dispose() => Close();
}

/// <summary>A script error that reached managed code: its message and the script's stack.</summary>
public sealed class LuaException(string message, string? trace = null) : Exception(message)
{
    public string? ScriptTrace { get; } = trace;
}

/// <summary>How script files are found; one instance can be replaced. Names arrive with "/".</summary>
public class LuaFileUtils
{
    public static LuaFileUtils instance { get; set; } = new();

    /// <summary>The file's bytes, or none.</summary>
    public virtual byte[]? ReadFile(string name) => null;
    public virtual string FindFileError(string name) => $"\n\tno file '{name}'";
}

/// <summary>Something that scripts own, held until released. Reading the same function or table twice gives the same number.</summary>
public abstract class LuaReference : IDisposable
{
    public int Reference => throw new NotImplementedException();
    public LuaState State => throw new NotImplementedException();
    /// <summary>Held and not released, in a state that is open.</summary>
    public bool IsAlive => throw new NotImplementedException();
    /// <summary>Any thread; harmless when done twice or after the state is closed.</summary>
    public void Dispose() => throw new NotImplementedException();
}

/// <summary>A script function. Calls are protected: an error is logged as "message => trace", reported, and the call returns the default.</summary>
public sealed class LuaFunction : LuaReference
{
    public void Call() => throw new NotImplementedException();
    public void Call<T1>(T1 a) => throw new NotImplementedException();
    public void Call<T1, T2>(T1 a, T2 b) => throw new NotImplementedException();
    public void Call<T1, T2, T3>(T1 a, T2 b, T3 c) => throw new NotImplementedException();
    public void Call<T1, T2, T3, T4>(T1 a, T2 b, T3 c, T4 d) => throw new NotImplementedException();
    public void Call<T1, T2, T3, T4, T5>(T1 a, T2 b, T3 c, T4 d, T5 e) => throw new NotImplementedException();
    public void Call<T1, T2, T3, T4, T5, T6>(T1 a, T2 b, T3 c, T4 d, T5 e, T6 f) => throw new NotImplementedException();
    public R Invoke<R>() => throw new NotImplementedException();
    public R Invoke<T1, R>(T1 a) => throw new NotImplementedException();
    public R Invoke<T1, T2, R>(T1 a, T2 b) => throw new NotImplementedException();
    public R Invoke<T1, T2, T3, R>(T1 a, T2 b, T3 c) => throw new NotImplementedException();
    public R Invoke<T1, T2, T3, T4, R>(T1 a, T2 b, T3 c, T4 d) => throw new NotImplementedException();
    public R Invoke<T1, T2, T3, T4, T5, R>(T1 a, T2 b, T3 c, T4 d, T5 e) => throw new NotImplementedException();
    /// <summary>Any number of arguments and results; none when the call failed.</summary>
    public object?[]? CallAll(params object?[] arguments) => throw new NotImplementedException();
}

/// <summary>A script table. Access is raw: no metamethod runs.</summary>
public sealed class LuaTable : LuaReference
{
    public object? this[string key] { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public object? this[int index] { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public T? Get<T>(string key) => throw new NotImplementedException();
    public void Set<T>(string key, T value) => throw new NotImplementedException();
    /// <summary>None when the field is missing or no function.</summary>
    public LuaFunction? GetFunction(string key) => throw new NotImplementedException();
    public int Length => throw new NotImplementedException();
    public T[] ToArray<T>() => throw new NotImplementedException();
    public Dictionary<object, object?> ToDictionary() => throw new NotImplementedException();
}
