/// <summary>Plays after-images, a rim light or a fade on the model. For now it only takes up its time.</summary>
public sealed class ProcessModelEffect : ProcessBase
{
    public override void StoreProcess() => Pools.processModelEffectPool.Recycle(this);
}
