using AppFrame;
using LuaRuntime;

/// <summary>Tells where scripts and objects stand.</summary>
public static class DebugUtil
{
    /// <summary>
    /// The stack of the running script call, as the scripts' own function "G_GetStack" writes it; "unknown" without
    /// one.
    /// </summary>
    public static string GetLuaStack()
    {
        LuaManager? scripts = ApplicationFrame.Scripts;
        LuaState? state = scripts == null ? null : scripts.lua;
        using LuaFunction? stack = state?.GetFunction("G_GetStack", false);
        if (stack is null)
            return "unknown";
        stack.Call();
        return state!["G_GetStackResult"]?.ToString() ?? "";
    }
}
