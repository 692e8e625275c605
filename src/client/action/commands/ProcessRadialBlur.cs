/// <summary>A command that only takes up its time. Radial blur is done by PostProcessing commands.</summary>
public sealed class ProcessRadialBlur : ProcessBase
{
    public override void StoreProcess() => Pools.processRadialBlurPool.Recycle(this);
}
