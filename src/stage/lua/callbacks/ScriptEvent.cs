namespace LuaRuntime;

/// <summary>
/// What scripts get when they read an event. "+ f" and "- f" return a copy that records the change, and assigning that
/// copy to the event applies it.
/// </summary>
public sealed class ScriptEvent
{
    public readonly record struct Change(Delegate? Handler, bool Adds);

    private readonly Type handlerType;
    private readonly Change[] changes;

    public ScriptEvent(Type handlerType)
        : this(handlerType, []) { }

    private ScriptEvent(Type handlerType, Change[] changes)
    {
        this.handlerType = handlerType;
        this.changes = changes;
    }

    /// <summary>For an event's setter: the changes that the assigned value records, in order.</summary>
    public static Change[] Assigned(nint state, string owner, string member)
    {
        object value =
            LuaState.Of(state).Objects.At(state, 2)
            ?? throw new InvalidOperationException(
                $"The event '{owner}.{member}' can only appear on the left hand side of += or -= when used outside of the type '{owner}'"
            );
        return value is ScriptEvent marked
            ? marked.changes
            : throw new InvalidCastException($"{TypeNames.Of(value.GetType())} cannot be cast to an event");
    }

    /// <summary>Implements the "+" and "-" operators.</summary>
    internal static int Mark(nint state, bool adds)
    {
        ScriptEvent source = Script.Self<ScriptEvent>(state, adds ? "+" : "-");
        var handler = (Delegate?)Conversions.For(source.handlerType).CheckAny(state, 2);
        return Script.Give(state, new ScriptEvent(source.handlerType, [.. source.changes, new(handler, adds)]));
    }
}
