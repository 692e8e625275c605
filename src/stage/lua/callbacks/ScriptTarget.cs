namespace LuaRuntime;

/// <summary>
/// The target object that all delegates of one Lua function share; derived classes have the typed methods "Call" and
/// "CallWithSelf". It holds the function for as long as any of the delegates lives, so removing one handler never
/// breaks another.
/// </summary>
public abstract class ScriptTarget(LuaFunction function, LuaTable? self)
{
    public LuaFunction Function => function;
    public LuaTable? Self => self;

    /// <summary>True for the same function with the same self table, or both without one.</summary>
    internal bool Runs(LuaFunction other, LuaTable? otherSelf) => function.Equals(other) && Equals(self, otherSelf);
}

/// <summary>
/// A weak cache of targets by function. The target's class is part of the key, because other parameter lists need
/// another target.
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
        // The registry index of a released function may have been reused by now.
        if (
            known.TryGetValue(key, out var held)
            && held.TryGetTarget(out ScriptTarget? found)
            && found.Runs(function, self)
        )
            return (T)found;
        if (known.Count >= sweepAt)
            Sweep();
        // The target takes its own references, because the caller may release the ones that it passed.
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
