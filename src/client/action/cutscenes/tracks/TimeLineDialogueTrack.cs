using Stage.Timelines;

namespace TimeLine;

/// <summary>Shows a line of dialogue by its id.</summary>
public class TimeLineDialogueTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLineDialogueAsset);
}
