namespace Stage.Timelines;

/// <summary>
/// A row of clips. A derived class stands for a kind of track and may restrict the class of its clips.
/// </summary>
[Serializable]
public class TimelineTrack
{
    /// <summary>
    /// The object that the clips act on: "@" and the name of one of the director's bindings. Empty for the director's
    /// own object.
    /// </summary>
    public string Target { get; set; } = "";
    public List<TimelineClip> Clips { get; set; } = [];

    /// <summary>The class of clips that this track takes; the packer refuses others.</summary>
    public virtual Type ClipClass => typeof(TimelineClip);
}
