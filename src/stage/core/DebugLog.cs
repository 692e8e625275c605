using System.Diagnostics;
using System.Globalization;
using Stage.Web;

namespace Stage;

public enum LogKind
{
    Error = 0,
    Assert = 1,
    Warning = 2,
    Log = 3,
    Exception = 4,
}

public enum LogTrace
{
    /// <summary>The calls in the program.</summary>
    Full,

    /// <summary>Only the lines of the script that is calling.</summary>
    Script,
    None,
}

/// <summary>
/// The engine log. Any thread may write; listeners are called on the writing thread, and may write to the log
/// themselves. Addresses are logged without their secrets.
/// </summary>
public sealed partial class DebugLog
{
    /// <summary>Limits recursion, since a listener that logs for every line it receives would never return.</summary>
    private const int MaxDepth = 4;

    [ThreadStatic]
    private static int nested;

    /// <summary>By the kind of line.</summary>
    [PerHost]
    internal static LogTrace[] Traces { get; private set; } = new LogTrace[Enum.GetValues<LogKind>().Length];

    /// <summary>Text, stack trace and kind of each line. A listener that fails does not stop the others.</summary>
    [PerProcess]
    public static event Action<string, string, LogKind>? Received;

    /// <summary>Also prints every line on standard output.</summary>
    [PerProcess]
    public static bool Echo { get; set; }

    /// <summary>Raised for <see cref="Hint"/>, on the thread that gave it.</summary>
    [PerProcess]
    public static event Action<string>? Hinted;

    /// <summary>
    /// Tells the game's author of a likely mistake. Unlike a log line it reaches neither scripts nor the log file.
    /// </summary>
    public static void Hint(string text) => Hinted?.Invoke(text);

    public static void Info(object? message) => Write(message, LogKind.Log);

    public static void Warn(object? message) => Write(message, LogKind.Warning);

    public static void Error(object? message) => Write(message, LogKind.Error);

    /// <summary>Logs a line that reports no fault as an error, so that every build shows it, but without a trace.</summary>
    public static void Routine(object? message) => Write(message, LogKind.Error, "");

    public static void InfoFormat(string format, params object?[] values) => Write(Format(format, values), LogKind.Log);

    public static void WarnFormat(string format, params object?[] values) =>
        Write(Format(format, values), LogKind.Warning);

    public static void ErrorFormat(string format, params object?[] values) =>
        Write(Format(format, values), LogKind.Error);

    /// <summary>Writes a line in the form "tag: text".</summary>
    public static void Tagged(LogKind kind, string tag, object? message) => Write($"{tag}: {message ?? "Null"}", kind);

    public static void Assert(bool condition, object? message = null)
    {
        if (!condition)
            Write(message ?? "Assertion failed", LogKind.Assert);
    }

    /// <param name="source">Named in the trace.</param>
    public static void Exception(Exception error, StageObject? source = null) =>
        Write(
            $"{error.GetType().Name}: {error.Message}",
            LogKind.Exception,
            source == null ? error.ToString() : $"{error}\n   of {source}"
        );

    /// <summary>Logs an exception for which there is only a message, such as a script error.</summary>
    public static void Exception(string message) =>
        Write(message, LogKind.Exception, $"{message}\n{new StackTrace(1, false)}");

    /// <summary>Runs an action and logs any exception instead of passing it to the caller.</summary>
    public static void Guard(Action action)
    {
        try
        {
            action();
        }
        catch (Exception error)
        {
            Exception(error);
        }
    }

    private static string Format(string format, object?[] values) =>
        string.Format(CultureInfo.InvariantCulture, format, values);

    private static void Write(object? message, LogKind kind, string? trace = null)
    {
        string text = LoggedAddress.In(message?.ToString() ?? "Null");
        trace = trace is null ? null : LoggedAddress.In(trace);
        if (Echo)
            Console.WriteLine(kind == LogKind.Log ? text : $"[{kind}] {(string.IsNullOrEmpty(trace) ? text : trace)}");
        if (Received is not { } listeners || nested == MaxDepth)
            return;
        trace ??= Traces[(int)kind] switch
        {
            LogTrace.Full => new StackTrace(2, false).ToString(),
            LogTrace.Script => LuaRuntime.LuaState.CallerTrace,
            _ => "",
        };
        nested++;
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            try
            {
                listener(text, trace, kind);
            }
            catch (Exception error)
            {
                Console.Error.WriteLine(error);
            }
        nested--;
    }
}
