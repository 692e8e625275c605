namespace Stage;

/// <summary>An operation that completes in a later frame. Routines can wait for it.</summary>
public class AsyncOperation
{
    private Action<AsyncOperation>? completed;

    public bool IsDone { get; private set; }
    public virtual float Progress => IsDone ? 1f : 0f;

    /// <summary>Among loads that are ready in the same frame, those with a higher priority finish first.</summary>
    public int Priority { get; set; }

    /// <summary>The result of a load, which reading this finishes synchronously. Null for other operations.</summary>
    public virtual object? Loaded => null;

    /// <summary>While this is false, a loaded scene is held back instead of being activated.</summary>
    public bool AllowSceneActivation { get; set; } = true;

    /// <summary>Raised once on the main thread. A handler added after completion is called immediately.</summary>
    public event Action<AsyncOperation>? Completed
    {
        add
        {
            if (IsDone)
                DebugLog.Guard(() => value?.Invoke(this));
            else
                completed += value;
        }
        remove => completed -= value;
    }

    protected internal void Complete()
    {
        if (IsDone)
            return;
        IsDone = true;
        var listeners = completed;
        completed = null;
        Listeners.Raise(listeners, listener => listener(this));
    }
}
