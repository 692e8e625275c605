/// <summary>Draws a beam between two hooks. For now it only takes up its time.</summary>
public sealed class ProcessLinkEffect : ProcessBase
{
    public override void StoreProcess() => Pools.processLinkEffectPool.Recycle(this);
}
