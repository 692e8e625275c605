namespace LuaRuntime;

/// <summary>A script error that reached managed code: its message and the script's stack.</summary>
public sealed class LuaException(string message, string? trace = null) : Exception(message)
{
    public string? ScriptTrace => trace;

    /// <summary>The script's stack stands before the program's.</summary>
    public override string? StackTrace => trace is null ? base.StackTrace : $"{trace}\n{base.StackTrace}".TrimEnd();
}
