/// <summary>Turns the character. For now it only takes up its time.</summary>
public sealed class ProcessRotate : ProcessBase
{
    public override void StoreProcess() => Pools.processRotatePool.Recycle(this);
}
