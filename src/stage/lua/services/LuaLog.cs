using Stage;

namespace LuaRuntime;

/// <summary>Lets scripts write to the log.</summary>
public static partial class LuaLog
{
    /// <summary>If off, only errors and exceptions are written.</summary>
    [PerHost]
    public static bool UseLog { get; set; } = true;

    /// <summary>Adds the managed call stack to each line.</summary>
    [PerHost]
    public static bool ThreadStack { get; set; }

    /// <summary>Takes the lines instead of the engine log.</summary>
    [PerHost]
    public static Action<string>? Logger { get; set; }

    public static void Log(object? message)
    {
        if (UseLog)
            Write(message, DebugLog.Info);
    }

    public static void LogWarning(object? message)
    {
        if (UseLog)
            Write(message, DebugLog.Warn);
    }

    public static void LogError(object? message) => Write(message, DebugLog.Error);

    public static void LogException(object? message) => Write(message, DebugLog.Exception);

    private static void Write(object? message, Action<string> engine)
    {
        string text = message?.ToString() ?? "nil";
        if (ThreadStack)
            text += "\n" + Environment.StackTrace;
        if (Logger is null)
            engine(text);
        else
            Logger(text);
    }
}
