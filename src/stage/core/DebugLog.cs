using System.Diagnostics;

namespace Stage;

public enum LogKind { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 }

/// <summary>The engine log. Any thread may write; listeners hear each line on the thread that wrote it.</summary>
public static class DebugLog
{
    /// <summary>Text, stack trace and kind of each line. A listener that fails does not stop the others.</summary>
    public static event Action<string, string, LogKind>? Received;

    /// <summary>Also prints every line on standard output.</summary>
    public static bool Echo { get; set; }

    public static void Info(object? message) => Write(message, LogKind.Log);
    public static void Warn(object? message) => Write(message, LogKind.Warning);
    public static void Error(object? message) => Write(message, LogKind.Error);
    public static void Assert(bool condition, object? message = null) { if (!condition) Write(message ?? "Assertion failed", LogKind.Assert); }

    public static void Exception(Exception error, StageObject? source = null) =>
        Write($"{error.GetType().Name}: {error.Message}", LogKind.Exception, error.ToString());

    /// <summary>Shows a line of the world in this frame, where debug drawing is on.</summary>
    public static void DrawLine(Vector3 from, Vector3 to, Color color) => StageHost.Current.Graphics.Gizmos.Add(from, to, color);
    public static void DrawRay(Vector3 from, Vector3 direction, Color color) => DrawLine(from, from + direction, color);

    private static void Write(object? message, LogKind kind, string? trace = null)
    {
        string text = message?.ToString() ?? "Null";
        trace ??= kind == LogKind.Log && Received is null ? "" : new StackTrace(2, false).ToString();
        if (Echo) Console.WriteLine(kind == LogKind.Log ? text : $"[{kind}] {(kind == LogKind.Exception ? trace : text)}");
        foreach (var listener in Received?.GetInvocationList() ?? [])
            try { ((Action<string, string, LogKind>)listener)(text, trace, kind); }
            catch (Exception error) { Console.Error.WriteLine(error); }
    }

    /// <summary>Runs what must not stop its caller; what it throws is logged.</summary>
    public static void Guard(Action action)
    {
        try { action(); }
        catch (Exception error) { Exception(error); }
    }
}
