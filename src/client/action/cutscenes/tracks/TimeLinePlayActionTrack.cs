using Stage.Timelines;

namespace TimeLine;

/// <summary>Asks the scripts to let a player act. The action is not stopped when its clip ends.</summary>
public class TimeLinePlayActionTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLinePlayActionAsset);
}
