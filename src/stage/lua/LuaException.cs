namespace LuaRuntime;

/// <summary>A script error that reached managed code: its message and the script's stack.</summary>
public sealed class LuaException(string message, string? trace = null) : Exception(message)
{
    public string? ScriptTrace { get; } = trace;
}
