namespace Stage.Animation;

/// <summary>Plays one clip in a <see cref="ClipGraph"/>. A clip that does not loop holds its last pose.</summary>
public sealed class ClipNode : GraphNode
{
    private double time;
    private double from;
    private double to;

    internal ClipNode(ClipGraph graph, AnimationClip? clip)
        : base(graph) => Clip = clip;

    public AnimationClip? Clip { get; }

    /// <summary>Seconds since the clip's start, not wrapped. Setting it jumps, without events or root motion.</summary>
    public double Time
    {
        get => time;
        set => time = to = Sanitize.Finite(value, time);
    }

    /// <summary>
    /// Sets the time as if the clip had played there: the next update has the events and root motion between.
    /// </summary>
    public void MoveTo(double newTime) => time = Sanitize.Finite(newTime, time);

    internal override void AddTo(Pose pose, float weight)
    {
        if (Clip != null)
            pose.AddClip(Clip, new(from, to, Clip.Length, Clip.Wrap), weight);
    }

    private protected override void Step(double delta, List<StateMachine> running)
    {
        MoveTo(time + delta);
        (from, to) = (to, time);
    }
}
