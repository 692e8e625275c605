/*
 * Asks the scripts to show the skip button when the clip becomes active and to hide it when the
 * clip pauses, both with the cut-scene's id.
 */
namespace TimeLine;

public class TimeLineButtonBehaviour : TimeLineBehaviour
{
    public string ButtonName = "";
    public EButtonType ButtonType = EButtonType.Jump;

    private int _timelineId = -1;

    protected override void WhenBuilt() => _timelineId = TimeLineControl.IdOf(Director);

    protected override void WhenGraphStarted()
    {
        // -1 means that the build found no control, so the search is repeated.
        if (_timelineId == -1)
            _timelineId = TimeLineControl.IdOf(Director);
    }

    private protected override void Begin() => Scripts.ShowSkipButton(true, _timelineId);

    /// <summary>Hides the button even if it was never shown.</summary>
    protected override void WhenPaused()
    {
        // Without this, Begin would not run when the clip becomes active again.
        Rearm();
        Scripts.ShowSkipButton(false, _timelineId);
    }
}
