/*
 * Holds the authored skip-button behaviour as a template and hands out a copy for each build.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineButtonAsset : TimelineClip
{
    public TimeLineButtonBehaviour TLButtonBehaviour = new();

    protected override ClipBehaviour CreateBehaviour(Director director) => TLButtonBehaviour.Copy();
}
