/// <summary>Shakes the camera. For now it only takes up its time.</summary>
public sealed class ProcessShake : ProcessBase
{
    public override void StoreProcess() => Pools.processShakePool.Recycle(this);
}
