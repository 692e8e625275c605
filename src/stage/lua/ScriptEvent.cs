namespace LuaRuntime;

/// <summary>What scripts get when they read an event. "+ f" and "- f" give one that is marked to add or remove that handler, and
/// assigning it to the event does so.</summary>
public sealed class ScriptEvent(Type handlerType, Delegate? handler = null, bool adds = false)
{
    public Type HandlerType => handlerType;
    /// <summary>None: not marked.</summary>
    public Delegate? Handler => handler;
    public bool Adds => adds;
}
