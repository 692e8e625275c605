using Stage;

namespace LuaRuntime;

/// <summary>When an injected script function runs.</summary>
public enum InjectionType
{
    None,
    Before,
    After,
    Replace,
    ReplaceAfterBase,
    ReplaceBeforeBase,
}

/// <summary>
/// Stores the script functions that were injected for methods, by injection point. This program is built without
/// injection points, so nothing calls them.
/// </summary>
public sealed class InjectionStation
{
    public const int NotInjected = 0;
    public const int InvalidInjection = 255;

    [PerProcess]
    private static readonly Dictionary<int, (InjectionType When, LuaFunction Function)> Functions = [];

    public static void CacheFunction(int place, InjectionType when, LuaFunction function)
    {
        if (Functions.Remove(place, out var earlier))
            earlier.Function.Dispose();
        Functions[place] = (when, function);
    }

    public static void Clear()
    {
        foreach (var (_, function) in Functions.Values)
            function.Dispose();
        Functions.Clear();
    }
}
