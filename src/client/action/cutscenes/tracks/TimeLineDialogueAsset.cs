/*
 * Holds the authored dialogue id in a template behaviour, which is copied for each build.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineDialogueAsset : TimelineClip
{
    public TimeLineDialogueBehaviour TLDialogueBehaviour = new();

    protected override ClipBehaviour CreateBehaviour(Director director) => TLDialogueBehaviour.Copy();
}
