/// <summary>A command that only takes up its time in the action.</summary>
public sealed class ProcessMoment : ProcessBase
{
    public override void StoreProcess() => Pools.processMomentPool.Recycle(this);
}
