/// <summary>Tells the scripts to show a casting bar. Its start time is real time.</summary>
public sealed class ProcessSing : ProcessBase
{
    public override void Start() =>
        actionProcess.SingingBarStart(
            skillId,
            VQ_Scheduler.GetTimer(true),
            commandInfo.m_DurationTime,
            commandInfo.m_SingCanBreak
        );

    public override void End() => actionProcess.SingingBarEnd(skillId);

    public override void StoreProcess() => Pools.processSingPool.Recycle(this);
}
