/*
 * Holds the action and the player of a clip, with the behaviour that passes them to the scripts.
 * Begin sends the start in the first active frame, and a stop goes out only when a clip that had
 * begun is played again.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLinePlayActionAsset : TimelineClip
{
    public TLACTION _tlaction;
    public TLPLAYERSTATUS tLPLAYERSTATUS;
    public TimeLinePlayActionBehaviour tlPlayAction = new();

    protected override ClipBehaviour CreateBehaviour(Director director) => tlPlayAction.Copy();

    public class TimeLinePlayActionBehaviour : TimeLineBehaviour
    {
        private TimeLinePlayActionAsset tlAction => (TimeLinePlayActionAsset)Clip;

        private protected override void Begin() =>
            Scripts.PlayAction((int)tlAction._tlaction, true, (int)tlAction.tLPLAYERSTATUS);

        /// <summary>Resuming stops the action, and the next frame starts it again.</summary>
        protected override void WhenPlayed()
        {
            // On the first play Rearm returns false, so no stop precedes the first start.
            if (Rearm())
                Scripts.PlayAction((int)TLACTION.NONE, false, (int)tlAction.tLPLAYERSTATUS);
        }
    }
}
