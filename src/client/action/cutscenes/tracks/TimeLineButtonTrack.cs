using Stage.Timelines;

namespace TimeLine;

/// <summary>Shows the button that skips the cut-scene.</summary>
public class TimeLineButtonTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLineButtonAsset);
}
