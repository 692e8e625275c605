namespace AppFrame;

/// <summary>
/// A timer on game time that calls its named events in the order they were added, at most once a frame.
/// </summary>
public class TimerManager : Manager
{
    private sealed class TimerEvent(string name, Action tick)
    {
        public string Name => name;
        public Action Tick => tick;
        public bool IsStopped { get; set; }
    }

    private readonly List<TimerEvent> events = [];

    /// <summary>Seconds since the last tick, or null while the timer is stopped.</summary>
    private float? elapsed;

    /// <summary>Seconds between two ticks.</summary>
    public float Interval { get; set; } = AppConst.TimerInterval;

    /// <summary>The first tick comes after one interval.</summary>
    public void StartTimer(float interval)
    {
        Interval = interval;
        elapsed = 0;
    }

    public void StopTimer() => elapsed = null;

    /// <summary>Replaces an event of the same name.</summary>
    public void AddTimerEvent(string name, Action tick)
    {
        ArgumentNullException.ThrowIfNull(tick);
        RemoveTimerEvent(name);
        events.Add(new(name, tick));
    }

    public void RemoveTimerEvent(string name)
    {
        // The event is also stopped, because a tick that is in progress would otherwise still call it.
        StopTimerEvent(name);
        events.RemoveAll(known => known.Name == name);
    }

    public void StopTimerEvent(string name) => Find(name)?.IsStopped = true;

    public void ResumeTimerEvent(string name) => Find(name)?.IsStopped = false;

    protected override void EachFrame()
    {
        elapsed += Time.Delta;
        if (!(elapsed >= Interval))
            return;
        elapsed = Interval > 0 ? elapsed % Interval : 0;
        foreach (TimerEvent due in events.ToArray())
            if (!due.IsStopped)
                DebugLog.Guard(due.Tick);
    }

    private TimerEvent? Find(string name) => events.Find(known => known.Name == name);
}
