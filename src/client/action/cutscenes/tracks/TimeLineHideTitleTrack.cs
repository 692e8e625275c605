using Stage.Timelines;

namespace TimeLine;

/// <summary>Says whose name plates a cut-scene would hide. Nothing acts on it.</summary>
public class TimeLineHideTitleTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLineHideTitleAsset);
}
