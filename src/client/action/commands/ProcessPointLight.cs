/// <summary>Lights the scene around the character. For now it only takes up its time.</summary>
public sealed class ProcessPointLight : ProcessBase
{
    public override void StoreProcess() => Pools.processPointLightPool.Recycle(this);
}
