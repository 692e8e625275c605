using AppFrame;
using LuaRuntime;

/// <summary>Tests for destroyed objects, and the stack traces of the program and of the scripts.</summary>
public static class DebugUtil
{
    internal const string UnknownStack = "unknown";

    /// <summary>Returns true for null and for a destroyed object.</summary>
    public static bool IsObjectNull(StageObject? obj) => obj == null;

    /// <summary>Returns true for a reference to an object that has been destroyed.</summary>
    public static bool IsMemoryLeak(StageObject? obj) => !ReferenceEquals(obj, null) && obj == null;

    public static bool IsStageObject(object? value) => value is StageObject;

    public static string GetManagedStack() => Environment.StackTrace;

    /// <summary>Returns the stack trace of the running script call, or "unknown" if no scripts run.</summary>
    public static string GetLuaStack()
    {
        LuaManager? scripts = ApplicationFrame.Scripts;
        return scripts != null && scripts.lua is { } state ? GetLuaStack(state) : UnknownStack;
    }

    /// <summary>
    /// Calls the scripts' function "G_GetStack" and returns what it left in "G_GetStackResult". Returns "unknown" if
    /// either is missing. An error in the function is thrown, because the result would be that of an earlier call.
    /// </summary>
    public static string GetLuaStack(LuaState state)
    {
        using LuaFunction? stack = state.GetFunction("G_GetStack");
        if (stack is null)
            return UnknownStack;
        stack.Begin().EndOrThrow();
        return state["G_GetStackResult"]?.ToString() ?? UnknownStack;
    }

    /// <summary>Escapes the line feeds of a stack trace, so that it fits into one line of a report.</summary>
    internal static string OneLine(string stack) => stack.Replace("\n", "\\n");
}
