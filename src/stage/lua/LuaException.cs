namespace LuaRuntime;

/// <summary>A script error that reached managed code: its message and the script's stack.</summary>
public sealed class LuaException(string message, string? trace = null) : Exception(message)
{
    public string? ScriptTrace { get; } = trace;

    /// <summary>The script's stack stands before the program's, so that the log shows it.</summary>
    public override string? StackTrace => ScriptTrace is null ? base.StackTrace : ScriptTrace + "\n" + base.StackTrace;
}
