namespace LuaRuntime;

/// <summary>The classes that every state has from the start.</summary>
internal static class BaseClasses
{
    public static void Register(ScriptRegistry registry)
    {
        registry.BeginModule("System");
        registry.BeginClass(typeof(object), null);
        registry.EndClass();
        registry.EndModule();
    }
}
