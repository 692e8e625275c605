namespace Stage.Events;

/// <summary>
/// A listener that content gives an event: a method of an object or component, which gets the event's argument if it
/// takes one.
/// </summary>
public struct PersistentListener
{
    public StageObject? Target;
    public string Method;
}

/// <summary>
/// What the events of controls share. The listeners of content come first, then those of code; one that fails is logged
/// and does not stop the others, and changes made meanwhile count from the next time.
/// </summary>
public abstract class StageEventBase
{
    private Delegate[] listeners = [];

    internal PersistentListener[] Persistent { get; set; } = [];

    /// <summary>Of code.</summary>
    public int ListenerCount => listeners.Length;

    /// <summary>Those of content stay.</summary>
    public void RemoveAllListeners() => listeners = [];

    public int GetPersistentCount() => Persistent.Length;

    public StageObject? GetPersistentTarget(int index) => Persistent[index].Target;

    public string GetPersistentMethodName(int index) => Persistent[index].Method;

    private protected void Add(Delegate? listener)
    {
        if (listener is not null)
            listeners = [.. listeners, listener];
    }

    private protected void Remove(Delegate? listener) =>
        listeners = Array.FindAll(listeners, other => !other.Equals(listener));

    private protected void Raise<A>(A argument, Action<Delegate, A> call)
    {
        Delegate[] now = listeners;
        foreach (PersistentListener listener in Persistent)
            try
            {
                if (listener.Target != null)
                    Messages.Call(listener.Target, listener.Method, argument);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error, listener.Target);
            }
        foreach (Delegate listener in now)
            try
            {
                call(listener, argument);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
    }
}
