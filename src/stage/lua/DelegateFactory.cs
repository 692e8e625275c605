namespace LuaRuntime;

/// <summary>Makes typed callbacks from script functions. Converting the same function again gives a callback that equals the first.</summary>
public static class DelegateFactory
{
    private sealed record Creator(Type Target, Func<LuaFunction, LuaTable?, bool, ScriptTarget> Make, Func<ScriptTarget, Delegate> Bind, Delegate NoOp);

    private static readonly Dictionary<Type, Creator> Creators = [];

    /// <summary>Registers every callback type; set with <see cref="ScriptRegistry.Api"/>.</summary>
    public static Action? Types { get; set; }

    /// <summary>Fills the table of creators; called once on the registration's worker.</summary>
    public static void Init()
    {
        Creators.Clear();
        Types?.Invoke();
    }

    /// <summary>How one callback type is made: a delegate over the shared target of a function. Types with equal signatures have the
    /// same class of target, and share the one that a function already has. <paramref name="target"/> gets the function, the self
    /// table, and whether that is passed first.</summary>
    public static void Register<TDelegate, TTarget>(Func<LuaFunction, LuaTable?, bool, TTarget> target, Func<TTarget, TDelegate> bind, TDelegate noOp)
        where TDelegate : Delegate where TTarget : ScriptTarget =>
        Creators[typeof(TDelegate)] = new(typeof(TTarget), target, held => bind((TTarget)held), noOp);

    /// <summary>The function gets the callback's arguments alone. No function: the type's no-op.</summary>
    public static Delegate CreateDelegate(Type type, LuaFunction? function) => Create(type, function, null, false);
    /// <summary>The function gets the self table first, nil if there is none.</summary>
    public static Delegate CreateDelegate(Type type, LuaFunction? function, LuaTable? self) => Create(type, function, self, true);

    private static Delegate Create(Type type, LuaFunction? function, LuaTable? self, bool withSelf)
    {
        if (!Creators.TryGetValue(type, out Creator? creator)) throw new LuaException($"Delegate {TypeNames.Of(type)} not register");
        if (function is not { Reference: > 0 }) return creator.NoOp;
        if (self is { Reference: 0 }) self = null;
        ScriptTargets targets = function.State.Targets;
        ScriptTarget? target = targets.Find(creator.Target, function, self, withSelf);
        if (target is null)
        {
            // The caller may release what it handed over.
            target = creator.Make(function.Share(), self?.Share(), withSelf);
            targets.Remember(target);
        }
        return creator.Bind(target);
    }

    /// <summary>The callback without the first entry that runs this function, with a self table or without.</summary>
    public static Delegate? RemoveDelegate(Delegate callback, LuaFunction function) =>
        RemoveFirst(callback, entry => entry.Target is ScriptTarget target && target.Function.Equals(function));

    /// <summary>The callback without the first entry that equals the other.</summary>
    public static Delegate? RemoveDelegate(Delegate callback, Delegate other) =>
        other.Target is ScriptTarget && other.HasSingleTarget ? RemoveFirst(callback, entry => entry.Equals(other)) : Delegate.Remove(callback, other);

    /// <summary>Plain removal takes the last match instead.</summary>
    internal static Delegate? RemoveFirst(Delegate callback, Predicate<Delegate> matches)
    {
        List<Delegate> entries = [.. callback.GetInvocationList()];
        int found = entries.FindIndex(matches);
        if (found < 0) return callback;
        entries.RemoveAt(found);
        return Delegate.Combine([.. entries]);
    }
}
