using Stage;

namespace LuaRuntime;

/// <summary>
/// Makes typed delegates from Lua functions. Converting the same function again gives an equal delegate.
/// </summary>
public static class DelegateFactory
{
    /// <summary>
    /// Makes a delegate of one type, which passes the self table first if the flag is set. A null function gives the
    /// type's no-op.
    /// </summary>
    public delegate Delegate DelegateCreate(LuaFunction? function, LuaTable? self, bool withSelf);

    [PerProcess]
    private static readonly Dictionary<Type, DelegateCreate> dict = [];

    /// <summary>Enters the creator of every callback type; set with <see cref="ScriptRegistry.Api"/>.</summary>
    [PerProcess]
    public static Action<Dictionary<Type, DelegateCreate>>? Types { get; set; }

    /// <summary>Called once on the registration's worker.</summary>
    public static void Init() => Register();

    public static void Register()
    {
        dict.Clear();
        Types?.Invoke(dict);
    }

    /// <summary>The function receives only the delegate's arguments. A null function gives the type's no-op.</summary>
    public static Delegate CreateDelegate(Type type, LuaFunction? function) =>
        Creator(type)(Held(function), null, false);

    /// <summary>The function gets the self table first, nil if there is none.</summary>
    public static Delegate CreateDelegate(Type type, LuaFunction? function, LuaTable? self) =>
        Creator(type)(Held(function), Held(self), true);

    /// <summary>
    /// Returns the delegate without its first entry that calls this function, with or without a self table.
    /// </summary>
    public static Delegate? RemoveDelegate(Delegate callback, LuaFunction function) =>
        RemoveFirst(callback, target => target.Function.Equals(function));

    /// <summary>Returns the delegate without its first entry that calls the same as the other delegate.</summary>
    public static Delegate? RemoveDelegate(Delegate callback, Delegate other) =>
        other is { HasSingleTarget: true, Target: ScriptTarget script }
            ? RemoveFirst(callback, target => target.Runs(script.Function, script.Self))
            : Delegate.Remove(callback, other);

    /// <summary>
    /// Returns the function's existing target of this class, or a new one. Delegate types with equal signatures share a
    /// target class.
    /// </summary>
    public static T Target<T>(LuaFunction function, LuaTable? self, Func<LuaFunction, LuaTable?, T> make)
        where T : ScriptTarget => function.State.Targets.Share(function, self, make);

    /// <summary>
    /// The wrapper through which scripts make a callback from a function, or from a function and the table that it gets
    /// first.
    /// </summary>
    public static int Construct(nint state, Type type)
    {
        using LuaFunction? function = Script.Check<LuaFunction?>(state, 1);
        if (Script.Count(state) == 1)
            return Script.Give(state, CreateDelegate(type, function));
        using LuaTable? self = Script.Check<LuaTable?>(state, 2);
        return Script.Give(state, CreateDelegate(type, function, self));
    }

    /// <summary>Delegate.Remove would take the last match instead.</summary>
    internal static Delegate? RemoveFirst(Delegate callback, Predicate<ScriptTarget> matches)
    {
        List<Delegate> entries = [.. callback.GetInvocationList()];
        int found = entries.FindIndex(entry => entry.Target is ScriptTarget target && matches(target));
        if (found < 0)
            return callback;
        entries.RemoveAt(found);
        return Delegate.Combine([.. entries]);
    }

    private static DelegateCreate Creator(Type type) =>
        dict.GetValueOrDefault(type) ?? throw new LuaException($"Delegate {TypeNames.Of(type)} not register");

    private static T? Held<T>(T? reference)
        where T : LuaReference => reference is { Reference: > 0 } ? reference : null;
}
