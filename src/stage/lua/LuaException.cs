namespace LuaRuntime;

/// <summary>A Lua error that reached managed code, with its message and Lua traceback.</summary>
public sealed class LuaException(string message, string? trace = null) : Exception(message)
{
    public string? ScriptTrace => trace;

    /// <summary>The Lua traceback comes before the managed stack trace.</summary>
    public override string? StackTrace => trace is null ? base.StackTrace : $"{trace}\n{base.StackTrace}".TrimEnd();
}
