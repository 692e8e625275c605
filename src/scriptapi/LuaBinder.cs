using LuaRuntime;

namespace ScriptApi;

/// <summary>
/// Registers everything that scripts can reach in a Lua state. The registration sequence and the wrappers are generated
/// from "registry.txt" and the public members of the classes that it names.
/// </summary>
public static partial class LuaBinder
{
    /// <summary>Once per state, before any script runs.</summary>
    public static partial void Bind(LuaState state);

    /// <summary>Makes this binder known to the script host.</summary>
    public static void Install()
    {
        ScriptRegistry.Api = Bind;
        DelegateFactory.Types = Callbacks.Register;
    }
}
