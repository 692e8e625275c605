namespace Stage.Content;

/// <summary>
/// A load in two phases: reading and decoding on a worker thread, then finishing on the main thread. Reading the result
/// early finishes the load synchronously, and rethrows its exception if it failed.
/// </summary>
public abstract class PendingLoad<T> : AsyncOperation
{
    /// <summary>Main thread only.</summary>
    public abstract T Result { get; }
    public abstract bool Failed { get; }

    public override object? Loaded => Result;
}
