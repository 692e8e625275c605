namespace Stage.Events;

public delegate void StageAction();
public delegate void StageAction<in A>(A a);
public delegate void StageAction<in A, in B>(A a, B b);
public delegate void StageAction<in A, in B, in C>(A a, B b, C c);

/// <summary>What the events of controls share. A listener that fails is logged and does not stop the others.</summary>
public abstract class StageEventBase
{
    private protected readonly List<Delegate> Listeners = [];

    public int ListenerCount => Listeners.Count;
    public void RemoveAllListeners() => Listeners.Clear();

    private protected void Each<T>(Action<T> call) where T : Delegate
    {
        foreach (Delegate listener in Listeners.ToArray()) DebugLog.Guard(() => call((T)listener));
    }
}

/// <summary>An event without argument.</summary>
public class StageEvent : StageEventBase
{
    public void AddListener(StageAction listener) => Listeners.Add(listener);
    /// <summary>Removes every entry that equals the listener.</summary>
    public void RemoveListener(StageAction listener) => Listeners.RemoveAll(l => l.Equals(listener));
    public void Invoke() => Each<StageAction>(l => l());
}

/// <summary>An event with one argument.</summary>
public class StageEvent<A> : StageEventBase
{
    public void AddListener(StageAction<A> listener) => Listeners.Add(listener);
    public void RemoveListener(StageAction<A> listener) => Listeners.RemoveAll(l => l.Equals(listener));
    public void Invoke(A a) => Each<StageAction<A>>(l => l(a));
}
