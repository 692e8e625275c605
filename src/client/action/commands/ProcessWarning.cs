/// <summary>Marks on the ground where a hit will land. For now it only takes up its time.</summary>
public sealed class ProcessWarning : ProcessBase
{
    public override void StoreProcess() => Pools.processWarningPool.Recycle(this);
}
