/// <summary>Hides or shows weapons or the body. For now it only takes up its time.</summary>
public sealed class ProcessConceal : ProcessBase
{
    public override void StoreProcess() => Pools.processConcealPool.Recycle(this);
}
