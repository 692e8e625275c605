/*
 * Turns the clip's four show flags into hide bytes once, when built, and hands them to
 * SetSceneObjState, which does nothing with them.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineHideTitleBehaviour : ClipBehaviour
{
    private TimeLineHideTitleAsset? m_hideTitleAsset;

    public void SetTimeLineAsset(TimeLineHideTitleAsset asset) => m_hideTitleAsset = asset;

    /// <param name="states">For the player, NPCs, other players and monsters; 1 hides.</param>
    public void SetSceneObjState(byte[] states) { }

    protected override void WhenBuilt()
    {
        // An asset given earlier through SetTimeLineAsset wins over the clip.
        TimeLineHideTitleAsset asset = m_hideTitleAsset ??= (TimeLineHideTitleAsset)Clip;
        bool[] shown = [asset.m_isShowPlayer, asset.m_isShowNpc, asset.m_isShowOtherPlayer, asset.m_isShowMonster];
        // Inverts the flags: true, false, true, true becomes 0, 1, 0, 0.
        SetSceneObjState(Array.ConvertAll(shown, isShown => (byte)(isShown ? 0 : 1)));
    }
}
