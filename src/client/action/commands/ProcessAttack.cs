/// <summary>Shows a hit in a preview. For now it only takes up its time.</summary>
public sealed class ProcessAttack : ProcessBase
{
    public override void StoreProcess() => Pools.processAttackPool.Recycle(this);
}
