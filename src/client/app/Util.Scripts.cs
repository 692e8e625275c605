using VQ.IO;

namespace AppFrame;

// Calls into the scripts by name.
public partial class Util
{
    private const string Localize = "i18n.GetLanguageLocalization", Format = "i18n.Format", AddListener = "i18n.AddListener",
        RemoveListener = "i18n.RemoveListener", Brocast = "i18n.Brocast";

    private static bool? isTracing;

    static Util() => StageHost.HostEnded += () => isTracing = null;

    private static LuaManager? Scripts => ApplicationFrame.Scripts;

    /// <summary>Calls the script function "module.func". None before the script host exists, and when the scripts have no such function.</summary>
    public static object?[]? CallMethod(string module, string func, params object?[] args)
    {
        LuaManager? scripts = Scripts;
        return scripts == null ? null : scripts.CallFunction(module + "." + func, args);
    }

    /// <summary>The text of this number in the current language; "" when the scripts have no such function.</summary>
    public static string? CallI18N(string tableName, int id)
    {
        LuaManager? scripts = Scripts;
        return scripts == null ? null : scripts.CallI18N(Localize, tableName, id);
    }

    public static string? CallI18N_Format(string format, params object?[] args)
    {
        LuaManager? scripts = Scripts;
        return scripts == null ? null : scripts.CallI18N_Format(Format, format, args);
    }

    public static void CallI18N_AddListener(int hashCode, Action callback)
    {
        LuaManager? scripts = Scripts;
        if (scripts != null) scripts.CallI18N_AddListener(AddListener, hashCode, callback);
    }

    public static void CallI18N_RemoveListener(int hashCode)
    {
        LuaManager? scripts = Scripts;
        if (scripts != null) scripts.CallI18N_RemoveListener(RemoveListener, hashCode);
    }

    public static void CallI18N_Brocast()
    {
        LuaManager? scripts = Scripts;
        if (scripts != null) scripts.CallI18N_Brocast(Brocast);
    }

    /// <summary>Whether the life of script-driven objects is logged. The first question settles it for the whole run.</summary>
    public static bool IsEnableTraceLuaObjectLifeCycle() =>
        isTracing ??= bool.TryParse(VQ_Config.GetInstance().GetValue("Engine@EnableTraceObjectLC"), out bool on) && on;
}
