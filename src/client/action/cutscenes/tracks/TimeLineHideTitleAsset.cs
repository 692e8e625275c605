/*
 * Holds four flags for whose name plates stay visible, which the behaviour turns into hide bytes
 * when it is built.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineHideTitleAsset : TimelineClip
{
    public bool m_isShowPlayer = true;
    public bool m_isShowNpc = true;
    public bool m_isShowOtherPlayer = true;
    public bool m_isShowMonster = true;
    public TimeLineHideTitleBehaviour m_TimeLineHide = new();

    protected override ClipBehaviour CreateBehaviour(Director director) => m_TimeLineHide.Copy();
}
