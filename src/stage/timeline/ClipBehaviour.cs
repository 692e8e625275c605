namespace Stage.Timelines;

/// <summary>
/// Does the work of one clip while a director plays. It lives from the building of the graph until the director stops.
/// Any of its hooks may pause, stop or restart the director.
/// </summary>
[Serializable]
public abstract class ClipBehaviour
{
    /// <summary>Known from <see cref="WhenBuilt"/> on.</summary>
    [NotAuthored]
    public Director Director { get; internal set; } = null!;

    /// <summary>The director's own copy of the clip, with its bound fields filled in.</summary>
    [NotAuthored]
    public TimelineClip Clip { get; internal set; } = null!;

    /// <summary>The object that the track is bound to; null if the director has no such binding.</summary>
    [NotAuthored]
    public SceneObject? Target { get; internal set; }

    /// <summary>A shallow copy, for clips that hold an authored behaviour as a template.</summary>
    public ClipBehaviour Copy() => (ClipBehaviour)MemberwiseClone();

    protected internal virtual void WhenBuilt() { }

    protected internal virtual void WhenGraphStarted() { }

    /// <summary>The clip was reached, or the director resumed within it.</summary>
    protected internal virtual void WhenPlayed() { }

    /// <summary>Each frame within the clip, and at least once for a clip that is shorter than a frame.</summary>
    /// <param name="time">Seconds since the clip's start.</param>
    protected internal virtual void EachFrame(double time) { }

    /// <summary>
    /// The clip was left, or the director paused or stopped within it. A clip that is not reached yet gets this once
    /// when the graph starts.
    /// </summary>
    protected internal virtual void WhenPaused() { }

    /// <summary>
    /// The time has moved out of the clip. This follows <see cref="WhenPaused"/>, but also comes if the director was
    /// paused within the clip and resumed outside it.
    /// </summary>
    protected internal virtual void WhenLeft() { }

    /// <summary>
    /// The director's time was set to after the clip, which has not played in this run. What a clip leaves behind can
    /// be made up for here.
    /// </summary>
    protected internal virtual void WhenSkipped() { }

    /// <summary>The last call, after all pause notices.</summary>
    protected internal virtual void WhenGraphStopped() { }
}
