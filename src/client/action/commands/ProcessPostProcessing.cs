/// <summary>Plays a screen effect. For now it only takes up its time.</summary>
public sealed class ProcessPostProcessing : ProcessBase
{
    public override void StoreProcess() => Pools.processPostProcessingPool.Recycle(this);
}
