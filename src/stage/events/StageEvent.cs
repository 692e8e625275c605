/*
 * Gives the untyped listener list of StageEventBase a typed surface. AddListener accepts only the
 * matching delegate type, which is why the casts inside Invoke hold.
 */
namespace Stage.Events;

public delegate void StageAction();
public delegate void StageAction<in A>(A a);
public delegate void StageAction<in A, in B>(A a, B b);
public delegate void StageAction<in A, in B, in C>(A a, B b, C c);

/// <summary>An event without argument.</summary>
public class StageEvent : StageEventBase
{
    public void AddListener(StageAction listener) => Add(listener);

    /// <summary>Removes every entry that equals the listener.</summary>
    public void RemoveListener(StageAction listener) => Remove(listener);

    /// <summary>
    /// Listeners from content get null as the argument; run-time ones are called without any.
    /// </summary>
    public void Invoke() => Raise<object?>(null, static (listener, _) => ((StageAction)listener)());
}

/// <summary>An event with one argument.</summary>
public class StageEvent<A> : StageEventBase
{
    public void AddListener(StageAction<A> listener) => Add(listener);

    /// <summary>
    /// Delegates are equal when method and target match, so the same instance is not needed.
    /// </summary>
    public void RemoveListener(StageAction<A> listener) => Remove(listener);

    public void Invoke(A a) => Raise(a, static (listener, argument) => ((StageAction<A>)listener)(argument));
}
