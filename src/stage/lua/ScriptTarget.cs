namespace LuaRuntime;

/// <summary>What the callbacks of one script function share; its class has the typed methods "Call" and "CallWithSelf". It lives as
/// long as some callback does, and holds the function until then.</summary>
public abstract class ScriptTarget(LuaFunction function, LuaTable? self, bool withSelf)
{
    public LuaFunction Function => function;
    public LuaTable? Self => self;
    public bool WithSelf => withSelf;
}

/// <summary>Finds the target that a function already has, without keeping it alive. The class of the target counts too: callbacks with
/// other parameters need another.</summary>
internal sealed class ScriptTargets
{
    private readonly Dictionary<(int Function, int Self, bool WithSelf, Type Class), WeakReference<ScriptTarget>> known = [];
    private int sweepAt = 256;

    public ScriptTarget? Find(Type kind, LuaFunction function, LuaTable? self, bool withSelf) =>
        // The number of a function that is gone may belong to another by now.
        known.TryGetValue((function.Reference, self?.Reference ?? 0, withSelf, kind), out var held) && held.TryGetTarget(out var target)
            && target.Function.IsAlive && (self is null || target.Self!.IsAlive) ? target : null;

    public void Remember(ScriptTarget target)
    {
        if (known.Count >= sweepAt)
        {
            foreach (var (key, held) in known) if (!held.TryGetTarget(out _)) known.Remove(key);
            sweepAt = Math.Max(256, known.Count * 2);
        }
        known[(target.Function.Reference, target.Self?.Reference ?? 0, target.WithSelf, target.GetType())] = new(target);
    }
}
