/// <summary>Tells the scripts to restrict movement for its duration.</summary>
public sealed class ProcessCanMove : ProcessBase
{
    public override void Start() => actionProcess.CanMovel(skillId, commandInfo.m_CanMoveType, false);

    public override void End() => actionProcess.CanMovel(skillId, commandInfo.m_CanMoveType, true);

    public override void StoreProcess() => Pools.processCanMovePool.Recycle(this);
}
