namespace Stage.Events;

/// <summary>
/// A listener defined in content: a method of an object or component, which gets the event's argument if it has a
/// parameter.
/// </summary>
public struct PersistentListener
{
    public StageObject? Target;
    public string Method;
}

/// <summary>
/// The base class of the events of controls. Listeners from content are called first, then those added at run time. An
/// exception in one is logged and does not stop the others; changes during a call apply to the next one.
/// </summary>
public abstract class StageEventBase
{
    private Delegate[] listeners = [];

    internal PersistentListener[] Persistent { get; set; } = [];

    /// <summary>The number of listeners added at run time, not by a template.</summary>
    public int ListenerCount => listeners.Length;

    /// <summary>Removes the listeners added at run time. Those defined in content stay.</summary>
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
