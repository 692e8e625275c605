/*
 * Holds the bubble's id, player and camera, which a new behaviour reads through its clip.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineDialogBubbleAsset : TimelineClip
{
    public int dialogBubbleID = -1;
    public TLPLAYERSTATUS tLPLAYERSTATUS;
    public Camera? tLineCamera;

    protected override ClipBehaviour CreateBehaviour(Director director) => new TimeLineDialogBubbleBehaviour();
}
