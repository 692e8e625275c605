/// <summary>Tells the scripts to lock moving, turning and skills for its duration.</summary>
public sealed class ProcessHold : ProcessBase
{
    public override void Start() =>
        actionProcess.HoldSkillHandle(
            skillId,
            commandInfo.m_IsHoldMove,
            commandInfo.m_IsHoldRotate,
            commandInfo.m_IsHoldCurrentSki,
            commandInfo.m_IsHoldOtherSki,
            commandInfo.m_HoldAngleSpeed
        );

    public override void End() => actionProcess.HoldSkillHandle(skillId, false, false, false, false, -1f);

    public override void StoreProcess() => Pools.processHoldPool.Recycle(this);
}
