namespace LuaRuntime;

/// <summary>A Lua error that reached managed code, with its message and Lua traceback.</summary>
public sealed class LuaException(string message, string? trace = null) : Exception(message)
{
    public string? ScriptTrace => trace;

    /// <summary>True if the script called os.exit, which is no fault.</summary>
    internal bool IsExit => Message.StartsWith(LuaState.Exited, StringComparison.Ordinal);

    /// <summary>The Lua traceback comes before the managed stack trace.</summary>
    public override string? StackTrace => trace is null ? base.StackTrace : $"{trace}\n{base.StackTrace}".TrimEnd();
}
