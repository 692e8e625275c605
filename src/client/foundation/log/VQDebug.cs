/// <summary>Logs lines with a tag, which is a class or a name. Disabled by default.</summary>
public static partial class VQDebug
{
    /// <summary>
    /// Stays false until SetEnable(true). Errors and exceptions depend on it as much as plain lines
    /// do.
    /// </summary>
    [PerHost]
    public static bool enable { get; private set; }
    public static string tag { get; } = "VQLogger";
    public static string tagExc { get; } = "VQLogger Exception";

    /// <summary>
    /// Calls Write directly instead of WriteIfOn, so that switching off is logged too, as
    /// "VQLogger: SetEnable =&gt; False".
    /// </summary>
    public static void SetEnable(bool boo)
    {
        enable = boo;
        Write(false, tag, $"SetEnable => {boo}");
    }

    public static void Log(object? self, string content) => WriteIfOn(false, NameOf(self), content);

    /// <summary>
    /// The text is put together in WriteIfOn and just while logging is enabled, so a format that
    /// does not match its arguments throws to the caller then and goes unnoticed otherwise.
    /// </summary>
    public static void LogFormat(object? self, string format, params object?[] args) =>
        WriteIfOn(false, NameOf(self), format, args);

    public static void LogName(string? name, string content) => WriteIfOn(false, name, content);

    public static void LogNameFormat(string? name, string format, params object?[] args) =>
        WriteIfOn(false, name, format, args);

    public static void Err(object? self, string content) => WriteIfOn(true, NameOf(self), content);

    public static void ErrFormat(object? self, string format, params object?[] args) =>
        WriteIfOn(true, NameOf(self), format, args);

    public static void ErrName(string? name, string content) => WriteIfOn(true, name, content);

    public static void ErrNameFormat(string? name, string format, params object?[] args) =>
        WriteIfOn(true, name, format, args);

    public static void Exc(object? self, Exception? exc) => ExcName(NameOf(self), exc);

    public static void Exc(object? self, string content, Exception? exc) => ExcName(NameOf(self), content, exc);

    public static void ExcName(string? name, Exception? exc) => WriteException(name, "", exc);

    /// <summary>
    /// The line break puts the exception's own text, with its stack trace, on a new line below the
    /// content.
    /// </summary>
    public static void ExcName(string? name, string content, Exception? exc) =>
        WriteException(name, content + "=>\n", exc);

    /// <summary>
    /// Gives the run-time type without its namespace. A null object gives null, which the writing
    /// methods replace with a default tag.
    /// </summary>
    private static string? NameOf(object? self) => self?.GetType().Name;

    /// <summary>
    /// A name "Shop" becomes the tag "Shop Exception", and a null or empty name becomes tagExc. A
    /// null exception logs nothing, not even the content passed with it.
    /// </summary>
    private static void WriteException(string? name, string before, Exception? exc)
    {
        if (enable && exc is not null)
            Write(true, string.IsNullOrEmpty(name) ? tagExc : name + " Exception", before + exc);
    }

    /// <summary>
    /// Null args mark finished text, which must not go through string.Format: content with braces,
    /// such as JSON, would make it throw.
    /// </summary>
    private static void WriteIfOn(bool error, string? name, string text, object?[]? args = null)
    {
        if (enable)
            Write(error, string.IsNullOrEmpty(name) ? tag : name, args is null ? text : string.Format(text, args));
    }

    private static void Write(bool error, string name, string text)
    {
        if (error)
            DebugLog.Error($"{name}: {text}");
        else
            DebugLog.Info($"{name}: {text}");
    }
}
