namespace LuaRuntime;

/// <summary>
/// What the callbacks of one script function share; its class has the typed methods "Call" and "CallWithSelf". It lives
/// as long as some callback does, and holds the function until then: so removing one handler can never break another.
/// </summary>
public abstract class ScriptTarget(LuaFunction function, LuaTable? self)
{
    public LuaFunction Function => function;
    public LuaTable? Self => self;

    /// <summary>The same function with the same self table, or both without one.</summary>
    internal bool Runs(LuaFunction other, LuaTable? otherSelf) => function.Equals(other) && Equals(self, otherSelf);
}

/// <summary>
/// Finds the target that a function already has, without keeping it alive. The class of the target counts too:
/// callbacks with other parameters need another.
/// </summary>
internal sealed class ScriptTargets
{
    private const int FirstSweep = 256;

    private readonly Dictionary<(int Function, int Self, Type Class), WeakReference<ScriptTarget>> known = [];
    private int sweepAt = FirstSweep;

    public T Share<T>(LuaFunction function, LuaTable? self, Func<LuaFunction, LuaTable?, T> make)
        where T : ScriptTarget
    {
        var key = (function.Reference, self?.Reference ?? 0, typeof(T));
        // The number of a function that was released may belong to another by now.
        if (
            known.TryGetValue(key, out var held)
            && held.TryGetTarget(out ScriptTarget? found)
            && found.Runs(function, self)
        )
            return (T)found;
        if (known.Count >= sweepAt)
            Sweep();
        // The caller may release what it handed over.
        T target = make(function.Share(), self?.Share());
        known[key] = new(target);
        return target;
    }

    private void Sweep()
    {
        foreach (var (key, held) in known)
            if (!held.TryGetTarget(out _))
                known.Remove(key);
        sweepAt = Math.Max(FirstSweep, known.Count * 2);
    }
}
