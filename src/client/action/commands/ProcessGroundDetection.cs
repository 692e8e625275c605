/// <summary>A command that only takes up its time in the action.</summary>
public sealed class ProcessGroundDetection : ProcessBase
{
    public override void StoreProcess() => Pools.processGroundDetectionPool.Recycle(this);
}
