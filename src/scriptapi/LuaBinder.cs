using LuaRuntime;

namespace ScriptApi;

/// <summary>Puts everything that scripts can reach into a script state. The sequence and the wrappers are generated from "registry.txt"
/// and the public members of the classes it names.</summary>
public static partial class LuaBinder
{
    /// <summary>Once per state, before any script runs.</summary>
    public static partial void Bind(LuaState state);

    /// <summary>Lets the script host find this.</summary>
    public static void Install()
    {
        ScriptRegistry.Api = Bind;
        DelegateFactory.Types = Callbacks.Register;
    }

    internal static int Miscounted(nint state, int count) => Script.Fail(state, $"no overload for method takes '{count}' arguments");

    /// <summary>All further arguments from a position on.</summary>
    internal static T[] Rest<T>(nint state, int from)
    {
        T[] rest = new T[Math.Max(0, Script.Count(state) - from + 1)];
        for (int i = 0; i < rest.Length; i++) rest[i] = Script.Check<T>(state, from + i);
        return rest;
    }

    /// <summary>What is assigned to an event: only an event object that was marked with + or -.</summary>
    internal static ScriptEvent Change(nint state, string owner, string member)
    {
        object? value = Script.Check<object?>(state, 2);
        if (value is ScriptEvent change) return change;
        if (value is null or string or double or bool or LuaReference)
        {
            (value as LuaReference)?.Dispose();
            throw new InvalidOperationException($"The event '{owner}.{member}' can only appear on the left hand side of += or -= when used outside of the type '{owner}'");
        }
        throw new InvalidCastException($"{value.GetType()} is no event");
    }

    /// <summary>Makes a callback from a function, or from a function and the table that it gets first.</summary>
    internal static int Callback(nint state, Type type)
    {
        int count = Script.Count(state);
        if (count == 0) throw new ArgumentError(1, "function expected, got no value");
        LuaFunction? function = Script.Check<LuaFunction?>(state, 1);
        Script.Push(state, count == 1 ? DelegateFactory.CreateDelegate(type, function) : DelegateFactory.CreateDelegate(type, function, Script.Check<LuaTable?>(state, 2)));
        return 1;
    }
}
