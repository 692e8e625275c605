/// <summary>
/// The debug log of development builds. In this build its switches work but its lines are discarded, which scripts and
/// callers rely on.
/// </summary>
public static class D
{
    /// <summary>
    /// Holds the value EnableLog had before its latest assignment, even if that assignment changed
    /// nothing. It starts false, because the initialiser of EnableLog fills the backing field
    /// without running the setter.
    /// </summary>
    [PerProcess]
    public static bool LastEnableLog { get; private set; }

    [PerProcess]
    public static bool EnableLog
    {
        get;
        set
        {
            LastEnableLog = field;
            field = value;
        }
    } = true;

    /// <summary>
    /// Restoring also runs the setter, so the two values swap: with EnableLog false and
    /// LastEnableLog true, one call gives true and false, and a second call swaps them back.
    /// </summary>
    public static void RestEnableLog() => EnableLog = LastEnableLog;

    /// <summary>
    /// EnableLog ends as it was before the call, but LastEnableLog ends as true, since the restore
    /// replaces the forced value.
    /// </summary>
    public static void LogForce(object? message)
    {
        EnableLog = true;
        Log("LogForce:\t" + message);
        RestEnableLog();
    }

    public static void LogErrorForce(object? message)
    {
        EnableLog = true;
        LogError("LogErrorForce:\t" + message);
        RestEnableLog();
    }

    public static void Log(object? message) { }

    public static void Log(object? message, StageObject context) { }

    public static void Log(params object?[] args) { }

    public static void LogError(object? message) { }

    public static void LogError(object? message, StageObject context) { }

    public static void LogError(params object?[] args) { }

    public static void LogWarning(object? message) { }

    public static void LogWarning(object? message, StageObject context) { }

    public static void LogException(Exception message) { }

    public static void LogException(Exception message, StageObject context) { }

    public static void LogInFile(string log) { }

    /// <summary>
    /// Unlike the log methods this one does its work: "a", null and 3 give "a  3", as a null
    /// argument becomes empty text between its two spaces.
    /// </summary>
    public static string GetLogMsg(params object?[] args) => string.Join(" ", args);
}
