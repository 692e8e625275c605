/// <summary>Bounces an effect from target to target. For now it only takes up its time.</summary>
public sealed class ProcessRebound : ProcessBase
{
    public override void StoreProcess() => Pools.processReboundPool.Recycle(this);
}
