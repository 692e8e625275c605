namespace VQ.SDK;

/// <summary>The log of the SDK bridges, under the tag of the class that writes. One switch silences all but the lines that must be seen.</summary>
public static class SDKLogger
{
    private const string tag = "SDKLogger", Exception = " Exception";
    private static bool enable = true;

    static SDKLogger() => StageHost.HostEnded += () => enable = true;

    public static void SetEnable(bool boo)
    {
        enable = boo;
        DebugLog.Info($"{tag}: SetEnable => {boo}");
    }

    /// <summary>Written whatever the switch says.</summary>
    public static void Must(object? self, string content) => DebugLog.Info($"{NameOf(self)}: {content}");

    public static void Info(object? self, string content) => InfoName(NameOf(self), content);
    public static void Info(object? self, string format, params object?[] args) => InfoName(NameOf(self), format, args);
    public static void InfoName(string? name, string format, params object?[] args) => InfoName(name, string.Format(format, args));
    public static void InfoName(string? name, string content) { if (enable) DebugLog.Info($"{name ?? tag}: {content}"); }

    public static void Err(object? self, string content) => ErrName(NameOf(self), content);
    public static void Err(object? self, string format, params object?[] args) => ErrName(NameOf(self), format, args);
    public static void ErrName(string? name, string format, params object?[] args) => ErrName(name, string.Format(format, args));
    public static void ErrName(string? name, string content) { if (enable) DebugLog.Error($"{name ?? tag}: {content}"); }

    public static void Exc(object? self, Exception? exception) => ExcName(NameOf(self), exception);
    public static void Exc(object? self, string subject, Exception? exception) => ExcName(NameOf(self), subject, exception);
    public static void ExcName(string? name, Exception? exception) { if (exception is not null) ErrName((name ?? tag) + Exception, exception.ToString()); }
    public static void ExcName(string? name, string subject, Exception? exception) { if (exception is not null) ErrName((name ?? tag) + Exception, $"{subject}=>\n{exception}"); }

    private static string NameOf(object? self) => self?.GetType().Name ?? tag;
}
