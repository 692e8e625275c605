/// <summary>A command that only takes up its time in the action.</summary>
public sealed class ProcessPullTarget : ProcessBase
{
    public override void StoreProcess() => Pools.processPullTargetPool.Recycle(this);
}
