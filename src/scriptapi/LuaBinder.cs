using LuaRuntime;

namespace ScriptApi;

/// <summary>
/// Puts everything that scripts can reach into a script state. The sequence and the wrappers are generated from
/// "registry.txt" and the public members of the classes it names.
/// </summary>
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
}
