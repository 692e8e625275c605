using LuaRuntime;

namespace VQ.Lua;

/// <summary>
/// Calls a function of a script table or state by name. A missing function is skipped and returns nothing.
/// </summary>
public static class VQ_CallLuaFace
{
    public static void CallOnce(LuaTable table, string name) => CallOnce(table, name, []);

    public static object?[]? CallOnce(LuaTable table, string name, params object?[] args)
    {
        using LuaFunction? function = table.GetFunction(name);
        return function?.CallAll(args);
    }

    /// <summary>Passes the table as the first argument.</summary>
    public static void CallMemberOnce(LuaTable table, string name)
    {
        using LuaFunction? function = table.GetFunction(name);
        function?.Call(table);
    }

    public static object?[]? CallMemberOnce(LuaTable table, string name, params object?[] args) =>
        CallOnce(table, name, [table, .. args]);

    /// <summary>Passes the object, instead of the table, as the first argument.</summary>
    public static void CallMemberOnceWithStage(LuaTable table, string name, StageObject target)
    {
        using LuaFunction? function = table.GetFunction(name);
        function?.Call(target);
    }

    public static void CallMemberOnceWithStage(LuaTable table, string name, StageObject target, object?[] args)
    {
        using LuaFunction? function = table.GetFunction(name);
        function?.Call(target, args);
    }

    public static void CallOnce(LuaState state, string name) => CallOnce(state, name, []);

    public static object?[]? CallOnce(LuaState state, string name, params object?[] args)
    {
        using LuaFunction? function = state.GetFunction(name, false);
        return function?.CallAll(args);
    }
}
