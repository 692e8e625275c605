/*
 * Reports the start and end of a turn to the scripts, and plays the turn locally only in a
 * preview. Start sends the request, then looks up a target if the follow type needs one. Update
 * does nothing until Start has set its flag, which happens only in a preview. Reset clears the
 * target and the flag before the process is used again.
 */
using static SkillEditor.ActionEnum;

/// <summary>Asks the scripts to turn the character. In a preview it turns the character itself.</summary>
public sealed class ProcessRotate : ProcessBase
{
    private SceneNode? mTrackTrans;
    private bool mStarted;

    private RotateFollowTypeE FollowType => (RotateFollowTypeE)commandInfo.m_RotateFollowType;

    public override void Start()
    {
        actionProcess.StartSkillRotateHandle(
            commandInfo.m_RotateAngleSpeed,
            commandInfo.m_DurationTime,
            commandInfo.m_RotateFollowType,
            targetObjId
        );
        // The scripts may have ended this command during the call above, so its state is read only
        // now.
        if (!active || !InPreview)
            return;
        if (FollowType is RotateFollowTypeE.LIMIT_SPEED or RotateFollowTypeE.DIRECT)
            mTrackTrans = actionProcess.GetFixedTargetHook(skillId, targetObjId);
        mStarted = true;
    }

    public override void Update()
    {
        if (!mStarted || transform == null)
            return;
        // The speed is in degrees per second: 90 over a frame of 0.02 seconds gives 1.8 degrees.
        // Its sign sets the direction only in the free turn.
        float degrees = commandInfo.m_RotateAngleSpeed * Time.Delta;
        switch (FollowType)
        {
            case RotateFollowTypeE.NONE:
                transform.Rotate(Vector3.Up, degrees);
                break;
            case RotateFollowTypeE.LIMIT_SPEED when mTrackTrans != null:
                // The height difference is dropped, so the character turns only sideways. Directly
                // above or below the target no direction is left, and the rotation stays.
                Vector3 way = (mTrackTrans.Position - transform.Position) with { Y = 0f };
                if (way != Vector3.Zero)
                    transform.Rotation = Quaternion.RotateTowards(
                        transform.Rotation,
                        Quaternion.LookRotation(way),
                        MathF.Abs(degrees)
                    );
                break;
            case RotateFollowTypeE.DIRECT when mTrackTrans != null:
                // Faces the target at once, whatever the speed.
                transform.LookAt(mTrackTrans);
                break;
        }
    }

    public override void End() => actionProcess.EndSkillRotateHandle();

    public override void Reset()
    {
        mTrackTrans = null;
        mStarted = false;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processRotatePool.Recycle(this);
}
