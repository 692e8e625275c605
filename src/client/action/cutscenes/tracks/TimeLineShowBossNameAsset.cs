/*
 * Builds a new behaviour each time, as the clip has no settings.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineShowBossNameAsset : TimelineClip
{
    protected override ClipBehaviour CreateBehaviour(Director director) => new TimeLineShowBossNameBehaviour();
}
