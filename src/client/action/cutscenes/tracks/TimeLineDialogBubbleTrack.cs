using Stage.Timelines;

namespace TimeLine;

/// <summary>Shows a speech bubble, once in each run of the cut-scene.</summary>
public class TimeLineDialogBubbleTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLineDialogBubbleAsset);
}
