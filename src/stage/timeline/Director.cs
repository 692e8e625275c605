namespace Stage.Timelines;

public enum DirectorState
{
    /// <summary>Paused, stopped, or never started.</summary>
    Paused,
    Playing,

    /// <summary>Waiting for <see cref="Director.Delay"/> to pass.</summary>
    Delayed,
}

/// <summary>Binds a name in a timeline ("@hero") to an object.</summary>
public struct TimelineBinding()
{
    public string Name = "";
    public SceneObject? Object;
}

/// <summary>
/// Plays a timeline on game time. It stops, with its time back at 0, at the end and when it is switched off.
/// </summary>
public sealed class Director : Behaviour
{
    private TimelineGraph? graph;
    private double time;
    private float waiting;
    private bool hasReachedEnd;

    /// <summary>A change takes effect at the next start.</summary>
    public Timeline? Timeline { get; set; }
    public List<TimelineBinding> Bindings { get; set; } = [];
    public bool PlayOnWake { get; set; }
    public bool Loop { get; set; }

    /// <summary>Seconds between <see cref="Play"/> and the start.</summary>
    public float Delay { get; set; }

    [NotAuthored]
    public DirectorState State { get; private set; }

    /// <summary>
    /// Seconds into the timeline. Setting it jumps: the clips in between are not played, but what they animate gets
    /// its last pose.
    /// </summary>
    [NotAuthored]
    public double Time
    {
        get => time;
        set
        {
            time = value > 0 ? Math.Min(value, Duration) : 0;
            hasReachedEnd = false;
            graph?.JumpTo(time);
        }
    }

    public double Duration => graph?.Duration ?? (Timeline == null ? 0 : Timeline.Duration);

    /// <summary>Starts or resumes. A director that is switched off, or has no timeline, does nothing.</summary>
    public void Play()
    {
        if (State != DirectorState.Paused || !IsActiveAndEnabled || (graph is null && Timeline == null))
            return;
        StageHost.Current.Timelines.Add(this);
        waiting = graph is null ? Delay : 0f;
        State = waiting > 0 ? DirectorState.Delayed : DirectorState.Playing;
        if (State == DirectorState.Playing && graph is null)
            Build();
    }

    public void Pause()
    {
        State = DirectorState.Paused;
        graph?.Pause();
    }

    public void Stop()
    {
        TimelineGraph? stopped = graph;
        graph = null;
        State = DirectorState.Paused;
        time = 0;
        hasReachedEnd = false;
        stopped?.Stop();
    }

    /// <summary>Binds a name, with or without its "@", from the next start on.</summary>
    public void SetBinding(string name, SceneObject? target)
    {
        name = name.TrimStart('@');
        Bindings.RemoveAll(binding => binding.Name == name);
        Bindings.Add(new() { Name = name, Object = target });
    }

    /// <summary>Returns null if the name is not bound.</summary>
    public SceneObject? FindBinding(string name) =>
        Bindings.Find(binding => binding.Name == name.TrimStart('@')).Object;

    /// <summary>Finds what a timeline refers to by name, and tells the author if nothing is bound to the name.</summary>
    internal SceneObject? Resolve(string name)
    {
        if (!Bindings.Exists(binding => binding.Name == name.TrimStart('@')))
            DebugLog.Hint($"The director of {Name} has no binding for \"@{name.TrimStart('@')}\".");
        return FindBinding(name);
    }

    protected override void WhenEnabled()
    {
        if (PlayOnWake)
            Play();
    }

    protected override void WhenDisabled() => Stop();

    internal void Advance(float delta)
    {
        if (State == DirectorState.Delayed && (waiting -= delta) <= 0)
        {
            State = DirectorState.Playing;
            Build();
        }
        if (State != DirectorState.Playing || graph is not { } playing)
            return;
        // The end is shown for one frame, so that whoever watches the time sees even the shortest timeline run.
        if (hasReachedEnd)
        {
            Stop();
            return;
        }
        double next = time + delta;
        bool wraps = Loop && next >= playing.Duration && playing.Duration > 0;
        hasReachedEnd = next >= playing.Duration && !wraps;
        time = Math.Min(next, playing.Duration);
        if (!playing.Evaluate(time) || !wraps)
            return;
        playing.JumpTo(0);
        // The time stays above 0, because watchers take 0 for the end.
        time = Math.Max(next % playing.Duration, double.Epsilon);
        playing.Evaluate(time);
    }

    private void Build()
    {
        if (Timeline == null)
        {
            Stop();
            return;
        }
        graph = new(this, Timeline);
        graph.Start(time);
    }
}
