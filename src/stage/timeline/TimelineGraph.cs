namespace Stage.Timelines;

/// <summary>The behaviours of one run of a timeline, and the order of their notices.</summary>
internal sealed class TimelineGraph
{
    /// <summary>Ordered by start; clips that start together keep the order of their tracks.</summary>
    private readonly Entry[] entries;
    private readonly Entry[] entriesByEnd;

    /// <summary>Clips that start up to this time have had their turn.</summary>
    private double reached = double.NegativeInfinity;

    /// <summary>
    /// Counts pauses, jumps and the stop. A walk over the clips ends when one of its notices caused one.
    /// </summary>
    private int interruptions;
    private bool isStopped;

    public TimelineGraph(Director director, Timeline timeline)
    {
        List<Entry> made = [];
        foreach (TimelineTrack track in timeline.Tracks)
        {
            SceneObject? target = track.Target.Length == 0 ? director.Owner : director.Resolve(track.Target);
            foreach (TimelineClip authored in track.Clips)
                DebugLog.Guard(() =>
                {
                    TimelineClip clip = authored.Bind(director);
                    ClipBehaviour behaviour = clip.CreateBehaviour(director);
                    behaviour.Director = director;
                    behaviour.Clip = clip;
                    behaviour.Target = target;
                    made.Add(new(behaviour));
                });
        }
        entries = [.. made.OrderBy(entry => entry.Clip.Start)];
        entriesByEnd = [.. entries.OrderBy(entry => entry.Clip.End)];
        Duration = timeline.Duration;
    }

    public double Duration { get; }

    public void Start(double time)
    {
        JumpTo(time);
        foreach (Entry entry in entries)
            if (!isStopped)
                DebugLog.Guard(entry.Behaviour.WhenBuilt);
        foreach (Entry entry in entries)
            if (!isStopped)
                DebugLog.Guard(entry.Behaviour.WhenGraphStarted);
        foreach (Entry entry in entries)
            if (!isStopped && entry.Clip.Start > time)
                DebugLog.Guard(entry.Behaviour.WhenPaused);
    }

    public void JumpTo(double time)
    {
        interruptions++;
        foreach (Entry entry in entries)
        {
            bool hadNoTurn = entry.IsSkipped || entry.IsDue || entry.Clip.Start > reached;
            entry.IsSkipped = hadNoTurn && entry.Clip.Start < time && entry.Clip.End <= time;
            entry.IsDue = false;
        }
        reached = Math.BitDecrement(time);
    }

    /// <summary>Notifies the clips of this time. Returns false if one of them interrupted the director.</summary>
    public bool Evaluate(double time)
    {
        int before = interruptions;
        foreach (Entry entry in entries)
            entry.IsDue |= entry.Clip.Start > reached && entry.Clip.Start <= time;
        reached = time;
        // Clips that end leave before others begin, so that one line of dialogue never hides the next.
        foreach (Entry entry in entriesByEnd)
        {
            if (!entry.IsDue && !entry.Holds(time))
                entry.Leave();
            if (entry.IsSkipped && interruptions == before)
                entry.Skip();
            if (interruptions != before)
                return false;
        }
        foreach (Entry entry in entries)
        {
            if (!entry.IsDue && !entry.Holds(time))
                continue;
            entry.Enter();
            if (interruptions != before)
                return false;
            entry.Run(time);
            if (interruptions != before)
                return false;
            if (!entry.Holds(time))
                entry.Leave();
            if (interruptions != before)
                return false;
        }
        return true;
    }

    public void Pause()
    {
        interruptions++;
        foreach (Entry entry in entries)
            entry.Pause();
    }

    public void Stop()
    {
        isStopped = true;
        Pause();
        foreach (Entry entry in entries)
            entry.Stop();
    }

    private sealed class Entry(ClipBehaviour behaviour)
    {
        private bool isPlaying;

        /// <summary>Unlike <see cref="isPlaying"/>, it stays true through a pause.</summary>
        private bool isEntered;

        public ClipBehaviour Behaviour => behaviour;
        public TimelineClip Clip => behaviour.Clip;

        /// <summary>Its start was passed and it has not had a frame yet.</summary>
        public bool IsDue { get; set; }

        /// <summary>A jump passed over the clip, and its behaviour has not been told yet.</summary>
        public bool IsSkipped { get; set; }

        public bool Holds(double time) => time >= Clip.Start && time < Clip.End;

        public void Enter()
        {
            if (isPlaying)
                return;
            isPlaying = isEntered = true;
            DebugLog.Guard(behaviour.WhenPlayed);
        }

        public void Run(double time)
        {
            IsDue = false;
            try
            {
                behaviour.EachFrame(Math.Min(time, Clip.End) - Clip.Start);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
        }

        public void Pause()
        {
            if (!isPlaying)
                return;
            isPlaying = false;
            DebugLog.Guard(behaviour.WhenPaused);
        }

        public void Leave()
        {
            if (!isEntered)
                return;
            Pause();
            // The pause notice may have stopped the director.
            if (isEntered)
                DebugLog.Guard(behaviour.WhenLeft);
            isEntered = false;
        }

        public void Skip()
        {
            IsSkipped = false;
            DebugLog.Guard(behaviour.WhenSkipped);
        }

        public void Stop()
        {
            isEntered = false;
            DebugLog.Guard(behaviour.WhenGraphStopped);
        }
    }
}
