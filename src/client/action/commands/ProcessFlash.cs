/// <summary>Hides the character or an effect for its duration. For now it only takes up its time.</summary>
public sealed class ProcessFlash : ProcessBase
{
    public override void StoreProcess() => Pools.processFlashPool.Recycle(this);
}
