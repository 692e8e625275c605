using Stage.Timelines;

namespace TimeLine;

/// <summary>Shows the boss's name.</summary>
public class TimeLineShowBossNameTrack : TimelineTrack
{
    /// <summary>
    /// Ties the track to the clips that show and hide the name.
    /// </summary>
    public override Type ClipClass => typeof(TimeLineShowBossNameAsset);
}
