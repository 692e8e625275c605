using VQ.IO;

namespace AppFrame;

// Calls into the scripts by name.
public partial class Util
{
    private const string Localize = "i18n.GetLanguageLocalization";
    private const string Format = "i18n.Format";
    private const string AddListener = "i18n.AddListener";
    private const string RemoveListener = "i18n.RemoveListener";
    private const string Brocast = "i18n.Brocast";

    [PerHost]
    private static bool? isTracing;

    /// <summary>Null before the application frame has started and after the script host was destroyed.</summary>
    [PerHost]
    internal static IScriptHost? Scripts
    {
        get => field as StageObject == null ? null : field;
        set;
    }

    /// <summary>
    /// Calls the script function "module.func". Returns null if the script host or the function does not exist.
    /// </summary>
    public static object?[]? CallMethod(string module, string func, params object?[] args) =>
        Scripts?.CallFunction(module + "." + func, args);

    /// <summary>
    /// Returns the text with this id in the current language, or "" if the scripts have no localisation function.
    /// </summary>
    public static string? CallI18N(string tableName, int id) => Scripts?.CallI18N(Localize, tableName, id);

    public static string? CallI18N_Format(string format, params object?[] args) =>
        Scripts?.CallI18N_Format(Format, format, args);

    public static void CallI18N_AddListener(int hashCode, Action callback) =>
        Scripts?.CallI18N_AddListener(AddListener, hashCode, callback);

    public static void CallI18N_RemoveListener(int hashCode) =>
        Scripts?.CallI18N_RemoveListener(RemoveListener, hashCode);

    public static void CallI18N_Brocast() => Scripts?.CallI18N_Brocast(Brocast);

    /// <summary>
    /// Whether the life cycle of script-driven objects is logged. The first result is cached for the whole run.
    /// </summary>
    public static bool IsEnableTraceLuaObjectLifeCycle() =>
        isTracing ??= bool.TryParse(VQ_Config.GetInstance().GetValue("Engine@EnableTraceObjectLC"), out bool on) && on;
}
