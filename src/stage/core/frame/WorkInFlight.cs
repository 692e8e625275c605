namespace Stage;

/// <summary>
/// Counts work on other threads whose result the main thread waits for. A stepped host does not let game time pass
/// meanwhile.
/// </summary>
public sealed class WorkInFlight
{
    /// <summary>Milliseconds that a stepped frame waits for other threads at most, in all its waits together.</summary>
    private const int LongestWait = 2000;

    private readonly object gate = new();
    private int count;
    private long millisecondsLeft;

    public int Count => Volatile.Read(ref count);

    /// <summary>Registers a piece of background work. Dispose the result once the work has posted its answer.</summary>
    public IDisposable Begin()
    {
        Interlocked.Increment(ref count);
        return new Ticket(this);
    }

    /// <summary>
    /// In a stepped host, blocks until all work has finished or the frame has waited too long. Call this before taking
    /// results from other threads, so that they arrive in the same frame in every run.
    /// </summary>
    public void WaitIfStepped()
    {
        long end = Environment.TickCount64 + millisecondsLeft;
        lock (gate)
            while (Count > 0 && end - Environment.TickCount64 is > 0 and var left)
                Monitor.Wait(gate, (int)left);
        millisecondsLeft = end - Environment.TickCount64;
    }

    /// <summary>Blocks until some work has finished. Returns at once if there is none.</summary>
    internal void WaitForAny(int milliseconds)
    {
        lock (gate)
            if (Count > 0)
                Monitor.Wait(gate, milliseconds);
    }

    internal void BeginFrame(bool waits)
    {
        millisecondsLeft = waits ? LongestWait : 0;
        WaitIfStepped();
    }

    private void Wake()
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
