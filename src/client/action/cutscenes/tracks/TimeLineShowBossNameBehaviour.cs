/*
 * Shows the boss's name while the clip is active, under the cut-scene's id.
 */
namespace TimeLine;

public class TimeLineShowBossNameBehaviour : TimeLineBehaviour
{
    private int _timeLineID = -1;

    protected override void WhenBuilt() => _timeLineID = TimeLineControl.IdOf(Director);

    private protected override void Begin() => Scripts.ShowBossName(true, _timeLineID);

    protected override void WhenPaused()
    {
        if (Rearm())
            Scripts.ShowBossName(false, _timeLineID);
    }

    /// <summary>
    /// Does not ask Rearm, so the scripts can get two hide calls in a row.
    /// </summary>
    protected override void WhenGraphStopped() => Scripts.ShowBossName(false, _timeLineID);
}
