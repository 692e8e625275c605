namespace Stage.Content;

/// <summary>
/// A load in two halves: reading and decoding on a worker, finishing on the main thread. Asking for the result before
/// it is done finishes it at once; a load that failed gives its error there.
/// </summary>
public abstract class PendingLoad<T> : AsyncOperation
{
    /// <summary>Main thread only.</summary>
    public abstract T Result { get; }
    public abstract bool Failed { get; }

    public override object? Loaded => Result;
}
