/// <summary>Bends the grass in front of the character. For now it only takes up its time.</summary>
public sealed class ProcessGrassFlow : ProcessBase
{
    public override void StoreProcess() => Pools.processGrassFlowPool.Recycle(this);
}
