/*
 * Turns log calls into single lines for DebugLog. The overloads reduce an object to its class name
 * and meet in Write, which checks the switch, formats, masks secrets and emits. Exceptions pass
 * through Report and ErrName to the same place, so the switch silences them too. Must alone goes
 * around Write.
 */
using System.Globalization;

namespace VQ.SDK;

/// <summary>
/// The log of the SDK bridges, tagged with the calling class. One switch disables all but the mandatory lines. The
/// values of secret keys are masked in every line.
/// </summary>
public static partial class SDKLogger
{
    private const string tag = "SDKLogger";
    private const string tagExc = "SDKLogger Exception";

    [PerHost]
    private static bool enable = true;

    public static void SetEnable(bool boo)
    {
        enable = boo;
        // Uses Must, so that the line appears even when logging has just been disabled.
        Must(null, $"SetEnable => {boo}");
    }

    /// <summary>Logs a line even if SDK logging is disabled.</summary>
    public static void Must(object? self, string content) =>
        DebugLog.Tagged(LogKind.Log, NameOf(self) ?? tag, Secrets.HideIn(content));

    /// <summary>
    /// Content is printed literally, braces included; only the overloads with args treat the text
    /// as a format.
    /// </summary>
    public static void Info(object? self, string content) => InfoName(NameOf(self), content);

    public static void Info(object? self, string format, params object?[] args) => InfoName(NameOf(self), format, args);

    public static void InfoName(string? name, string content) => Write(LogKind.Log, name, content);

    public static void InfoName(string? name, string format, params object?[] args) =>
        Write(LogKind.Log, name, format, args);

    public static void Err(object? self, string content) => ErrName(NameOf(self), content);

    public static void Err(object? self, string format, params object?[] args) => ErrName(NameOf(self), format, args);

    public static void ErrName(string? name, string content) => Write(LogKind.Error, name, content);

    public static void ErrName(string? name, string format, params object?[] args) =>
        Write(LogKind.Error, name, format, args);

    public static void Exc(object? self, Exception? exception) => ExcName(NameOf(self), exception);

    public static void Exc(object? self, string subject, Exception? exception) =>
        ExcName(NameOf(self), subject, exception);

    public static void ExcName(string? name, Exception? exception) => Report(name, "", exception);

    public static void ExcName(string? name, string subject, Exception? exception) =>
        Report(name, subject + "=>\n", exception);

    /// <summary>
    /// Gives the runtime class, so a line logged in a base class carries the derived name.
    /// </summary>
    private static string? NameOf(object? self) => self?.GetType().Name;

    private static void Report(string? name, string subject, Exception? exception)
    {
        // A null exception logs nothing. The joined text goes in as content, so braces in an
        // exception message are harmless.
        if (exception is not null)
            ErrName(name is null ? tagExc : name + " Exception", subject + exception);
    }

    private static void Write(LogKind kind, string? name, string text, object?[]? args = null)
    {
        // Checked before formatting, so a disabled line costs no formatting and a faulty format
        // cannot throw.
        if (!enable)
            return;
        string line = args is null ? text : string.Format(CultureInfo.InvariantCulture, text, args);
        // Masks after formatting, so that secrets arriving through args are covered as well.
        DebugLog.Tagged(kind, name ?? tag, Secrets.HideIn(line));
    }
}
