using Stage.Timelines;

namespace TimeLine;

/// <summary>Asks the scripts to fade the screen over the length of each clip.</summary>
public class TimeLineFadeTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLineFadeAsset);
}
