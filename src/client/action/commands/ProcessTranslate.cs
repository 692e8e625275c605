/// <summary>Moves the character or one of the action's effects. For now it only takes up its time.</summary>
public sealed class ProcessTranslate : ProcessBase
{
    public override void StoreProcess() => Pools.processTranslatePool.Recycle(this);
}
