namespace Stage;

/// <summary>Something that ends in a later frame. Routines can wait for it.</summary>
public class AsyncOperation
{
    private Action<AsyncOperation>? completed;

    public bool IsDone { get; private set; }
    public virtual float Progress => IsDone ? 1f : 0f;

    /// <summary>Of loads that are ready in one frame, those with a higher number are finished first.</summary>
    public int Priority { get; set; }

    /// <summary>What a load gives, for scripts; asking finishes it at once. Other operations give nothing.</summary>
    public virtual object? Loaded => null;

    /// <summary>A scene that is ready waits to appear while this is off.</summary>
    public bool AllowSceneActivation { get; set; } = true;

    /// <summary>Comes once, on the main thread; at once when the operation has already ended.</summary>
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
        Listeners.Tell(listeners, listener => listener(this));
    }
}
