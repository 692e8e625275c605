using AppFrame;
using LuaRuntime;

/// <summary>Helpers that report script stack traces and the locations of objects.</summary>
public static class DebugUtil
{
    /// <summary>
    /// Returns the stack trace of the running script call from the scripts' function "G_GetStack", or "unknown" if they
    /// do not define it.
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
