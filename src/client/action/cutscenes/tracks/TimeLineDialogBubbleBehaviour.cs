namespace TimeLine;

public class TimeLineDialogBubbleBehaviour : TimeLineBehaviour
{
    /// <summary>A hide call is due. It starts true, so the scripts get one before the bubble was ever shown.</summary>
    private bool _isPause = true;

    private TimeLineDialogBubbleAsset tlAction => (TimeLineDialogBubbleAsset)Clip;

    private protected override void Begin()
    {
        _isPause = true;
        Scripts.ShowDialogBubble(tlAction.dialogBubbleID, true, (int)tlAction.tLPLAYERSTATUS, tlAction.tLineCamera);
    }

    protected override void WhenPaused()
    {
        if (!_isPause)
            return;
        _isPause = false;
        Scripts.ShowDialogBubble(-1, false, (int)tlAction.tLPLAYERSTATUS, tlAction.tLineCamera);
    }
}
