/// <summary>While this command runs, <see cref="ActionProcess.IsSkillCanBeAttack"/> is false.</summary>
public sealed class ProcessGod : ProcessBase
{
    public override void StoreProcess() => Pools.processGodPool.Recycle(this);
}
