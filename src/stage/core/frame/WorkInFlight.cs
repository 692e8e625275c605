namespace Stage;

/// <summary>
/// Counts work on other threads whose result the main thread waits for. A stepped host does not let game time pass
/// meanwhile.
/// </summary>
public sealed class WorkInFlight
{
    private readonly object gate = new();
    private int count;

    public int Count => Volatile.Read(ref count);

    /// <summary>Registers a piece of background work. Dispose the result once the work has posted its answer.</summary>
    public IDisposable Begin()
    {
        Interlocked.Increment(ref count);
        return new Ticket(this);
    }

    /// <summary>Blocks until all work has finished, the queue has an action, or the time-out expires.</summary>
    internal void Wait(MainThreadQueue queue, int milliseconds)
    {
        long end = Environment.TickCount64 + milliseconds;
        lock (gate)
            while (Count > 0 && queue.IsEmpty && end - Environment.TickCount64 is > 0 and var left)
                Monitor.Wait(gate, (int)left);
    }

    internal void Wake()
    {
        lock (gate)
            Monitor.Pulse(gate);
    }

    private sealed class Ticket(WorkInFlight work) : IDisposable
    {
        private WorkInFlight? work = work;

        public void Dispose()
        {
            if (Interlocked.Exchange(ref work, null) is not { } open)
                return;
            Interlocked.Decrement(ref open.count);
            open.Wake();
        }
    }
}
